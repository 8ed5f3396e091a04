#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/color.h"
#include "engine/ui/widgets/control.h"

namespace Engine {
struct Keystroke;
}

namespace Engine::Ui {

class Text;

/// A field to type in. A tap gives it the focus, and until that ends no key reaches the game. Tab moves on to the next
/// field; Enter submits, or in a field of several lines starts a new one; Escape or a tap elsewhere ends the edit.
class TextInput final : public Control, public DragHandler {
public:
    /// Called for each typed or pasted character, with the text and the caret's index. Returns the character to insert
    /// there, or 0 to refuse it.
    using Validator = std::function<char32_t(std::u32string_view text, std::size_t caret, char32_t character)>;

    std::string GetText() const;
    /// Cuts the text to the limit. Raises onValueChanged if it changes.
    void SetText(std::string_view value, Notice notice = Notice::Raise);

    /// Shows dots, and lets nobody copy the text.
    void SetMasked(bool value);

    bool HasFocus() const { return focused; }
    void Focus();
    void EndEdit();

    ControlEvent<const std::string&> onValueChanged;
    ControlEvent<const std::string&> onEndEdit;
    ControlEvent<const std::string&> onSubmit;  ///< Enter, after onEndEdit, so a listener may take the focus again.

    int limit = 0;  ///< UTF-16 units; 0 for none
    bool multiline = false;
    Validator validator;
    Color cursorColor;
    Ref<Text> label;
    Ref<Entity> placeholder;  ///< Active while the field is empty.
    Ref<Entity> focusLook;    ///< Active while the field has the focus.

    /// The system calls these for the field that has the focus.
    void Type(const Keystroke& stroke);
    void ShowComposition(const std::string& unfinished);

    void OnCreate() override;
    void OnDisable() override;
    void OnPointerDown(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;

private:
    void PressKey(const Keystroke& stroke);
    void PressWithControl(const Keystroke& stroke);
    void Insert(std::string_view typed);
    void EraseSelection();
    void MoveCaret(std::size_t to, bool selecting);
    std::size_t CharacterUnder(const Pointer& pointer) const;
    std::size_t CharacterOnLine(int linesUp, float sideways) const;
    void FocusNeighbour(int direction);
    void Show();

    std::u32string text;
    std::u32string composition;
    std::size_t caret = 0;
    std::size_t anchor = 0;
    double lastEdit = 0;  ///< when the caret began to blink (s)
    bool masked = false;
    bool focused = false;
};

}  // namespace Engine::Ui
