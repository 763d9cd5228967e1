#pragma once

#include "ui/Element.h"

namespace Quillmere {

/// An element around one other.
class ContentElement : public Element
{
public:
    ContentElement(ElementKind kind, const Properties& properties, Element* content = nullptr);

    Element* Content() const { return m_content; }
    /// Shows another element, and discards the one before.
    void SetContent(Element* content);

protected:
    QSize MeasureContent(QSize available) override;
    void ArrangeContent(const QRect& room) override;

private:
    QPointer<Element> m_content;
};

/// A box with background, line, round corners and padding.
class Border : public ContentElement
{
public:
    explicit Border(const Properties& properties, Element* content = nullptr)
        : ContentElement(ElementKind::Border, properties, content)
    {
    }
};

}
