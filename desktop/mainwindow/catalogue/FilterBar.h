#pragma once

#include "desktop/mainwindow/catalogue/CatalogueMode.h"
#include "desktop/mainwindow/catalogue/IndustryChoice.h"
#include "ui/Border.h"

namespace Quillmere {

class Button;
class ComboBox;
class Grid;

/// Where the user narrows the library's list down and chooses its order.
class FilterBar : public Border
{
public:
    FilterBar();

    DocumentFilter Filter() const;
    /// The key of the chosen order.
    QString Order() const;

    /// Offers these industries and chooses one and its classification; all where they don't exist.
    void SetIndustries(const List<Category>& entries, int industryId, int classificationId);
    const List<Category>& Industries() const { return m_industry.Entries(); }
    /// Drops all filters, and chooses the mode's own order.
    void Reset(CatalogueMode mode);
    void ChooseOrder(const QString& key);
    /// Puts the filters into two lines, or into one.
    void SetNarrow(bool isNarrow);

    /// These fire only when the user changes something.
    Event<> FilterChanged;
    Event<> OrderChanged;

private:
    void ClearFilter();
    void Choose(const std::function<void()>& change);
    void TellFilter();

    IndustryChoice m_industry;
    std::vector<DocumentOrder> m_orders;
    bool m_isChoosing = false; // by program: nobody is told

    ComboBox* const m_status;
    ComboBox* const m_period;
    Button* const m_clear;
    ComboBox* const m_order;
    Grid* const m_grid;
};

}
