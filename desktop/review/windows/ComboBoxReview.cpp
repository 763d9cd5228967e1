/*
 * Builds a window with a column of labelled combo boxes that differ in number of items, length of
 * names and way of sizing, and reports how each one stands. Samples describes the boxes,
 * MakeComboBoxReview creates one control per sample, and StateOf reads them back through
 * ComboBoxState. The sample's Id becomes the control's object name and returns as Id in the state,
 * which ties a reported box to its sample.
 */
#include "desktop/panels/DialogFrame.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/windows/Places.h"
#include "desktop/review/windows/StandaloneWindows.h"
#include "ui/Kit.h"

#include <QCoreApplication>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

struct SampleBox
{
    const char* Id;
    const char* Label;
    std::vector<QString> Items;
    Properties Look;
};

std::vector<QString> ManyItems()
{
    std::vector<QString> items;
    // Numbers are padded to two digits: 1 gives 01, and 20 stays 20.
    for (int i = 1; i <= 20; i++)
        items.push_back(QString("原创分类 %1").arg(i, 2, 10, QChar('0')));
    // Replaces the second name, the one with 02, so there are still twenty items, one of them
    // long.
    items[1] = "用于检查完整提示及省略显示的较长原创分类名称";
    return items;
}

std::vector<SampleBox> Samples()
{
    // Ids must differ, as they tell the reported states apart. The boxes without a Width, updated
    // and adaptive, are aligned left instead.
    return {{"one", "单项分类", {"全部分类"}, {.Width = 124, .Height = 30}},
            {"two", "分享处理方式", {"保存到网盘", "保存并下载到电脑"}, {.Width = 166, .Height = 30}},
            {"three", "大小单位", {"KB", "MB", "GB"}, {.Width = 72, .Height = 30}},
            {"updated",
             "更新时间",
             {"不限更新时间", "近 7 天更新", "近 30 天更新", "近一年更新"},
             {.Height = 30, .MinWidth = 128, .H = Align::Left}},
            {"five", "本地文件格式", {"全部格式", "PDF", "Word", "Excel", "其他格式"}, {.Width = 104, .Height = 30}},
            {"long", "较多选项 / 长名称", ManyItems(), {.Width = 156, .Height = 30}},
            {"adaptive", "按选项自然宽度", {"全部文件", "图片", "自定义扩展名"}, {.Height = 34, .H = Align::Left}},
            {"selector", "业务显示名称", {"raw-a", "raw-b"}, {.Width = 116, .Height = 30}}};
}

/// Some items stand for others.
QString TextOf(const QString& item)
{
    // Only the shown text changes: raw-a stays the item and appears as 建筑工程, while an item such as
    // PDF stands for itself.
    return item == "raw-a" ? "建筑工程" : item == "raw-b" ? "工业制造" : item;
}

struct ComboBoxState
{
    QString Id;
    std::optional<ElementEdges> Edges;
    int SelectedIndex = -1;
    int ItemCount = 0;
    bool Enabled = false;
    bool IsOpen = false;
    QString SelectedText;
    bool HasSelectedTooltip = false;
    QString SelectedTooltip;
    int ItemHeight = ThemeTokens::ComboItemHeight;

    RECORD(ComboBoxState, Id, Inline(Edges), SelectedIndex, ItemCount, Enabled, IsOpen, SelectedText,
           HasSelectedTooltip, SelectedTooltip, ItemHeight)

    static ComboBoxState Of(const ComboBox* box)
    {
        // The text is read once, so the flag and the tooltip can't disagree. An empty text gives
        // false and a null string.
        const QString toolTip = box->ToolTipText();
        return {.Id = box->objectName(),
                .Edges = ElementEdges::Of(box),
                .SelectedIndex = box->SelectedIndex(),
                .ItemCount = int(box->Items().size()),
                .Enabled = box->IsEnabledItself(),
                .IsOpen = box->IsOpen(),
                .SelectedText = box->SelectedText(),
                .HasSelectedTooltip = !toolTip.isEmpty(),
                .SelectedTooltip = toolTip.isEmpty() ? QString() : toolTip};
    }
};

struct ComboBoxesState
{
    qint64 ProcessId = QCoreApplication::applicationPid();
    qint64 Handle = 0;
    bool Closed = false;
    std::optional<WindowSize> Size;
    List<ComboBoxState> Combos;

    RECORD(ComboBoxesState, ProcessId, Handle, Closed, Inline(Size), Combos)
};

using Boxes = std::vector<const ComboBox*>;

// Boxes are reported in the order of the vector, which is the order of the rows in the window.
ComboBoxesState StateOf(const Window& window, const Boxes& boxes)
{
    std::vector<ComboBoxState> states;
    std::ranges::transform(boxes, std::back_inserter(states), &ComboBoxState::Of);
    return {.Handle = HandleOf(&window),
            .Closed = window.IsClosed(),
            .Size = WindowSize::Of(window),
            .Combos = std::move(states)};
}

}

std::unique_ptr<Window> MakeComboBoxReview(const QStringList&, const Clock&)
{
    auto window = std::make_unique<Window>(
        Window::Options{.Title = "下拉框原生验收 · 原创数据", .Size = {720, 500}, .MinSize = {600, 420}});
    Boxes boxes;
    auto* rows = new VStack(10);
    for (const SampleBox& sample : Samples()) {
        auto* box = new ComboBox({}, sample.Look);
        box->setObjectName(sample.Id);
        box->SetItems<QString>(sample.Items, &TextOf);
        rows->Add(new Columns("160,*", {.Spacing = 12}, {new TextBlock(sample.Label, {.V = Center}), box}));
        boxes.push_back(box);
    }
    // The handler takes the plain pointer, as the unique_ptr is handed to the caller at the end
    // while the window itself stays where it is.
    Button* close = DialogFrame::Action("关闭", "secondary", [shown = window.get()] { shown->Close(); });
    close->Set({.H = Align::Right});
    window->SetContent(
        new Border({.Padding = 20, .Background = Colors::White},
                   new Rows("auto,*,auto", {.Spacing = 16},
                            {WorkspaceVisuals::Header("下拉框显示检查", "原创选项，仅验证真实控件显示、选择和关闭。"),
                             new ScrollViewer(rows), close})));
    // The list is copied into the callback because the local one ends with this function; the
    // controls it points to must live as long as the callback is used. The state is built anew at
    // each call.
    ReviewFiles::Follow(*window, ReviewFiles::PathFor("combo"), 80ms,
                        [shown = window.get(), boxes] { return ReviewFiles::ToJson(StateOf(*shown, boxes)); });
    return window;
}

}
