#pragma once

#include "ui/Panels.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

/// The blocks that the coupon center's pages are made of.
namespace Quillmere::CouponVisuals {

TextBlock* Bold(const QString& text, int size = 14, const QColor& color = Colors::Text);
/// A page's heading. The hint stands at its right.
Element* Heading(const QString& title, const QString& hint = "");
/// A value under its caption.
Element* Metric(const QString& caption, const QString& value);
/// An entry of a list: what it is, and at its right what it amounts to. More can follow below.
Element* Entry(Elements left, Elements right, Elements below = {});

}
