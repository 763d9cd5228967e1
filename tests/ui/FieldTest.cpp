/*
 * Tests of the input fields: text boxes, password boxes, check boxes, radio buttons and combo
 * boxes. Each test puts its fields into a Form, which is shown and settled at once, then types,
 * clicks or sends input method events and compares the field's value with what was reported
 * through its events. The combo box tests follow the open list through mouse, keys, typed text and
 * changes of its items. Where reports are collected in a vector, their order and number matter as
 * much as the final value.
 */
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QInputMethodEvent>

#include <gtest/gtest.h>

using namespace Quillmere;

namespace {

// Shows itself in the constructor, so a test can send keys as soon as the form exists. The fields
// are created before the form and handed over to it.
struct Form : Window
{
    explicit Form(Elements fields) : Window({.Title = "表单", .Size = {400, 400}}, new VStack(8, fields))
    {
        Show();
        Settle();
    }
};

}

TEST(Field, TextAndObservableFollowEachOther)
{
    Observable<QString> search(QStringLiteral("旧"));
    auto* box = new TextBox(search, {.MaxLength = 5});
    auto* lines = new MultiLineTextBox({.MaxLength = 5});
    const Form form({box, lines, new TextBlock(search)});
    int changes = 0;
    box->TextChanged += [&] { changes++; };

    box->Focus();
    box->SelectAll();
    // Six characters against a limit of five: the first replaces the selected old text, the next
    // four are added and the sixth is refused. That makes five changes, and clearing the
    // observable below makes the sixth.
    Type("标准文库目录");
    EXPECT_EQ(search.Get(), "标准文库目");
    EXPECT_TRUE(Find(form, "标准文库目"));
    search = QString();
    EXPECT_EQ(box->Text(), QString());
    EXPECT_EQ(changes, 6) << "also when set by the program";

    lines->Focus();
    Type("一二三四五六");
    EXPECT_EQ(lines->Text(), "一二三四五");
    // The limit holds for text set by the program as well as for typed text: both are cut to the
    // first five characters.
    lines->SetText("甲乙丙丁戊己");
    EXPECT_EQ(lines->Text(), "甲乙丙丁戊");
}

TEST(Field, OfOneLineTakesNoBreaks)
{
    struct Case
    {
        const char* Pasted;
        const char* Text;
    };
    // Breaks at either end vanish, and a run of breaks between text becomes one blank. In the
    // second case the leading break goes, the blank before "a" stays, the inner break becomes a
    // blank, the blank after "b" stays and the last two breaks go, which leaves " a b ". The last
    // case has three different breaks in a row, among them the Unicode line and paragraph
    // separators, and still gives one blank.
    for (const Case& each : {Case{"混凝土\n", "混凝土"}, Case{"\r\n a\r\nb \n\n", " a b "}, Case{"\n", ""},
                             Case{"a\u2028\n\u2029b", "a b"}}) {
        for (TextBox* box : {new TextBox, static_cast<TextBox*>(new PasswordBox)}) {
            // Nothing calls Focus here, so the paste relies on the first field having the focus
            // once the form is shown.
            const Form form({box});
            QGuiApplication::clipboard()->setText(each.Pasted);
            Press(Qt::Key_V, Qt::ControlModifier);
            EXPECT_EQ(box->Text(), each.Text);
            Type("c");
            EXPECT_EQ(box->Text(), QString(each.Text) + 'c') << "the cursor stays behind what was pasted";
        }
    }
}

TEST(Field, CompositionEndsWhenTheFocusLeaves)
{
    auto* box = new TextBox;
    const Form form({box, new Button("确定")});
    int ends = 0;
    box->CompositionEnded += [&] { ends++; };
    box->Focus();
    // A preedit text without a commit, as an input method sends it while the user is still
    // choosing. It goes to the focus proxy, the inner widget that does the editing.
    QInputMethodEvent composing("biaozhun", {});
    QCoreApplication::sendEvent(box->focusProxy(), &composing);
    EXPECT_TRUE(form.IsComposing());
    // Leaving the field must end the composition by itself, since no further input method event is
    // sent. Returning to the field must neither revive it nor report a second end.
    Find(form, "确定")->Focus();
    box->Focus();
    EXPECT_FALSE(form.IsComposing()) << "Enter and Escape act again";
    EXPECT_EQ(ends, 1);
}

