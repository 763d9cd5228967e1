#pragma once

#include "base/Records.h"

namespace Quillmere {

struct UploadButtonState
{
    QString Name;
    bool Enabled = false;
    double X = 0; // the middle
    double Y = 0;

    RECORD(UploadButtonState, Name, Enabled, X, Y)
};
/// The three lists of the window for transfers from drive to drive.
struct TransferPanesState
{
    int SourceCount = 0;
    int TargetCount = 0;
    int QueueCount = 0;
    int CompletedItems = 0;
    QString CompletionText;
    double SourceX = 0;
    double SourceY = 0;
    double SourceWidth = 0;
    double SourceHeight = 0;
    double TargetX = 0;
    double TargetY = 0;
    double TargetWidth = 0;
    double TargetHeight = 0;
    double QueueX = 0;
    double QueueY = 0;
    double QueueWidth = 0;
    double QueueHeight = 0;

    RECORD(TransferPanesState, SourceCount, TargetCount, QueueCount, CompletedItems, CompletionText, SourceX, SourceY,
           SourceWidth, SourceHeight, TargetX, TargetY, TargetWidth, TargetHeight, QueueX, QueueY, QueueWidth,
           QueueHeight)
};

/// What the main window's file tells about the window that puts files into a drive.
struct LocalUploadState
{
    bool Open = false;
    int PendingRequests = 0;
    int AutomaticChecks = 0;
    bool FtpLayout = false;
    std::optional<TransferPanesState> Panes;
    QString Status; // absent without the window, as the next
    QString Location;
    List<UploadButtonState> Buttons = List<UploadButtonState>::Empty();

    RECORD(LocalUploadState, Open, PendingRequests, AutomaticChecks, FtpLayout, Inline(Panes), Status, Location,
           Buttons)

    static LocalUploadState Make();
};

}
