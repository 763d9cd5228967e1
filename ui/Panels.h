#pragma once

#include "ui/Element.h"
#include "ui/Tracks.h"

namespace Quillmere {

using Elements = std::initializer_list<Element*>;

/// Holds any number of elements; later ones are drawn above earlier ones.
class Panel : public Element
{
public:
    Panel(ElementKind kind, const Properties& properties, Elements children);

    template <class T>
    T* Add(T* child)
    {
        Insert(int(m_children.size()), child);
        return child;
    }

    /// An element that stands in another panel moves here.
    void Insert(int index, Element* child);
    /// Discards all children.
    void Clear();

    const std::vector<Element*>& Children() const { return m_children; }

protected:
    std::vector<Element*> ShownChildren() const;
    void childEvent(QChildEvent* event) override;

private:
    std::vector<Element*> m_children;
};

/// Rows and columns as text, see `ParseTracks`. A cell can hold several elements.
class Grid : public Panel
{
public:
    Grid(const QString& columns, const QString& rows, const Properties& properties, Elements children = {});
    Grid(const QString& columns, const QString& rows, Elements children = {}) : Grid(columns, rows, {}, children) {}

    void SetColumns(const QString& tracks);
    void SetRows(const QString& tracks);

protected:
    QSize MeasureContent(QSize available) override;
    void ArrangeContent(const QRect& room) override;

private:
    struct Cell
    {
        Element* Child;
        TrackSpan Row;
        TrackSpan Column;
    };
    struct Places
    {
        std::vector<Cell> Cells;
        TrackPlaces Columns;
        TrackPlaces Rows;
    };

    std::vector<Cell> Cells() const;
    Places Place(QSize room, bool isFilled) const;

    std::vector<Track> m_columns;
    std::vector<Track> m_rows;
};

/// A grid of one row: its children follow one another, unless they name their column.
class Columns : public Grid
{
public:
    Columns(const QString& tracks, const Properties& properties, Elements children = {})
        : Grid(tracks, QStringLiteral("*"), properties, children)
    {
    }
    Columns(const QString& tracks, Elements children = {}) : Columns(tracks, {}, children) {}
};

/// A grid of one column: its children follow one another, unless they name their row.
class Rows : public Grid
{
public:
    Rows(const QString& tracks, const Properties& properties, Elements children = {})
        : Grid(QStringLiteral("*"), tracks, properties, children)
    {
    }
    Rows(const QString& tracks, Elements children = {}) : Rows(tracks, {}, children) {}
};

/// Children in a row or column, each as long as it wants.
class StackPanel : public Panel
{
public:
    StackPanel(Qt::Orientation orientation, const Properties& properties, Elements children = {});

protected:
    QSize MeasureContent(QSize available) override;
    void ArrangeContent(const QRect& room) override;

private:
    TrackPlaces Place(const std::vector<Element*>& children, QSize room) const;

    const Qt::Orientation m_orientation;
};

class VStack : public StackPanel
{
public:
    VStack(const Properties& properties, Elements children = {}) : StackPanel(Qt::Vertical, properties, children) {}
    VStack(int spacing, Elements children = {}) : VStack({.Spacing = spacing}, children) {}
};

class HStack : public StackPanel
{
public:
    HStack(const Properties& properties, Elements children = {}) : StackPanel(Qt::Horizontal, properties, children) {}
    HStack(int spacing, Elements children = {}) : HStack({.Spacing = spacing}, children) {}
};

}
