#pragma once

#include "ui/Button.h"

namespace Quillmere {

/// A mark that is set or not, before a text.
class MarkElement : public ClickElement
{
public:
    bool IsChecked() const { return m_isChecked; }
    void Check(bool isChecked);

    QString ShownText() const override;
    unsigned States() const override;

    /// Also fires when the program sets the mark.
    Event<> CheckedChanged;

protected:
    MarkElement(ElementKind kind, const QString& text, const Properties& properties);

    virtual void DrawMark(QPainter& painter, const QRectF& box, const Look& look) = 0;

    QSize MeasureContent(QSize available) override;
    void ArrangeContent(const QRect& room) override;
    void paintEvent(QPaintEvent* event) override;

private:
    bool m_isChecked = false;
};

class CheckBox : public MarkElement
{
public:
    explicit CheckBox(const QString& text, const Properties& properties = {})
        : MarkElement(ElementKind::CheckBox, text, properties)
    {
    }

protected:
    void Act() override;
    void DrawMark(QPainter& painter, const QRectF& box, const Look& look) override;
};

/// Checking one unchecks the others of its group in the window; arrow keys go through the group.
class RadioButton : public MarkElement
{
public:
    RadioButton(const QString& text, const QString& group, const Properties& properties = {});

protected:
    void Act() override { Check(true); }
    void DrawMark(QPainter& painter, const QRectF& box, const Look& look) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    std::vector<RadioButton*> Group() const;

    const QString m_group;
};

}
