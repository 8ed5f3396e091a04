/*
 * Makes the basic nodes from which the screens are composed: containers, texts, pictures and plain
 * shapes. Rows, columns, panels and pages all go through Line, and icons, picture boxes and photos
 * through Pictured, so a change in either helper reaches all of them. Each function returns a node
 * with its usual look, which the caller can override by chaining further calls.
 */
#include "content/screens/kit/basics.h"

#include "content/pictures/chart.h"
#include "game/base/localization/text_localiser_ui.h"

namespace Content {
namespace {

// An align or padding given by the caller wins over the usual one. Row() centres its children
// without padding, while Row({.align = Align::Stretch}) stretches them and still has no padding.
Ui::Node Line(std::string name, Ui::Flow flow, const Arrangement& arrangement, Align usualAlign, float usualPadding) {
    const Ui::Node node(std::move(name));
    // This assigns the whole layout, so fields that are not named here go back to their defaults.
    // Later layout changes must come after it.
    node.Get<Ui::Element>()->EditLayout() = {.flow = flow,
                                             .gap = arrangement.gap,
                                             .padding = arrangement.padding.value_or(usualPadding),
                                             .align = arrangement.align.value_or(usualAlign),
                                             .justify = arrangement.justify};
    return node;
}

Ui::Node Pictured(std::string name, Ui::Picture picture, Ui::Scaling scaling) {
    const Ui::Node node(std::move(name));
    const Ref<Ui::Image> image = node.Add<Ui::Image>();
    image->SetPicture(std::move(picture));
    image->scaling = scaling;
    image->needsPicture = true;
    return node;
}

}  // namespace

Words Raw(std::string text) {
    Words words(std::move(text));
    words.isKey = false;
    return words;
}

Ui::Node Screen(std::string name, int order) {
    const Ui::Node screen(std::move(name));
    screen.Add<Ui::Canvas>()->sortOrder = order;
    return screen;
}

Template NodeTemplate(std::string name, std::function<void(const Ui::Node& root)> build) {
    // The lambda owns `build`, because the template is used after this function has returned. The
    // node wraps the entity it is given and does not create another.
    return {std::move(name), [build = std::move(build)](Entity& root) { build(Ui::Node(root)); }};
}

Ui::Node Row(const Arrangement& arrangement) {
    return Line("Row", Ui::Flow::Row, arrangement, Align::Center, 0);
}

Ui::Node Column(const Arrangement& arrangement) {
    return Line("Column", Ui::Flow::Column, arrangement, Align::Stretch, 0);
}

Ui::Node Grid(const Cells& cells) {
    const Ui::Node grid("Grid");
    grid.Get<Ui::Element>()->EditLayout() = {
        .flow = Ui::Flow::Grid, .gap = cells.gap, .cell = {cells.width, cells.height}, .columns = cells.columns};
    return grid;
}

Ui::Node Panel(const Arrangement& arrangement) {
    return Line("Panel", Ui::Flow::Column, arrangement, Align::Stretch, Theme::Margin)
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Blocking();
}

Ui::Node Page(const Arrangement& arrangement) {
    constexpr float Darkness = 0.85f;
    return Line("Page", Ui::Flow::Column, arrangement, Align::Stretch, Theme::Margin)
        .Background(Theme::Ink.WithAlpha(Darkness))
        .Radius(0)
        .Blocking();
}

Ui::Node ChartBackdrop() {
    // Photo rounds its corners, so the radius is set back to zero to cover the parent completely.
    return Photo(Ui::Picture::Of(ChartPicture())).Named("Chart").Radius(0).Floating();
}

Ui::Node Spacer() {
    return Ui::Node("Spacer").Grow();
}

Ui::Node Divider() {
    return Block(Theme::Line.WithAlpha(0.5f)).Named("Divider").Height(Theme::Border);
}

Ui::Node Label(const Words& words) {
    const Ui::Node label(words.isKey && !words.text.empty() ? words.text : "Text");
    const Ref<Ui::Text> text = label.Add<Ui::Text>();
    text->SetColor(Theme::Text);
    text->EditStyle().size = Theme::BodyText;
    // An empty key counts as plain text and gets no localiser. Label("confirm") is named "confirm"
    // and leaves its words to the localiser, while Label(Raw("- / -")) is named "Text" and shows
    // its text at once.
    if (words.isKey && !words.text.empty()) {
        label.Add<Kestrum::TextLocaliserUI>()->key = words.text;
    } else {
        text->SetText(words.text);
    }
    return label.WithMain(text);
}

Ui::Node Value(std::string text) {
    return Label(Raw(std::move(text)));
}

Ui::Node Paragraph(const Words& words) {
    return Label(words).Muted().Wrapped();
}

Ui::Node Icon(std::string name, float size) {
    return Pictured("Icon", Ui::Picture::Icon(std::move(name)), Ui::Scaling::Contain).Size(size).Tint(Theme::Text);
}

Ui::Node PictureBox(Ui::Picture picture) {
    return Pictured("Picture", std::move(picture), Ui::Scaling::Contain);
}

Ui::Node Photo(Ui::Picture picture) {
    // Cover fills the box and crops the overhang, where the Contain of PictureBox would leave
    // empty strips.
    return Pictured("Photo", std::move(picture), Ui::Scaling::Cover).Radius(Theme::Radius);
}

Ui::Node Block(Color color) {
    return Ui::Node("Block").Background(color).Radius(0);
}

Ui::Node Dot(float diameter, Color color) {
    return Ui::Node("Dot").Background(color).Round().Size(diameter);
}

}  // namespace Content
