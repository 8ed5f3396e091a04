/*
 * Edits text held as UTF-32, with caret and anchor as indices into it; the characters between the
 * two are the selection. A keystroke enters through Type, which hands it to Insert,
 * PressWithControl or PressKey, and these change the text and place the caret through MoveCaret.
 * Show then rebuilds the label from the text, the unfinished composition and the mask. Focus and
 * EndEdit open and close an edit, and keep the flag here in step with the focus that the System
 * holds.
 */
#include "engine/ui/widgets/text_input.h"

#include <cmath>

#include "engine/core/text.h"
#include "engine/input/input.h"
#include "engine/scene/app.h"
#include "engine/ui/element.h"
#include "engine/ui/group.h"
#include "engine/ui/system.h"
#include "engine/ui/text.h"
#include "engine/ui/text/text_layout.h"

namespace Engine::Ui {
namespace {

constexpr double BlinkPeriod = 1;   ///< s
constexpr int LongestText = 16384;  ///< UTF-16 units in a field without a limit
constexpr float FarAside = 1e5f;    ///< canvas units

}  // namespace

std::string TextInput::GetText() const {
    return EncodeUtf8(text);
}

void TextInput::SetText(std::string_view value, Notice notice) {
    // The limit counts UTF-16 units while the text is stored by code point, so the cut comes
    // before decoding: "a😀b" is three characters but four units.
    std::u32string wanted = DecodeUtf8(limit > 0 ? TruncateUtf16(value, limit) : value);
    std::erase(wanted, U'\r');
    if (wanted == text) {
        return;
    }
    text = std::move(wanted);
    // The new text may be shorter, and Show inserts at the caret, which would throw if it lay past
    // the end.
    caret = anchor = text.size();
    Show();
    if (notice == Notice::Raise) {
        onValueChanged.Raise(GetText());
    }
}

void TextInput::SetMasked(bool value) {
    masked = value;
    Show();
}

void TextInput::Focus() {
    if (focused || !IsInteractable() || !IsLive()) {
        return;
    }
    focused = true;
    MoveCaret(text.size(), false);
    Show();
    System::Of(GetApp()).SetFocus(this);
}

void TextInput::EndEdit() {
    // The flag falls first, so a call that comes back here from SetFocus or a listener returns at
    // once and does not raise onEndEdit again.
    if (!std::exchange(focused, false)) {
        return;
    }
    // If another field has taken the focus by now, it keeps it.
    if (System& system = System::Of(GetApp()); system.Focus().Get() == this) {
        system.SetFocus(nullptr);
    }
    composition.clear();
    Show();
    onEndEdit.Raise(GetText());
}

void TextInput::OnCreate() {
    Show();
}

void TextInput::OnDisable() {
    Control::OnDisable();
    if (!GetApp().IsQuitting()) {
        EndEdit();
    }
}

void TextInput::OnPointerDown(const Pointer& pointer) {
    Focus();
    // Focus may have refused. If not, the anchor set here is the fixed end of the selection that a
    // drag then stretches.
    if (focused) {
        MoveCaret(CharacterUnder(pointer), false);
    }
}

void TextInput::OnDrag(const Pointer& pointer) {
    if (focused) {
        MoveCaret(CharacterUnder(pointer), true);
    }
}

std::size_t TextInput::CharacterUnder(const Pointer& pointer) const {
    const std::optional<Vec2> local = label->GetElement().ScreenToLocal(pointer.position);
    return local ? label->CharacterAt(*local) : caret;
}

std::size_t TextInput::CharacterOnLine(int linesUp, float sideways) const {
    const float rise = static_cast<float>(linesUp) * label->Style().size * LineSpacing;
    return label->CharacterAt(label->CaretPoint(caret) + Vec2(sideways, rise));
}

void TextInput::MoveCaret(std::size_t to, bool selecting) {
    // Callers may pass one past the end, as Right and Delete do; the lower end is theirs to guard.
    caret = std::min(to, text.size());
    if (!selecting) {
        anchor = caret;
    }
    lastEdit = GetApp().GetTime().realNow;
}

void TextInput::Type(const Keystroke& stroke) {
    const std::u32string before = text;
    if (!stroke.text.empty()) {
        Insert(stroke.text);
    } else if (!composition.empty()) {
        return;  // the keys belong to the input method
    } else if (stroke.control) {
        PressWithControl(stroke);
    } else {
        PressKey(stroke);
    }
    Show();
    // Enter ends the edit, and an onSubmit listener may then call SetText, which raises the event
    // itself. The test of the focus keeps it from being raised twice.
    if (text != before && focused) {
        onValueChanged.Raise(GetText());
    }
}

void TextInput::PressKey(const Keystroke& stroke) {
    const bool hasSelection = caret != anchor;
    // Without Shift, an arrow only drops the selection: with the caret at 5 and the anchor at 2,
    // Left goes to 2 and Right to 5.
    const bool collapses = hasSelection && !stroke.shift;
    // At 0 a plain subtraction would wrap round, and MoveCaret would clamp the huge index to the
    // end of the text.
    const std::size_t back = caret > 0 ? caret - 1 : 0;
    switch (stroke.key) {
        case Key::Left: MoveCaret(collapses ? std::min(caret, anchor) : back, stroke.shift); break;
        case Key::Right: MoveCaret(collapses ? std::max(caret, anchor) : caret + 1, stroke.shift); break;
        case Key::Up: MoveCaret(CharacterOnLine(1, 0), stroke.shift); break;
        case Key::Down: MoveCaret(CharacterOnLine(-1, 0), stroke.shift); break;
        case Key::Home: MoveCaret(multiline ? CharacterOnLine(0, -FarAside) : 0, stroke.shift); break;
        case Key::End: MoveCaret(multiline ? CharacterOnLine(0, FarAside) : text.size(), stroke.shift); break;
        case Key::Backspace:
        case Key::Delete:
            // With nothing selected, the neighbouring character is selected first. At either end
            // of the text that selection stays empty and nothing is erased.
            if (!hasSelection) {
                MoveCaret(stroke.key == Key::Delete ? caret + 1 : back, true);
            }
            EraseSelection();
            break;
        case Key::Enter:
            if (multiline) {
                Insert("\n");
            } else {
                // Copied before EndEdit, whose listeners may change the text.
                const std::string submitted = GetText();
                EndEdit();
                onSubmit.Raise(submitted);
            }
            break;
        case Key::Tab: FocusNeighbour(stroke.shift ? -1 : 1); break;
        case Key::Escape: EndEdit(); break;
        default: break;
    }
}

void TextInput::PressWithControl(const Keystroke& stroke) {
    Device& device = GetApp().GetDevice();
    if (stroke.key == Key::A) {
        anchor = 0;
        MoveCaret(text.size(), true);
    } else if (stroke.key == Key::V) {
        Insert(device.Clipboard());
    } else if ((stroke.key == Key::C || stroke.key == Key::X) && caret != anchor && !masked) {
        // Both names are references to caret and anchor themselves, so they must be read before
        // EraseSelection moves these.
        const auto [first, last] = std::minmax(caret, anchor);
        device.SetClipboard(EncodeUtf8(std::u32string_view(text).substr(first, last - first)));
        if (stroke.key == Key::X) {
            EraseSelection();
        }
    }
}

void TextInput::EraseSelection() {
    const std::size_t first = std::min(caret, anchor);
    text.erase(first, std::max(caret, anchor) - first);
    MoveCaret(first, false);
}

void TextInput::Insert(std::string_view typed) {
    composition.clear();
    EraseSelection();
    // Measured after the selection is gone, so replaced text makes room. With a limit of 10 and 8
    // units used, two letters fit, or one emoji of two units.
    int room = (limit > 0 ? limit : LongestText) - Utf16Length(GetText());
    for (char32_t character : DecodeUtf8(typed)) {
        if (IsControl(character) && !(multiline && character == U'\n')) {
            continue;
        }
        // The validator sees the characters inserted so far, and what it returns is what counts
        // against the room.
        if (validator) {
            character = validator(text, caret, character);
        }
        if (character == 0) {
            continue;
        }
        room -= Utf16Length(character);
        if (room < 0) {
            break;
        }
        text.insert(caret, 1, character);
        MoveCaret(caret + 1, false);
    }
}

void TextInput::FocusNeighbour(int direction) {
    std::vector<TextInput*> fields;
    System::Of(GetApp()).VisitShown([&](Element& element, const Pen&) {
        TextInput* field = element.GetEntity().Get<TextInput>().Get();
        if (field && field->IsInteractable() && TakesInput(element.GetEntity())) {
            fields.push_back(field);
        }
    });
    // Drops fields that something else covers at their centre. This field stays in whatever covers
    // it, as the search below needs it.
    std::erase_if(fields, [this](TextInput* field) {
        const Vec2 centre = ElementOf(field->GetEntity()).ScreenRect().Center();
        return field != this && System::Of(GetApp()).HitTest(centre).Get() != &field->GetEntity();
    });
    const auto own = std::ranges::find(fields, this);
    if (own == fields.end()) {
        return;
    }
    const std::ptrdiff_t count = std::ssize(fields);
    // Adding the count keeps the dividend from going negative: from the first of three fields,
    // Shift+Tab gives (0 - 1 + 3) % 3 = 2, the last.
    fields[static_cast<std::size_t>((own - fields.begin() + direction + count) % count)]->Focus();
}

void TextInput::ShowComposition(const std::string& unfinished) {
    composition = DecodeUtf8(unfinished);
    Show();
    // Show has to come first, so that the label measures the new text. The caret index is where
    // the composition starts.
    const Vec3 point = label->GetEntity().TransformPoint({label->CaretPoint(caret), 0});
    Input::Current().SetCaretPosition(point);
}

void TextInput::Show() {
    // The composition goes into this copy only; the text gets it when the input method sends it as
    // typed characters.
    std::u32string shown = std::u32string(text).insert(caret, composition);
    if (masked) {
        shown.assign(shown.size(), U'•');
    }
    if (placeholder) {
        placeholder->SetActive(shown.empty());
    }
    if (focusLook) {
        focusLook->SetActive(focused);
    }
    if (!label) {
        return;
    }
    label->SetLiteral(EncodeUtf8(shown));
    // The composition looks selected: with the caret at 3 and two unfinished characters, the
    // cursor runs from 3 to 5.
    const TextCursor cursor{
        .caret = caret + composition.size(),
        .anchor = composition.empty() ? anchor : caret,
        .caretShows = std::fmod(GetApp().GetTime().realNow - lastEdit, BlinkPeriod) < BlinkPeriod / 2,
        .color = cursorColor};
    label->SetCursor(focused ? std::optional(cursor) : std::nullopt);
}

}  // namespace Engine::Ui
