/*
 * Sets how a node looks: its plate (the Image on its own entity), text style, tints and input
 * field. The setters write straight to the components and return the node, so calls chain, and a
 * later call wins where two touch the same property. Named looks such as Primary, Danger and
 * Caption are chains of the small setters. Tints reach only graphics that already exist, so add
 * children before calling Muted, TintContents or a look built on them.
 */
#include "content/screens/kit/node.h"
#include "engine/ui/text/text_layout.h"

namespace Content::Ui {

// Adds the image on first use, clear and with the theme's corners. An image that is already there
// comes back as it stands, so its colour and radius are kept.
Engine::Ui::Image& Node::Plate() const {
    if (const Ref<Engine::Ui::Image> existing = entity->Get<Engine::Ui::Image>()) {
        return *existing;
    }
    Engine::Ui::Image& plate = entity->Add<Engine::Ui::Image>();
    plate.SetColor(Colors::Clear);
    plate.radius = Theme::Radius;
    return plate;
}

TextStyle& Node::EditStyle() const {
    return Get<Text>()->EditStyle();
}

// Drops any gradient, so FadeTo has to come after Background, as it does in Primary and Danger.
Node Node::Background(Color color) const {
    Plate().SetColor(color);
    Plate().fadeTo.reset();
    return *this;
}

Node Node::Border(Color color, float width) const {
    Plate().borderColor = color;
    Plate().border = width;
    return *this;
}

Node Node::Radius(float units) const {
    Plate().radius = units;
    return *this;
}

Node Node::FadeTo(Color color, bool sideways) const {
    Plate().fadeTo = color;
    Plate().fadesSideways = sideways;
    return *this;
}

Node Node::Clipped(float radius) const {
    ElementOf(*entity).clip = radius;
    return *this;
}

Node Node::Tint(Color color) const {
    Get<Graphic>()->SetColor(color);
    return *this;
}

Node Node::Alpha(float alpha) const {
    Get<Group>()->SetAlpha(alpha);
    return *this;
}

Node Node::Hero() const {
    return Strong().Capitals().FontSize(Theme::HeroText);
}

Node Node::Title() const {
    return Strong().Capitals().FontSize(Theme::TitleText);
}

Node Node::Heading() const {
    return Strong().Capitals().FontSize(Theme::HeadingText);
}

Node Node::Strong() const {
    EditStyle().font = Font::Title;
    return *this;
}

Node Node::Caption() const {
    return Muted().FontSize(Theme::SmallText);
}

Node Node::Muted() const {
    return TintContents(Theme::Muted);
}

Node Node::Capitals() const {
    EditStyle().capitals = true;
    return *this;
}

Node Node::FontSize(float units) const {
    EditStyle().size = units;
    return *this;
}

// Also resets the vertical alignment, so set a different one afterwards.
Node Node::Wrapped() const {
    EditStyle().wraps = true;
    EditStyle().alignment.y = 0;
    return *this;
}

Node Node::Centered() const {
    EditStyle().alignment.x = 0.5f;
    return *this;
}

Node Node::RightAligned() const {
    EditStyle().alignment.x = 1;
    return *this;
}

Node Node::Shadowed() const {
    EditStyle().shadow = true;
    return *this;
}

Node Node::Literal() const {
    EditStyle().literal = true;
    return *this;
}

Node Node::Overflowing(Overflow overflow) const {
    EditStyle().overflow = overflow;
    return *this;
}

/// Colours all texts and icons of the node.
Node Node::TintContents(Color color) const {
    for (const Ref<Graphic>& graphic : entity->GetAllInChildren<Graphic>(Inactive::Include)) {
        const Ref<Engine::Ui::Image> image = graphic.As<Engine::Ui::Image>();
        // An image counts as an icon only if its picture names one. Plates and photos keep their
        // colour, which lets Primary paint its background first and tint the contents last.
        if (!image || !image->GetPicture().icon.empty()) {
            graphic->SetColor(color);
        }
    }
    return *this;
}

Node Node::Primary() const {
    constexpr Color Top = Color::Hex(0xFFB43C);
    constexpr Color Bottom = Color::Hex(0xF78F14);
    return Background(Top).FadeTo(Bottom).Border(Theme::Accent, 0).TintContents(Theme::Ink);
}

Node Node::Danger() const {
    return Background(Theme::Lit).FadeTo(Theme::Raised).Border(Theme::Negative).TintContents(Theme::NegativeText);
}

Node Node::Plain() const {
    return Background(Colors::Clear).Border(Colors::Clear, 0);
}

Node Node::Compact() const {
    Frame& frame = EditFrame();
    // Must be tested before the height changes. A square control stays square, while a wide one
    // keeps its width and only gets lower.
    if (frame.size.x == frame.size.y) {
        frame.size.x = Theme::ListControlHeight;
    }
    frame.size.y = Theme::ListControlHeight;
    return *this;
}

Node Node::Password() const {
    Get<TextInput>()->SetMasked(true);
    return *this;
}

Node Node::Limit(int characters) const {
    Get<TextInput>()->limit = characters;
    return *this;
}

// The height is the lines plus the WideGap margin above and below the text: 3 lines give 3 * size
// * LineSpacing + 2 * WideGap. The label's size is read now, so a later change of font size does
// not alter the height.
Node Node::Lines(int count) const {
    const Ref<TextInput> field = Get<TextInput>();
    field->multiline = true;
    for (const Ref<Text>& text : field->GetEntity().GetAllInChildren<Text>(Inactive::Include)) {
        Node(text->GetEntity()).Wrapped().Margin({0, Theme::WideGap});
    }
    return Height(static_cast<float>(count) * field->label->Style().size * LineSpacing + 2 * Theme::WideGap);
}

}  // namespace Content::Ui
