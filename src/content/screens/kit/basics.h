/// Containers, text and pictures.
#pragma once

#include <optional>

#include "content/screens/kit/node.h"
#include "engine/scene/template.h"

namespace Content {

/// The text of a label. A plain string is a key of the localisation table. Use Raw for other texts.
struct Words {
    Words(const char* key) : text(key) {}
    Words(std::string key) : text(std::move(key)) {}

    std::string text;
    bool isKey = true;
};

/// Text that is the same in every language, or that the behaviour will replace.
Words Raw(std::string text = {});

/// How a row or a column arranges its children.
struct Arrangement {
    float gap = Theme::Gap;
    std::optional<Ui::Edges> padding;
    std::optional<Align> align;    ///< Crosswise. By default a row centres its children and a column stretches them.
    Align justify = Align::Start;  ///< Lengthwise. Stretch distributes the children.
};

struct Cells {
    int columns = 0;  ///< 0 for as many as fit
    float width = Ui::Fit;
    float height = Ui::Fit;
    float gap = Theme::Gap;
};

template <class T>
concept Nodes = std::same_as<T, Ui::Node> || std::same_as<T, std::vector<Ui::Node>>;

/// A canvas that fills the screen. `order` is one of Theme::Order. Add the screen's behaviour first, then the children.
Ui::Node Screen(std::string name, int order = Theme::Order::Menu);
/// A template for rows and other parts that are created at run time. `build` adds the behaviour and the children to the
/// root.
Template NodeTemplate(std::string name, std::function<void(const Ui::Node& root)> build);

Ui::Node Row(const Arrangement& arrangement = {});
Ui::Node Column(const Arrangement& arrangement = {});
Ui::Node Grid(const Cells& cells);
/// A column on a plate, with padding. It stops touches.
Ui::Node Panel(const Arrangement& arrangement = {});
/// A column over the whole parent that darkens the 3D view and stops touches. Below the menu's top bar, give it a
/// Margin.
Ui::Node Page(const Arrangement& arrangement = {.gap = Theme::WideGap});
/// Faint contour lines over the whole parent, for a page that hides the 3D view. Make it the first child.
Ui::Node ChartBackdrop();

template <Nodes... Children>
Ui::Node Row(const Arrangement& arrangement, const Children&... children) {
    return Row(arrangement).Children(children...);
}
template <Nodes... Children>
Ui::Node Row(const Ui::Node& first, const Children&... rest) {
    return Row().Children(first, rest...);
}
template <Nodes... Children>
Ui::Node Column(const Arrangement& arrangement, const Children&... children) {
    return Column(arrangement).Children(children...);
}
template <Nodes... Children>
Ui::Node Column(const Ui::Node& first, const Children&... rest) {
    return Column().Children(first, rest...);
}
template <Nodes... Children>
Ui::Node Grid(const Cells& cells, const Children&... children) {
    return Grid(cells).Children(children...);
}
template <Nodes... Children>
Ui::Node Panel(const Arrangement& arrangement, const Children&... children) {
    return Panel(arrangement).Children(children...);
}
template <Nodes... Children>
Ui::Node Panel(const Ui::Node& first, const Children&... rest) {
    return Panel().Children(first, rest...);
}
template <Nodes... Children>
Ui::Node Page(const Ui::Node& first, const Children&... rest) {
    return Page().Children(first, rest...);
}
/// Places its children on top of each other. Each fills the stack or is anchored in it.
template <Nodes... Children>
Ui::Node Stack(const Children&... children) {
    return Ui::Node("Stack").Children(children...);
}

/// Takes the free space in a row or column.
Ui::Node Spacer();
/// A thin line across a column.
Ui::Node Divider();

/// One line of body text, which shrinks to fit. A Value has no text key, because the behaviour fills it.
Ui::Node Label(const Words& words);
Ui::Node Value(std::string text = {});
/// Muted text that wraps.
Ui::Node Paragraph(const Words& words);

/// An icon by its name in the icon font. A behaviour that binds its Ui::Image can show any other Picture.
Ui::Node Icon(std::string name, float size = Theme::IconSize);
/// Shows the whole picture, or nothing while there is none.
Ui::Node PictureBox(Ui::Picture picture = {});
/// A picture that fills its rounded rectangle.
Ui::Node Photo(Ui::Picture picture = {});
/// A plain rectangle, without rounding until it is given a Radius.
Ui::Node Block(Color color);
Ui::Node Dot(float diameter, Color color);

}  // namespace Content
