#pragma once

#include "desktop/panels/account/LoginDialog.h"

namespace Quillmere {

class Element;

/// The texts of the dialogs that authorise a drive. They say that there is nothing to scan.
namespace ReviewTexts {

const LoginTexts& Baidu();
const LoginTexts& Quark();

}

/// What files tell of such a dialog. A sign-in by e-mail is one that hasn't begun.
struct LoginProbe
{
    QString Phase = "Loading";
    QString Title = LoginTexts::Baidu.Phases[0].Title;
    const Element* Code = nullptr;
    const Element* Refresh = nullptr;

    static LoginProbe Of(const Window& dialog);
};

}
