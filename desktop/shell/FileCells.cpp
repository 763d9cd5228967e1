/*
 * Lays out the cells of file lists and fills them with one file's data. Constructors place the
 * parts once, and the Bind methods set texts, pictures and tool tips anew, so that a cell can go
 * on to serve another file. Pictures are looked up in FilePresentation, and FileNameParts splits a
 * name from its extension. FileNameCell::Bind leaves the name's colour as it was, so a cell that
 * changes files needs a call of Fade too.
 */
#include "desktop/shell/FileCells.h"

#include "desktop/shell/FilePresentation.h"
#include "desktop/shell/TimeText.h"
#include "ui/Theme.h"

#include <algorithm>

namespace Quillmere {

namespace {

/// Replaces the line breaks and tabs that a name may hold by blanks. All blanks stay: they tell one name from another.
QString OnOneLine(QString name)
{
    // Line and paragraph separators go as well, while no-break blanks stay. The exchange is one
    // for one, so "a", tab, "b" becomes "a b".
    std::ranges::replace_if(name, [](QChar c) { return c.isSpace() && c.category() != QChar::Separator_Space; }, ' ');
    return name;
}

}

FileTypeIcon::FileTypeIcon(int size) : Icon(AppIconKind::File, size) {}

void FileTypeIcon::Bind(bool isFolder, const QString& extension)
{
    Apply(FilePresentation::Pictogram(isFolder, extension));
}

FileNameCell::FileNameCell() : Grid("28,auto,auto,*", "*", {.Margin = {10, 0}, .Spacing = 4})
{
    m_name->Set({.Column = 1, .FontSize = 14, .Foreground = Colors::Text, .V = Center});
    m_extension->Set({.Column = 2, .FontSize = 12, .Foreground = Colors::Secondary, .V = Center});
    Add(m_icon);
    Add(m_name);
    Add(m_extension);
}

void FileNameCell::Bind(const QString& name, bool isFolder, const QString& extension, const QString& toolTip)
{
    const FileNameParts parts = FileNameParts::From(name, isFolder);
    m_icon->Bind(isFolder, extension);
    m_name->SetToolTipText(toolTip);
    m_name->SetText(OnOneLine(parts.Name));
    m_extension->SetText(parts.Extension);
    // Folders, "README" and ".profile" yield no extension here, so its block is hidden.
    m_extension->Show(!parts.Extension.isEmpty());
}

void FileNameCell::Fade(bool isFaded)
{
    m_name->Set({.Foreground = isFaded ? Colors::DisabledText : Colors::Text});
}

FileTimeCell::FileTimeCell(bool isNarrow)
    : TextBlock({}, {.Margin = {8, 0}, .FontSize = 12, .Foreground = Colors::Secondary}), m_isNarrow(isNarrow)
{
}

void FileTimeCell::Bind(const DateTime& time)
{
    // A default DateTime stands for an unknown time, which both widths show as a dash.
    const bool isKnown = time != DateTime();
    const QString minute = isKnown ? TimeText::Minute(time) : "—";
    SetText(m_isNarrow && isKnown ? TimeText::Day(time) : minute);
    // Set even when empty, to replace the tip of the file bound before.
    Set({.ToolTip = m_isNarrow && isKnown ? minute : ""});
}

FileRowPresentation::FileRowPresentation() : Grid("28,*", "24,18", {.Margin = {10, 5}})
{
    m_icon->Set({.RowSpan = 2});
    m_title->Set({.Row = 0, .Column = 1, .Margin = {6, 0}, .FontSize = 14, .Foreground = Colors::Text});
    m_number->Set({.Row = 1, .Column = 1, .Margin = {6, 0}, .FontSize = 12, .Foreground = Colors::Secondary});
    Add(m_icon);
    Add(m_title);
    Add(m_number);
}

void FileRowPresentation::Bind(const QString& title, const QString& number, const QString& extension)
{
    m_icon->Bind(false, extension);
    m_title->SetText(title);
    m_number->SetText(number.isEmpty() ? "未提供编号" : number);
}

}
