#pragma once

#include "core/service/Categories.h"
#include "ui/Event.h"

namespace Quillmere {

class ComboBox;

/// Two lists from which the user chooses an industry and one of its classifications. Each begins with all.
class IndustryChoice
{
public:
    IndustryChoice();

    // For the window that shows them.
    ComboBox* Industries() const { return m_industry; }
    ComboBox* Classifications() const { return m_classification; }

    void SetEntries(const List<Category>& entries)
    {
        m_entries = entries.IsAbsent() ? List<Category>::Empty() : entries;
    }
    const List<Category>& Entries() const { return m_entries; }

    /// Chooses an industry and its classification; all where they don't exist.
    void Choose(int industryId, int classificationId);
    int IndustryId() const;
    int ClassificationId() const;

    /// Fires only when the user chooses.
    Event<> Changed;

private:
    void ListClassifications(int chosenId);

    List<Category> m_entries = List<Category>::Empty();
    std::vector<Category> m_industries;
    std::vector<Category> m_classifications;
    bool m_isChoosing = false; // by program: nobody is told
    ComboBox* const m_industry;
    ComboBox* const m_classification;
};

}
