#pragma once

#include "base/Records.h"

namespace Quillmere {

class Element;

/// A button as reviews check it. Middle and edges are in the window's device-independent pixels.
struct ProbedButton
{
    QString Text;  // absent when it shows none
    QString Style; // absent when it has none
    bool Enabled = false;
    double X = 0;
    double Y = 0;
    double Left = 0;
    double Right = 0;
    double Bottom = 0;

    RECORD(ProbedButton, Text, Style, Enabled, X, Y, Left, Right, Bottom)
};

/// The texts and buttons that a user sees in a part of a window. Reviews watch the program through files that hold it
/// and that the program writes again and again.
struct UiReviewProbe
{
    List<QString> Texts;
    List<ProbedButton> Buttons;

    RECORD(UiReviewProbe, Texts, Buttons)

    /// Looks into borders, scroll viewers, grids and stacks, not into lists, popups and other elements.
    static UiReviewProbe Of(const Element* root);

    /// Of this process; `window` names what it reviews, for example "icons".
    static QString Filename(const QString& window);
    /// A file that can't be written now is left to the next time.
    static void Save(const QString& path, const QByteArray& json);
};

}
