/*
 * Keeps two dependent lists, the industries and the classifications of the chosen industry, both
 * built from one set of categories. Each list has a vector beside it with the same sequence,
 * through which a selected index becomes an id. Choosing an industry rebuilds the classifications,
 * and Changed is raised for the user's choices but not for those made by program.
 */
#include "desktop/mainwindow/catalogue/IndustryChoice.h"

#include "core/service/IndustryClassification.h"
#include "ui/ComboBox.h"

#include <QScopedValueRollback>

#include <algorithm>

namespace Quillmere {

namespace {

std::vector<Category> WithAll(const char* all, const std::vector<Category>& entries)
{
    // The item for all comes first and is present even without entries, so index 0 is valid in
    // every offered list.
    std::vector<Category> offered{{.Id = 0, .Name = all}};
    offered.insert(offered.end(), entries.begin(), entries.end());
    return offered;
}

void Offer(ComboBox* box, const std::vector<Category>& entries, int chosenId)
{
    const auto chosen = std::ranges::find(entries, chosenId, &Category::Id);
    // An id that isn't among the entries selects index 0, the item for all.
    box->SetItems<Category>(
        entries, [](const Category& entry) { return entry.Name; },
        chosen == entries.end() ? 0 : int(chosen - entries.begin()));
}

int ChosenId(const ComboBox* box, const std::vector<Category>& entries)
{
    // A list without a selection reports a negative index, which counts as the first item.
    return entries[size_t(std::max(0, box->SelectedIndex()))].Id;
}

}

IndustryChoice::IndustryChoice()
    : m_industry(new ComboBox({}, {.Height = 30})), m_classification(new ComboBox({}, {.Height = 30}))
{
    Choose(0, 0);
    m_industry->SelectionChanged += [this] {
        if (m_isChoosing)
            return;
        // The old classification belongs to another industry, so the choice returns to all. This
        // happens silently, and listeners get the single Changed below.
        ListClassifications(0);
        Changed();
    };
    m_classification->SelectionChanged += [this] {
        if (!m_isChoosing)
            Changed();
    };
}

void IndustryChoice::Choose(int industryId, int classificationId)
{
    const QScopedValueRollback choosing(m_isChoosing, true);
    m_industries = WithAll("全部行业", IndustryClassification::Roots(m_entries));
    Offer(m_industry, m_industries, industryId);
    ListClassifications(classificationId);
}

void IndustryChoice::ListClassifications(int chosenId)
{
    // When Choose is the caller, the flag is already set and stays set afterwards, as the rollback
    // restores the value found here.
    const QScopedValueRollback choosing(m_isChoosing, true);
    // Reads the industry from its list, so that list must be filled and selected first.
    m_classifications = WithAll("全部分类", IndustryClassification::Children(m_entries, IndustryId()));
    Offer(m_classification, m_classifications, chosenId);
    // With the item for all alone there is nothing to choose.
    m_classification->Enable(m_classifications.size() > 1);
}

int IndustryChoice::IndustryId() const
{
    return ChosenId(m_industry, m_industries);
}

int IndustryChoice::ClassificationId() const
{
    return ChosenId(m_classification, m_classifications);
}

}