TEST(Field, InputMethodsLearnNoPasswordAndTakeNoCode)
{
    auto* password = new PasswordBox;
    auto* code = new TextBox({.Latin = true});
    const Form form({password, code});
    // Asks the way a platform's input method does, with a query event to the inner editor. Hints
    // and the enabled flag can both be read as an int.
    const auto ask = [](const Element* field, Qt::InputMethodQuery about) {
        QInputMethodQueryEvent question(about);
        QCoreApplication::sendEvent(field->focusProxy(), &question);
        return question.value(about).toInt();
    };
    // Revealing a password changes how it is displayed, but the hints must stay, or an input
    // method could learn the text. The third round checks that hiding it again keeps them too.
    for (const bool isRevealed : {false, true, false}) {
        password->Reveal(isRevealed);
        const int hints = ask(password, Qt::ImHints);
        EXPECT_TRUE(hints & Qt::ImhHiddenText && hints & Qt::ImhSensitiveData) << isRevealed;
    }
    EXPECT_FALSE(ask(code, Qt::ImEnabled));
}

TEST(Field, PasswordIsNeverListed)
{
    auto* box = new PasswordBox;
    const Form form({box});
    box->SetText("geheim");
    EXPECT_EQ(box->Text(), "geheim");
    EXPECT_FALSE(Describe(ListShown(&form)).contains("geheim"));
}

TEST(Field, RadioButtonsOfAGroupExcludeEachOther)
{
    std::vector<RadioButton*> buttons;
    for (const char* text : {"甲", "乙", "丙"})
        buttons.push_back(new RadioButton(text, "group"));
    auto* other = new RadioButton("丁", "other");
    auto* box = new CheckBox("戊");
    const Form form({buttons[0], buttons[1], buttons[2], other, box});
    other->Check(true);
    Click(form, "甲");
    // Up on the first button wraps around to the last one of the same group and checks it. The
    // button in the group "other" keeps its mark throughout.
    Press(Qt::Key_Up);
    EXPECT_EQ((std::vector{buttons[0]->IsChecked(), buttons[1]->IsChecked(), buttons[2]->IsChecked()}),
              (std::vector{false, false, true}));
    EXPECT_TRUE(buttons[2]->hasFocus());
    EXPECT_TRUE(other->IsChecked());
    // From the third button Up would reach the second, which is now disabled, so the first is
    // chosen.
    buttons[1]->Enable(false);
    Press(Qt::Key_Up);
    EXPECT_TRUE(buttons[0]->IsChecked()) << "keys pass what can't be chosen";
    Click(form, "戊");
    EXPECT_TRUE(box->IsChecked());
    Press(Qt::Key_Space);
    EXPECT_FALSE(box->IsChecked());
}

TEST(Field, ComboBoxOpensItsListAndClosesItAgain)
{
    auto* box = new ComboBox({"全部状态", "现行", "即将实施"}, {.Width = 130});
    const Form form({box});
    std::vector<int> chosen;
    box->SelectionChanged += [&] { chosen.push_back(box->SelectedIndex()); };

    Click(box);
    EXPECT_TRUE(box->IsOpen());
    Click(form, "即将实施");
    EXPECT_FALSE(box->IsOpen());
    EXPECT_EQ(box->SelectedText(), "即将实施");

    // The list opens at the selected third line, so Up marks the second and Return takes it.
    Click(box);
    Press(Qt::Key_Up);
    Press(Qt::Key_Return);
    EXPECT_EQ(box->SelectedText(), "现行");
    Click(box);
    // Home moves the mark but chooses nothing yet. Escape drops it and closes the list alone, so
    // the form must still be visible.
    Press(Qt::Key_Home);
    Press(Qt::Key_Escape);
    EXPECT_EQ(box->SelectedText(), "现行") << "Escape changes nothing";
    EXPECT_TRUE(form.isVisible());

    Click(box);
    Click(box);
    EXPECT_FALSE(box->IsOpen()) << "a second click closes";
    box->Select(0);
    // The selected item is still at place 0, so nothing is reported. The three entries below come
    // from the click, from Return and from Select; Escape and the two clicks add none.
    box->SetItems({"全部状态", "现行"});
    EXPECT_EQ(chosen, (std::vector{2, 1, 0}));
    EXPECT_EQ(box->ToolTipText(), QString());
    box->SetItems({"用于检查完整提示的较长名称用于检查"});
    Settle();
    EXPECT_EQ(box->ToolTipText(), box->SelectedText()) << "cut texts can be read in the tool tip";
}

