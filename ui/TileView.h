#pragma once

#include "ui/ListView.h"

namespace Quillmere {

/// Items as tiles of one size, as many side by side as fit. Otherwise like `GridView`, whose items it can share:
/// `new TileView(m_files, {184, 56}, [](Bound<CloudFile> file) { return ListCell{…}; })`
template <class T>
class TileView : public ListView
{
public:
    using CreateTile = std::function<ListCell(Bound<T>)>;

    TileView(ListItems<T>& items, QSize tile, std::type_identity_t<CreateTile> create,
             const Properties& properties = {})
        : ListView(ElementKind::GridView, items, properties), m_items(items), m_tile(tile), m_create(std::move(create))
    {
    }

protected:
    std::vector<ListCell> CreateCells(const int& row) override { return {m_create(Bound<T>(m_items, row))}; }
    void ArrangeCells(const std::vector<ListCell>& cells, QSize room) override
    {
        cells[0].Content->Arrange({QPoint(), room});
    }
    Lines LinesFor(int width) const override
    {
        return {m_tile.height(), m_tile.width(), std::max(1, width / m_tile.width())};
    }

private:
    ListItems<T>& m_items;
    const QSize m_tile;
    const CreateTile m_create;
};

}
