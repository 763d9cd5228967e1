#pragma once

#include "ui/Element.h"

namespace Quillmere {

class TextSelection;

/// Text, always shown as it stands. What doesn't fit ends in an ellipsis, or goes on in the next line with `Wrap`.
/// Lines stand in the middle of the element's height.
class TextBlock : public Element
{
public:
    explicit TextBlock(const QString& text = {}, const Properties& properties = {});
    explicit TextBlock(Observable<QString>& text, const Properties& properties = {});

    const QString& Text() const { return m_text; }
    QString ShownText() const override { return m_text; }
    void SetText(const QString& text);

    /// Whether a part of the text doesn't fit: more than half a pixel of a line, or half a line's height.
    bool IsCut() const;
    /// The index of the character that begins nearest to a point.
    int IndexAt(QPointF point) const;

protected:
    QSize MeasureContent(QSize available) override;
    void PropertiesChanged() override;
    void changeEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    struct Line
    {
        QString Text;
        double Width = 0;
        int Start = 0;      ///< in the whole text
        QPointF Place = {}; ///< of its upper left corner
    };

    const std::vector<Line>& Lines(int width) const;
    /// The lines as they are drawn, with ellipses.
    std::vector<Line> ShownLines() const;
    void PaintSelection(QPainter& painter, const Line& line) const;

    QString m_text;
    TextSelection* m_selection = nullptr;
    mutable std::vector<Line> m_lines;
    mutable int m_linesWidth = Unset;
};

/// Height of one line of text, and where its base line lies, so that Chinese characters and capitals stand in the
/// middle and texts of different size beside each other share a base line.
int LineHeight(const QFont& font);
double BaseLine(const QFont& font, double top, double height);

}