TEST(Field, OpenListFollowsItsItems)
{
    auto* box = new ComboBox({"全部行业"});
    const Form form({box});
    std::vector<int> chosen;
    box->SelectionChanged += [&] { chosen.push_back(box->SelectedIndex()); };
    Click(box);
    box->SetItems({"全部行业", "建筑工程", "机械"});
    Settle();
    Press(Qt::Key_Down);
    box->SetItems(box->Items()); // the same once more leaves the user where they are
    Settle();
    Press(Qt::Key_Return);
    Click(box);
    // The first 1 in the expected list comes from Return. The second comes from this call: the
    // place is again 1, but another item stands there now, so it counts as a change. The 0 comes
    // from the click on the first line.
    box->SetItems({"机械", "全部行业"}, 1);
    Settle();
    Click(form, "机械");
    EXPECT_EQ(chosen, (std::vector{1, 1, 0})) << "places in the new lists";
    Click(box);
    // With no items left the list has nothing to offer: it closes, and the selection is reported
    // as -1.
    box->SetItems({});
    Settle();
    EXPECT_FALSE(box->IsOpen());
    EXPECT_EQ(chosen.back(), -1);
}

TEST(Field, OpenListHasOneMarkedLine)
{
    auto* box = new ComboBox({"甲", "乙", "丙", "丁"});
    const Form form({box});
    Click(box);
    const Element* third = Find(form, "丙");
    // The pointer marks the third line and Down goes on from there to the fourth. If pointer and
    // keys kept separate marks, two lines would have a state and the count would be 2.
    PointAt(*third->window(), third->BoxInWindow().center());
    Press(Qt::Key_Down);
    int marked = 0;
    for (const ShownElement& shown : ListShown(third->window()))
        marked += shown.States != 0 && shown.Kind == ElementKind::GridRow;
    EXPECT_EQ(marked, 1);
    Press(Qt::Key_Return);
    EXPECT_EQ(box->SelectedText(), "丁") << "the keys go on where the pointer was";
}

TEST(Field, TypingFindsWhatBeginsSo)
{
    auto* box = new ComboBox({"全部", "GB 标准", "JB 标准", "GB/T 标准", "机械"});
    const Form form({box});
    // The expectations build on each other. After "j" has led to the JB entry, nothing begins with
    // "jg", so "g" starts a new word and finds the next match below, GB/T. The second "g" goes
    // past the end and round to the GB entry. "b/" then continues the word to "gb/", which fits
    // only GB/T.
    const auto type = [&](const char* text) {
        Type(text);
        return box->SelectedText();
    };
    box->Focus();
    EXPECT_EQ(type("j"), "JB 标准");
    EXPECT_EQ(type("g"), "GB/T 标准") << "another word";
    EXPECT_EQ(type("g"), "GB 标准") << "the next one";
    EXPECT_EQ(type("b/"), "GB/T 标准") << "the same word";
    // Text from an input method arrives as a commit string and not as a key press, so it needs its
    // own way into the search.
    QInputMethodEvent composed;
    composed.setCommitString("机");
    QCoreApplication::sendEvent(box, &composed);
    EXPECT_EQ(box->SelectedText(), "机械");
    Click(box);
    Type("全");
    Press(Qt::Key_Return);
    EXPECT_EQ(box->SelectedText(), "全部") << "in the open list too";
}

TEST(Field, LongListScrollsToTheSelection)
{
    QStringList items;
    for (int i = 0; i < 40; i++)
        items << QString::number(i);
    auto* box = new ComboBox(items);
    const Form form({box});
    box->Select(30);
    Click(box);
    const Element* item = Find(form, "30");
    const Element* popup = nullptr;
    // Keeps the last popup that is listed, or null if there is none, which the assertion below
    // catches.
    for (const ShownElement& shown : ListShown(&form))
        popup = shown.Kind == ElementKind::Popup ? shown.Source : popup;
    ASSERT_TRUE(item && popup);
    EXPECT_EQ(popup->height(), ThemeTokens::ComboMaxHeight);
    Click(item);
    EXPECT_FALSE(box->IsOpen());
    EXPECT_EQ(box->SelectedIndex(), 30);
}
