/*
 * Follows text from a string to placed glyphs. Markup is parsed into characters with one style
 * each, plain text is shaped with the system's fonts, and the shaped text is wrapped to a width
 * and placed. Some tests call these stages directly, while others put a label on the fixture's
 * canvas and look at the draw list's vertices or at the overflows that the screen reports.
 */
#include "engine/core/text.h"

#include "engine/ui/draw_list.h"
#include "engine/ui/text/text_layout.h"
#include "fixture.h"

namespace Engine::Ui {
namespace {

struct TextTest : UiTest {
    ShapedText Shape(std::string_view text) { return {PlainText(text), Font::Body, 20, fonts}; }

    Fonts& fonts = System::Current().GetFonts();
};

TEST_F(TextTest, HostileMarkupAndBytesReadAsHarmlessText) {
    // A tag that is understood vanishes even if it closes nothing, and one with a malformed value
    // stays as text. Removing a tag doesn't start a second scan: "<<b>b>a<" loses its inner "<b>",
    // and the "<b>" that then forms is shown. The 4 keeps the zero byte, which would otherwise end
    // the string.
    const std::pair<std::string, std::string> cases[] = {
        {"<b>a</b><br><color=red>b", "a\nb"},
        {"</b></color></size>a", "a"},
        {"1 < 2 > 0 <3 <>", "1 < 2 > 0 <3 <>"},
        {"<color=#12>a<size=-4>b<size=>c<size=%>", "<color=#12>a<size=-4>b<size=>c<size=%>"},
        {"<size=99999999999999>a", "<size=99999999999999>a"},
        {"<<b>b>a<", "<b>a<"},
        {"a\xFF"
         "b\xE4",
         "a\uFFFDb\uFFFD"},
        {std::string("a\0\tb", 4), "a  b"},
    };
    for (const auto& [markup, shown] : cases) {
        EXPECT_EQ(EncodeUtf8(ParseMarkup(markup).characters), shown);
        EXPECT_EQ(ParseMarkup(Escape(markup)).characters, PlainText(markup).characters);
    }
}

TEST_F(TextTest, TagsNestAndAnUnclosedOneRunsToTheEnd) {
    // Indices 0 to 4 stand for a to e. The closing tags after c bring back the outer red and 50%
    // for d. The next one ends the 50%, so that e is red, bold and at scale 1.
    const StyledText text = ParseMarkup("a<color=#FF0000><size=50%>b<color=blue><size=30>c</size></color>d</size><b>e");
    ASSERT_EQ(text.characters, U"abcde");
    EXPECT_FALSE(text.styles[0].color);
    EXPECT_EQ(text.styles[2].size, 30);
    EXPECT_EQ(text.styles[3].scale, 0.5f);
    EXPECT_NE(text.styles[2].color, text.styles[3].color);
    EXPECT_EQ(text.styles[4].color, Color::Hex(0xFF0000));
    EXPECT_TRUE(text.styles[4].bold && text.styles[4].scale == 1);
}

TEST_F(TextTest, RandomScrapsOfTagsScriptsAndBytesAreSetWithoutAFault) {
    const std::string scraps[] = {"<b>",    "</b>",   "<br>",   "<size=400>", "<size=1%>", "</size>", "<color=red>",
                                  "<",      " ",      "word",   "سلام",       "ที่",         "任务",    "\u202E",
                                  "\u200D", "\u0301", "\u2029", "😀",         "\xFF",      "\xE4\xBB"};
    Entity& box = AddAt(canvas, "Box", {0, 0}, {100, 50});
    Text& label = box.Add<Text>();
    Random& dice = Dice();
    for (int round = 0; round < 200; ++round) {
        std::string text;
        for (int count = dice.Int(0, 12); count > 0; --count) {
            text += scraps[dice.Int(0, std::ssize(scraps))];
        }
        // The divisors 4, 3 and 5 share no factor, so each combination of overflow, wrapping and
        // capitals comes up within 60 rounds.
        label.EditStyle() = {
            .overflow = static_cast<Overflow>(round % 4), .wraps = round % 3 == 0, .capitals = round % 5 == 0};
        label.SetText(text);
        ElementOf(box).SetSize({dice.Int(0, 200), dice.Int(0, 80)});
        // The caret goes up to 8 whatever the text's length, so it can lie past the end.
        label.SetCursor(TextCursor{.caret = static_cast<std::size_t>(round % 9)});
        for (const OverlayVertex& vertex : System::Current().BuildDrawList().Vertices()) {
            ASSERT_TRUE(IsFinite(Vec3(vertex.position, 0))) << text;
        }
    }
}

TEST_F(TextTest, EveryScriptFindsItsGlyphsAndWrapsWithoutSplittingAWord) {
    for (const char* sample :
         {"Tiếng Việt ə ğ ș ł and more words", "Остальные игроки останутся ґ ў", "سيبقى اللاعبون الآخرون في الغرفة",
          "ผู้เล่นคนอื่นจะยังอยู่ในห้องและกลับมาได้", "其他玩家将留在房间内，直到行动结束。"}) {
        const ShapedText text = Shape(sample);
        const TextLines lines = text.Wrap(150);
        // Shows that the sample had to be broken at all, without which the next two checks would
        // prove little.
        EXPECT_GT(lines.lines.size(), 1u) << sample;
        EXPECT_LE(lines.size.x, 150) << sample;
        EXPECT_FALSE(lines.splitsAWord) << sample;
        for (const PlacedGlyph& glyph : text.Place(lines, lines.size, {}).glyphs) {
            // Index 0 is a font's glyph for a missing character.
            EXPECT_NE(glyph.id.index, 0) << sample;
        }
    }
}

TEST_F(TextTest, ArabicIsJoinedAndRunsRightToLeftAroundItsNumbers) {
    // Lists the characters' indices from left to right on a single line. Neighbouring glyphs of
    // one character count once.
    const auto order = [this](const char* sample) {
        const ShapedText text = Shape(sample);
        const PlacedText placed = text.Place(text.Wrap(Infinity), {}, {});
        std::vector<std::size_t> characters;
        for (const PlacedGlyph& glyph : placed.glyphs) {
            EXPECT_NE(glyph.id.index, 0) << sample;
            if (characters.empty() || characters.back() != glyph.character) {
                characters.push_back(glyph.character);
            }
        }
        return characters;
    };
    EXPECT_EQ(order("ببب 12"), (std::vector<std::size_t>{4, 5, 3, 2, 1, 0}));
    // Index 0 is the right-to-left mark. Without it the leading "a" would make the whole line run
    // left to right.
    EXPECT_EQ(order("\u200Fab ب"), (std::vector<std::size_t>{4, 3, 1, 2, 0})) << "the mark leads a Latin name";
    // Outside the isolate, the underscore would take the line's direction and land left of the
    // "a".
    EXPECT_EQ(order("ب \u2068a_\u2069"), (std::vector<std::size_t>{5, 3, 4, 2, 1, 0}))
        << "a name in isolates keeps its end";
    EXPECT_LT(Shape("ببب").Wrap(Infinity).size.x, 2.5f * Shape("ب").Wrap(Infinity).size.x)
        << "joined forms are narrower";

    std::u32string word = U"iı";
    ToCapitals(word, true);
    EXPECT_EQ(word, U"İI");
}

TEST_F(TextTest, TextShrinksThenIsReportedUnlessAPlayerWroteIt) {
    Text& label = AddAt(canvas, "Label", {0, 0}, {100, 25}).Add<Text>();
    label.SetText("A little too long");
    // Wider than its box of 100, yet not reported, because shrinking still makes it fit.
    EXPECT_GT(label.PreferredWidth(), 100);
    EXPECT_TRUE(screen.Overflows().empty());

    const std::string endless = "<b>" + std::string(60, 'W');
    label.SetText(endless);
    ASSERT_EQ(screen.Overflows().size(), 1u);
    EXPECT_NE(screen.Overflows()[0].find("Canvas/Label"), std::string::npos);

    label.SetLiteral(endless);
    EXPECT_TRUE(screen.Overflows().empty());
    EXPECT_TRUE(screen.Sees("<b>W"));
    for (const OverlayVertex& vertex : System::Current().BuildDrawList().Vertices()) {
        // A literal that is too long goes unreported but must still be kept in its box, with 2 to
        // spare.
        EXPECT_LE(vertex.position.x, 102);
    }
}

}  // namespace
}  // namespace Engine::Ui
