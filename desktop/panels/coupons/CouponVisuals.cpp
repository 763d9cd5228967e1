/*
 * Builds the headings, metrics and list cards of the coupon pages from stacks, columns and texts.
 * Each function returns a new element for the caller to place.
 */
#include "desktop/panels/coupons/CouponVisuals.h"

#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

TextBlock* CouponVisuals::Bold(const QString& text, int size, const QColor& color)
{
    return new TextBlock(text, {.FontSize = size, .Weight = 700, .Foreground = color, .Wrap = true});
}

Element* CouponVisuals::Heading(const QString& title, const QString& hint)
{
    return new Columns("*,auto", {.Spacing = 8}, {Bold(title, 18), WorkspaceVisuals::Note(hint, {.V = Center})});
}

Element* CouponVisuals::Metric(const QString& caption, const QString& value)
{
    return new VStack(4, {WorkspaceVisuals::Note(caption), Bold(value, 18)});
}

Element* CouponVisuals::Entry(Elements left, Elements right, Elements below)
{
    // The right column is as wide as its widest element, so the narrower ones need this to end at
    // the same edge.
    for (Element* element : right)
        element->Set({.H = Align::Right});
    auto* lines = new VStack(6, {new Columns("*,auto", {.Spacing = 12},
                                             {new VStack(4, left), new VStack({.V = Center, .Spacing = 4}, right)})});
    // Added to the outer stack, not to a column, so that they get the card's full width.
    for (Element* element : below)
        lines->Add(element);
    Element* card = WorkspaceVisuals::Card(lines);
    card->Set({.Padding = 12});
    return card;
}

}
