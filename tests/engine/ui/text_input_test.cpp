/*
 * Checks text fields from the keyboard down to the stored text: editing, selection, clipboard,
 * masking, composition, scrolling and focus. The fixture puts two fields on the canvas before a
 * test starts. Typing goes to the field that has the focus, and while it does, the game's own keys
 * and shortcuts stay quiet. Tests compare the stored text with what the screen shows, as the two
 * differ for masked text and unfinished composition.
 */
#include "engine/input/input.h"
#include "fixture.h"

namespace Engine::Ui {
namespace {

// The fields are members, made in order after the base's screen and canvas, which AddField needs.
struct TextInputTest : UiTest {
    TextInput& AddField(std::string name, float y) {
        Entity& entity = AddAt(canvas, std::move(name), {100, y}, {300, 60});
        TextInput& made = entity.Add<TextInput>();
        made.label = Add(entity, "Label").GetEntity().Add<Text>();
        made.label->EditStyle().overflow = Overflow::Scroll;
        return made;
    }

    TextInput& field = AddField("Name", 400);
    TextInput& second = AddField("Password", 300);
    Input& input = Input::Current();
};

TEST_F(TextInputTest, EditsAtTheCaretWithSelectionClipboardLimitAndValidator) {
    field.limit = 8;
    field.validator = [](std::u32string_view, std::size_t caret, char32_t typed) {
        // Returning 0 refuses the character, so the leading space typed below is dropped.
        return typed == U' ' && caret == 0 ? 0 : typed;
    };
    std::string told;
    field.onValueChanged.Add(nullptr, [&](const std::string& text) { told = text; });
    screen.Type("Name", " wölf");
    screen.Press(Key::Left);
    // The caret stands before the "f", so this removes the "l" and leaves it after "wö", which
    // Shift and Home then select.
    screen.Press(Key::Backspace);
    EXPECT_EQ(told, "wöf");
    screen.Press(Key::Home, Key::LeftShift);
    screen.Press(Key::X, Key::LeftControl);
    EXPECT_EQ(screen.device.clipboard, "wö");
    // The literal is split because \xFF would otherwise take the following letters as more hex
    // digits. On pasting, the line break goes, the invalid byte becomes U+FFFD and the limit cuts
    // off "efg", while the "f" after the caret stays.
    screen.device.clipboard =
        "a\n😀\xFF"
        "bcdefg";
    screen.Press(Key::V, Key::LeftControl);
    EXPECT_EQ(field.GetText(), "a😀\uFFFDbcdf");

    // The drag runs across the whole field and selects everything, so the typed text replaces it.
    // It must show as typed, not as markup.
    screen.DragAt({101, 430}, {399, 430});
    screen.Type("<b>");
    EXPECT_TRUE(screen.Sees("<b>"));
    field.SetText("silent and too long", Notice::Silent);
    EXPECT_EQ(field.GetText(), "silent a");
    EXPECT_EQ(told, "<b>");
}

TEST_F(TextInputTest, AMaskedFieldShowsAndCopiesNothing) {
    second.SetMasked(true);
    screen.Type("Password", "secret");
    screen.Press(Key::A, Key::LeftControl);
    screen.Press(Key::C, Key::LeftControl);
    EXPECT_EQ(screen.VisibleTexts(), std::vector<std::string>{"••••••"});
    EXPECT_EQ(screen.device.clipboard, "");
}

TEST_F(TextInputTest, KeysStayInTheFieldUntilTheEditEnds) {
    std::string events;
    field.onEndEdit.Add(nullptr, [&] { events += "end "; });
    second.onSubmit.Add(nullptr, [&](const std::string& text) { events += "submit " + text; });
    Counting(AddAt(canvas, "Send", {600, 0}, {50, 50})).Add<KeyShortcut>(Key::Enter);
    screen.Tap("Name");
    screen.KeyDown(Key::W);
    screen.RunFor(0.2);
    EXPECT_FALSE(input.IsHeld(Key::W));
    EXPECT_EQ(input.Axis("Vertical"), 0);
    // Moves on to the second field, which ends the first one's edit.
    screen.Press(Key::Tab);
    screen.Type("x");
    // Submits the field and must not also press the Send button. W, still down since earlier,
    // counts as held again once the edit is over.
    screen.Press(Key::Enter);
    EXPECT_EQ(events, "end submit x");
    EXPECT_EQ(clicks, 0);
    EXPECT_TRUE(input.IsHeld(Key::W));
    screen.Press(Key::Enter);
    EXPECT_EQ(clicks, 1);

    screen.Tap("Name");
    screen.TapAt({900, 600});
    EXPECT_FALSE(input.IsTyping());
    screen.Tap("Name");
    field.GetEntity().Destroy();
    screen.Frame();
    EXPECT_FALSE(input.IsTyping());
}

TEST_F(TextInputTest, CompositionShowsButCountsOnlyWhenDone) {
    screen.Type("Name", "a");
    input.FeedComposition("ren");
    screen.Frame();
    // Backspace belongs to the unfinished composition here and must not delete the stored "a".
    screen.Press(Key::Backspace);
    EXPECT_TRUE(screen.Sees("aren"));
    EXPECT_EQ(field.GetText(), "a");
    screen.Type("任");
    EXPECT_EQ(screen.VisibleTexts(), std::vector<std::string>{"a任"});
}

TEST_F(TextInputTest, SeveralLinesTakeEnterAndTheArrowsAndKeepTheCaretInView) {
    field.multiline = true;
    screen.Type("Name", "one\ntwo\nthree");
    screen.Press(Key::Enter);
    screen.Type("four");
    // 13 characters, a line break and "four" put the end of the text at 18.
    EXPECT_TRUE(field.label->GetElement().LocalRect().Contains(field.label->CaretPoint(18)));
    screen.Press(Key::Up);
    screen.Press(Key::Home);
    screen.Press(Key::Delete);
    EXPECT_EQ(field.GetText(), "one\ntwo\nhree\nfour");
}

TEST_F(TextInputTest, ALongTextKeepsItsPlaceAsItsMiddleChangesAndFillsTheFieldAsItsEndGoes) {
    screen.Type("Name", std::string(60, 'n'));
    for (int step = 0; step < 8; ++step) {
        screen.Press(Key::Left);
    }
    Text& label = *field.label;
    // Eight steps back from 60 leave the caret at 52. A letter typed there must not shift the
    // view, so this position keeps its x.
    const float caret = label.CaretPoint(52).x;
    screen.Type("n");
    EXPECT_FLOAT_EQ(label.CaretPoint(52).x, caret);

    screen.Press(Key::End);
    for (int step = 0; step < 8; ++step) {
        screen.Press(Key::Backspace);
    }
    // 61 letters less 8 leave 53. The text has to slide back so that its end stays at the right
    // edge instead of leaving a gap.
    EXPECT_NEAR(label.CaretPoint(53).x, label.GetElement().LocalRect().max.x, 3);
}

TEST_F(TextInputTest, OnlyOneFieldHasTheFocusWhenAListenerHandsItOn) {
    TextInput& third = AddField("Mail", 200);
    field.onEndEdit.Add(nullptr, [&] { third.Focus(); });
    field.Focus();
    // Ends the first field's edit, whose listener focuses the third while this call is still
    // running; the listener's choice must win.
    second.Focus();
    screen.Type("x");

    EXPECT_FALSE(field.HasFocus() || second.HasFocus());
    EXPECT_EQ(third.GetText(), "x");
}

}  // namespace
}  // namespace Engine::Ui
