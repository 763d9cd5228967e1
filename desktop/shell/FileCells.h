#pragma once

#include "base/DateTime.h"
#include "ui/Icon.h"
#include "ui/OverflowText.h"
#include "ui/Panels.h"

namespace Quillmere {

/// Picture and colour of a file or folder by its extension.
class FileTypeIcon : public Icon
{
public:
    explicit FileTypeIcon(int size = 20);

    void Bind(bool isFolder, const QString& extension);
};

/// The name cell of file lists: the extension stays visible beside a name that is cut.
class FileNameCell : public Grid
{
public:
    FileNameCell();

    void Bind(const QString& name, bool isFolder, const QString& extension, const QString& toolTip);
    /// Greys out the name of a file that isn't there any more.
    void Fade(bool isFaded);

private:
    FileTypeIcon* const m_icon = new FileTypeIcon;
    OverflowText* const m_name = new OverflowText;
    TextBlock* const m_extension = new TextBlock;
};

/// When a file was changed or opened.
class FileTimeCell : public TextBlock
{
public:
    /// Lists have wide cells in views from this width on.
    static constexpr int WideFrom = 1032;

    /// A narrow one shows the day, and the rest in its tool tip.
    explicit FileTimeCell(bool isNarrow);

    void Bind(const DateTime& time);

private:
    const bool m_isNarrow;
};

/// The two lines of a document in lists of documents.
class FileRowPresentation : public Grid
{
public:
    FileRowPresentation();

    void Bind(const QString& title, const QString& number, const QString& extension);

private:
    FileTypeIcon* const m_icon = new FileTypeIcon;
    OverflowText* const m_title = new OverflowText;
    OverflowText* const m_number = new OverflowText;
};

}
