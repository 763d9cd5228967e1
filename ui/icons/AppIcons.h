#pragma once

#include "base/Records.h"

#include <QColor>
#include <QPainterPath>

class QPainter;

namespace Quillmere {

enum class AppIconKind {
    Library,
    Folder,
    FolderOpen,
    Star,
    StarFilled,
    Link,
    Cloud,
    History,
    Downloaded,
    Download,
    Upload,
    FolderPlus,
    List,
    Grid,
    Settings,
    Sidebar,
    Refresh,
    Recent,
    Trending,
    Search,
    User,
    Tasks,
    Share,
    ChevronLeft,
    ChevronRight,
    ChevronUp,
    ChevronDown,
    Close,
    More,
    Copy,
    External,
    Move,
    Rename,
    Plus,
    Check,
    Info,
    Warning,
    Error,
    Help,
    Mail,
    Lock,
    Eye,
    EyeOff,
    QrCode,
    Order,
    Receipt,
    Gift,
    Coupon,
    Shield,
    Crown,
    Gem,
    Logout,
    Play,
    Pause,
    Trash,
    Filter,
    Sort,
    File,
    FilePdf,
    FileWord,
    FileExcel,
    FileImage,
    FileArchive,
    FileCad,
    FileText,
    FilePresentation,
};

/// The program's icons: strokes on a grid of 24 × 24.
namespace AppIcons {

constexpr int Count = 66;
constexpr double GridSize = 24;
constexpr double StrokeWidth = 1.6; ///< on the grid, with round caps and joins

struct Definition
{
    QString Label;
    QString Group;
    QString Path; ///< SVG path data on the grid
    bool Filled = false;
    QString Color = "#64748B";

    RECORD(Definition, Label, Group, Path, Filled, Color)
};

const Definition& Define(AppIconKind icon);
inline const QString& Group(AppIconKind icon)
{
    return Define(icon).Group;
}

/// How something went, wherever a line of text tells it; a clock while it is open.
constexpr AppIconKind ForStatus(bool isDone, bool isWarning)
{
    return isDone ? AppIconKind::Check : isWarning ? AppIconKind::Warning : AppIconKind::History;
}

/// The icon's shape on the grid, made once, for every thread.
const QPainterPath& Geometry(AppIconKind icon);

/// Draws the icon into a square of `size` at `place`, in its own colour where none is given.
void Draw(QPainter& painter, QPointF place, double size, AppIconKind icon, QColor color = {});

}
}
