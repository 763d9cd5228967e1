/*
 * Lets an element hold one other: measuring and arranging are handed on to the content, and
 * without content no room is asked for.
 */
#include "ui/Border.h"

namespace Quillmere {

ContentElement::ContentElement(ElementKind kind, const Properties& properties, Element* content)
    : Element(kind, properties)
{
    SetContent(content);
}

void ContentElement::SetContent(Element* content)
{
    Replace(m_content, content);
}

QSize ContentElement::MeasureContent(QSize available)
{
    return m_content ? m_content->Measure(available) : QSize(0, 0);
}

void ContentElement::ArrangeContent(const QRect& room)
{
    if (m_content)
        m_content->Arrange(room);
}

}
