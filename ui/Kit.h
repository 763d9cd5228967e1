#pragma once

// All that a window is written with. It is written down area by area, almost as it is described:
//
//     Element* CatalogueWindow::StatusRow()
//     {
//         return new Columns("*,auto,100", {.Spacing = 12}, {
//             m_status = WorkspaceVisuals::Note("就绪"),
//             new TextBlock(m_count, {.FontSize = 12, .V = Center}),
//             m_more = new Button("加载更多", [this] { LoadMore(); }, {.Height = 28, .Visible = false}),
//         });
//     }
//
// and changed in the same words: m_more->Set({.Height = 32}), m_more->Show(true), m_count = "12 项". Tests find what a
// window shows by its text and act on it (tests/ui/Hands.h); `gallery` shows all elements.
#include "ui/Border.h"
#include "ui/Button.h"
#include "ui/CheckBox.h"
#include "ui/ComboBox.h"
#include "ui/Drawing.h"
#include "ui/GridView.h"
#include "ui/Icon.h"
#include "ui/Image.h"
#include "ui/OneClickButton.h"
#include "ui/OverflowText.h"
#include "ui/Panels.h"
#include "ui/Popup.h"
#include "ui/ProgressBar.h"
#include "ui/Prompts.h"
#include "ui/ScrollViewer.h"
#include "ui/TextBlock.h"
#include "ui/TextInput.h"
#include "ui/Theme.h"
#include "ui/TileView.h"
#include "ui/Window.h"
#include "ui/WorkspaceVisuals.h"
