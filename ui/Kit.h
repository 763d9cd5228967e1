#pragma once

// All that a window is written with.
#include "ui/Border.h"
#include "ui/Button.h"
#include "ui/CheckBox.h"
#include "ui/ComboBox.h"
#include "ui/Drawing.h"
#include "ui/Icon.h"
#include "ui/Image.h"
#include "ui/Panels.h"
#include "ui/Popup.h"
#include "ui/ProgressBar.h"
#include "ui/Prompts.h"
#include "ui/ScrollViewer.h"
#include "ui/TextBlock.h"
#include "ui/TextInput.h"
#include "ui/Theme.h"
#include "ui/Window.h"
