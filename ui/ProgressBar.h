/*
 * Declares a progress bar that holds one value, which SetValue changes and paintEvent and
 * ShownText read.
 */
#pragma once

#include "ui/Element.h"

namespace Quillmere {

/// Shows how much is done, from 0 to 100.
class ProgressBar : public Element
{
public:
    explicit ProgressBar(const Properties& properties = {}) : Element(ElementKind::ProgressBar, properties) {}

    double Value() const { return m_value; }
    void SetValue(double value);
    QString ShownText() const override;

protected:
    QSize MeasureContent(QSize available) override;
    void paintEvent(QPaintEvent* event) override;

private:
    // Stays within 0 to 100, as SetValue limits it; painting relies on that.
    double m_value = 0;
};

}
