#pragma once

// All that a window is written with.
#include "ui/Border.h"
#include "ui/Button.h"
#include "ui/Icon.h"
#include "ui/Panels.h"
#include "ui/ScrollViewer.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"
