/*
 * Opens an SDL window with an OpenGL ES context and carries its events into the engine. Once per
 * frame, Exchange first lets Follow bring SDL into line with what Input wants, then passes each
 * waiting event through Handle to Input, the App or the key labels, and last tells the renderer
 * the size. SDL gives places with y down, in window units or as fractions of the window, and State
 * turns them into pixels with y up. State also owns the window and the context and ends SDL after
 * them.
 */
#include "engine/platform/window.h"

#include <algorithm>
#include <optional>

#include <SDL.h>
#include <fmt/format.h>

#include "engine/core/letter_case.h"
#include "engine/input/input.h"
#include "engine/input/key_labels.h"
#include "engine/render/renderer.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

constexpr glm::ivec2 SmallestSize{640, 360};

// Keys are told apart by their place on the keyboard, not by the letter printed there, so controls
// keep their position under every layout. ReadLayout supplies the letters to show.
Key KeyOf(SDL_Scancode code) {
    const auto inRun = [code](SDL_Scancode first, Key firstKey) {
        // Works only while the Key enumerators of a run are consecutive and in SDL's order: the
        // scancode of C is 2 past A, so it becomes Key::A + 2.
        return static_cast<Key>(static_cast<int>(firstKey) + code - first);
    };
    if (code >= SDL_SCANCODE_A && code <= SDL_SCANCODE_Z) {
        return inRun(SDL_SCANCODE_A, Key::A);
    }
    if (code >= SDL_SCANCODE_1 && code <= SDL_SCANCODE_9) {
        return inRun(SDL_SCANCODE_1, Key::Digit1);
    }
    if (code >= SDL_SCANCODE_F1 && code <= SDL_SCANCODE_F12) {
        return inRun(SDL_SCANCODE_F1, Key::F1);
    }
    switch (code) {
        // SDL puts 0 after 9, so it lies outside the run that starts at 1.
        case SDL_SCANCODE_0: return Key::Digit0;
        case SDL_SCANCODE_SPACE: return Key::Space;
        case SDL_SCANCODE_RETURN:
        case SDL_SCANCODE_KP_ENTER: return Key::Enter;
        case SDL_SCANCODE_ESCAPE:
        case SDL_SCANCODE_AC_BACK: return Key::Escape;
        case SDL_SCANCODE_TAB: return Key::Tab;
        case SDL_SCANCODE_BACKSPACE: return Key::Backspace;
        case SDL_SCANCODE_DELETE: return Key::Delete;
        case SDL_SCANCODE_LEFT: return Key::Left;
        case SDL_SCANCODE_RIGHT: return Key::Right;
        case SDL_SCANCODE_UP: return Key::Up;
        case SDL_SCANCODE_DOWN: return Key::Down;
        case SDL_SCANCODE_HOME: return Key::Home;
        case SDL_SCANCODE_END: return Key::End;
        case SDL_SCANCODE_PAGEUP: return Key::PageUp;
        case SDL_SCANCODE_PAGEDOWN: return Key::PageDown;
        case SDL_SCANCODE_LSHIFT: return Key::LeftShift;
        case SDL_SCANCODE_RSHIFT: return Key::RightShift;
        case SDL_SCANCODE_LCTRL: return Key::LeftControl;
        case SDL_SCANCODE_RCTRL: return Key::RightControl;
        case SDL_SCANCODE_LALT: return Key::LeftAlt;
        case SDL_SCANCODE_RALT: return Key::RightAlt;
        default: return Key::None;
    }
}

// Labels each letter's place with what the current layout types there: on a French keyboard the
// place of A is labelled Q. A place without a name keeps the label it had.
void ReadLayout(KeyLabels& labels) {
    for (int letter = SDL_SCANCODE_A; letter <= SDL_SCANCODE_Z; ++letter) {
        const auto place = static_cast<SDL_Scancode>(letter);
        if (const std::string_view name = SDL_GetKeyName(SDL_GetKeyFromScancode(place)); !name.empty()) {
            labels[KeyOf(place)] = ToUpper(name);
        }
    }
}

std::optional<MouseButton> ButtonOf(int button) {
    switch (button) {
        case SDL_BUTTON_LEFT: return MouseButton::Left;
        case SDL_BUTTON_RIGHT: return MouseButton::Right;
        case SDL_BUTTON_MIDDLE: return MouseButton::Middle;
        default: return std::nullopt;
    }
}

/// Keeps the whole window, with the desktop's frame around it, on the part of the screen that the desktop leaves free.
void FitScreen(SDL_Window* window) {
    SDL_Rect room;
    // The display index is negative on failure, and the first display is used then. If the free
    // area cannot be read either, the window stays as it was.
    if (SDL_GetDisplayUsableBounds(std::max(SDL_GetWindowDisplayIndex(window), 0), &room) != 0) {
        return;
    }
    int top = 0;
    int left = 0;
    int bottom = 0;
    int right = 0;
    SDL_PumpEvents();  // updates the frame's size
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    const glm::ivec2 space(room.w - left - right, room.h - top - bottom);
    glm::ivec2 size;
    SDL_GetWindowSize(window, &size.x, &size.y);
    // With 1366 x 728 free at the origin and a title bar of 28, the space is 1366 x 700. A window
    // of 1280 x 720 then shrinks to 1280 x 700 and goes to (43, 28).
    size = glm::min(size, space);
    SDL_SetWindowSize(window, size.x, size.y);
    // SDL positions the contents rather than the frame, so the left and top borders are added.
    SDL_SetWindowPosition(window, room.x + left + (space.x - size.x) / 2, room.y + top + (space.y - size.y) / 2);
}

}  // namespace

struct Window::State {
    // Open may give up at any stage, so either handle can still be null. The context goes before
    // its window, and SDL_Quit comes last because both need SDL.
    ~State() {
        if (context) {
            SDL_GL_DeleteContext(context);
        }
        if (window) {
            SDL_DestroyWindow(window);
        }
        SDL_Quit();
    }

    glm::ivec2 PixelSize() const {
        glm::ivec2 size;
        SDL_GL_GetDrawableSize(window, &size.x, &size.y);
        return size;
    }

    // On a dense screen a window 1280 units wide may have 2560 pixels, which gives 2. The lower
    // limit of 1 avoids a division by zero.
    float PixelsPerUnit() const {
        int width = 0;
        SDL_GetWindowSize(window, &width, nullptr);
        return static_cast<float>(PixelSize().x) / static_cast<float>(std::max(width, 1));
    }

    /// Converts the desktop's units with y down to pixels with y up.
    Vec2 ToPixels(int x, int y) const { return Vec2(0, PixelSize().y) + Vec2(x, -y) * PixelsPerUnit(); }

    bool HasFocus() const { return (SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS) != 0; }
    bool IsFullscreen() const { return (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN) != 0; }

    /// Whether a click only brings the player back from another window. It must not fire a shot.
    bool WinsBackPointer(const SDL_Event& event, const Input& input) const {
        // Input's lock is what the game wants, `pointerLocked` what SDL was last told. They differ
        // after the focus was lost, until Follow runs with the focus back.
        return event.type == SDL_MOUSEBUTTONDOWN && input.IsPointerLocked() && !pointerLocked;
    }

    void Handle(const SDL_Event& event, App& app, Input& input) {
        switch (event.type) {
            case SDL_QUIT: app.Quit(); break;
            case SDL_APP_WILLENTERBACKGROUND: app.SetPaused(true); break;
            case SDL_APP_DIDENTERFOREGROUND: app.SetPaused(false); break;
            case SDL_WINDOWEVENT: HandleWindow(event.window, app, input); break;
            case SDL_KEYMAPCHANGED: ReadLayout(app.Shared<KeyLabels>()); break;
            case SDL_KEYDOWN:
            case SDL_KEYUP: HandleKey(event.key, input); break;
            case SDL_TEXTINPUT: input.FeedText(event.text.text); break;
            case SDL_TEXTEDITING: input.FeedComposition(event.edit.text); break;
            case SDL_MOUSEMOTION:
                // Without the focus the pointer's place is still passed on, but its movement
                // counts as zero, so it cannot turn a view.
                input.FeedMouseMove(ToPixels(event.motion.x, event.motion.y),
                                    HasFocus() ? Vec2(event.motion.xrel, -event.motion.yrel) : Vec2());
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                // Only presses are held back, so Input can receive a release whose press it never
                // saw.
                if (const auto button = ButtonOf(event.button.button); button && !WinsBackPointer(event, input)) {
                    // The place goes first, so that the button acts where the click happened even
                    // if no motion event came before it.
                    input.FeedMouseMove(ToPixels(event.button.x, event.button.y), {});
                    input.FeedMouseButton(*button, event.button.state == SDL_PRESSED);
                }
                break;
            case SDL_MOUSEWHEEL: input.FeedWheel(event.wheel.preciseY); break;
            case SDL_FINGERDOWN: HandleFinger(event.tfinger, TouchPhase::Began, input); break;
            case SDL_FINGERMOTION: HandleFinger(event.tfinger, TouchPhase::Moved, input); break;
            case SDL_FINGERUP: HandleFinger(event.tfinger, TouchPhase::Ended, input); break;
            default: break;
        }
    }

    void HandleWindow(const SDL_WindowEvent& event, App& app, Input& input) const {
        switch (event.event) {
            case SDL_WINDOWEVENT_FOCUS_GAINED: app.SetFocused(true); break;
            case SDL_WINDOWEVENT_FOCUS_LOST:
                // Keys let go in another window send no event here and would otherwise stay held.
                input.ReleaseAll();
                // A player may still watch the game while he uses another window, so only a game in full screen loses
                // the focus.
                app.SetFocused(!IsFullscreen());
                break;
            case SDL_WINDOWEVENT_MINIMIZED: app.SetPaused(true); break;
            case SDL_WINDOWEVENT_RESTORED: app.SetPaused(false); break;
            default: break;
        }
    }

    void HandleKey(const SDL_KeyboardEvent& event, Input& input) const {
        const Key key = KeyOf(event.keysym.scancode);
        const bool down = event.state == SDL_PRESSED;
        // Repeats are excluded, or holding F11 would switch back and forth.
        if (key == Key::F11 && down && event.repeat == 0) {
            SDL_SetWindowFullscreen(window, IsFullscreen() ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
        } else if (key != Key::None) {
            input.FeedKey(key, down);
        }
    }

    void HandleFinger(const SDL_TouchFingerEvent& event, TouchPhase phase, Input& input) const {
        // A laptop's touchpad reports fingers too, but they are not on the screen.
        if (SDL_GetTouchDeviceType(event.touchId) == SDL_TOUCH_DEVICE_DIRECT) {
            // SDL's finger ids have 64 bits. The mask keeps the low 31, which is never negative
            // and stays the same from touch to release.
            const auto id = static_cast<int>(event.fingerId & std::numeric_limits<int>::max());
            // SDL gives fractions of the window with y down: 0.25 in a window 1000 pixels high
            // becomes y = 750.
            input.FeedTouch(id, phase, Vec2(event.x, 1 - event.y) * Vec2(PixelSize()));
        }
    }

    void Follow(const Input& input) {
        // The lock is given up whenever the window loses the focus, so the pointer is free for
        // other programs, and it returns with the focus. SDL is called only on a change.
        if (const bool wanted = input.IsPointerLocked() && HasFocus(); wanted != pointerLocked) {
            pointerLocked = wanted;
            SDL_SetRelativeMouseMode(pointerLocked ? SDL_TRUE : SDL_FALSE);
        }
        if (input.IsTyping()) {
            // The reverse of ToPixels, telling the input method where to place its suggestions. At
            // 2 pixels per unit and a height of 1440, a caret at y = 300 lies at (1440 - 300) / 2
            // = 570.
            const glm::ivec2 caret =
                Vec2(input.CaretPosition().x, static_cast<float>(PixelSize().y) - input.CaretPosition().y) /
                PixelsPerUnit();
            const SDL_Rect place{caret.x, caret.y, 1, 1};
            SDL_SetTextInputRect(&place);
        }
        // SDL is asked for its state because it may have text input switched on from the start;
        // this also turns it off when nobody is typing.
        if (input.IsTyping() && !SDL_IsTextInputActive()) {
            SDL_StartTextInput();
        } else if (!input.IsTyping() && SDL_IsTextInputActive()) {
            SDL_StopTextInput();
        }
    }

    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    bool pointerLocked = false;
    bool knowsLayout = false;
};

Result<std::unique_ptr<Window>> Window::Open(const WindowOptions& options) {
    // SDL must not turn fingers into a mouse or the mouse into a finger. Input does the latter itself.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // Lets the click that focuses the window through as an event too; WinsBackPointer then drops
    // it where the pointer was locked.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    // SDL otherwise blocks the screen saver from the start. This leaves it to
    // DesktopDevice::KeepAwake.
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    // Outside a desktop session Wayland cannot be there, and merely asking for it prints an error.
    if (!SDL_getenv("XDG_RUNTIME_DIR") && !SDL_getenv("WAYLAND_DISPLAY")) {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,kmsdrm");
    }

    // Made before SDL_Init, so that every early return below cleans up through its destructor.
    auto state = std::make_unique<State>();
    if (SDL_Init(SDL_INIT_VIDEO) != 0) {
        return Error{fmt::format("there is no display to open a window on ({})", SDL_GetError())};
    }
    // Without a display SDL falls back on drivers that show nothing.
    if (const std::string_view driver = SDL_GetCurrentVideoDriver(); driver == "offscreen" || driver == "dummy") {
        return Error{"there is no display to open a window on"};
    }

    // SDL reads these attributes when it creates the window and the context, so they must be set
    // before both.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    // Asks for no depth bits in the window's own buffer.
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    for (const SDL_GLattr channel : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE}) {
        SDL_GL_SetAttribute(channel, 8);
    }
    const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                         (options.fullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    LimitDriverThreads();
    state->window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                     options.size.x, options.size.y, flags);
    // Without a window the context stays null too, so one check covers both failures, and
    // SDL_GetError tells the cause.
    state->context = state->window ? SDL_GL_CreateContext(state->window) : nullptr;
    if (!state->context) {
        return Error{fmt::format("this display offers no OpenGL ES 3.0 ({})", SDL_GetError())};
    }
    SDL_SetWindowMinimumSize(state->window, SmallestSize.x, SmallestSize.y);
    if (!options.fullscreen) {
        FitScreen(state->window);
    }
    // Makes Present wait for the screen's refresh where the driver supports it. It applies to the
    // current context, which SDL_GL_CreateContext has just set.
    SDL_GL_SetSwapInterval(1);
    return std::unique_ptr<Window>(new Window(std::move(state)));
}

Window::Window(std::unique_ptr<State> state) : state(std::move(state)) {}

Window::~Window() {
    // This body runs before `state` is destroyed, so the context still exists while the device is
    // released.
    ReleaseDevice();
}

glm::ivec2 Window::Size() const {
    return state->PixelSize();
}

bool Window::MakeCurrent() {
    return SDL_GL_MakeCurrent(state->window, state->context) == 0;
}

void Window::Present() {
    SDL_GL_SwapWindow(state->window);
}

void Window::Exchange(App& app) {
    Input& input = app.Shared<Input>();
    // SDL reports changes of the layout, so the first exchange reads the one already in use.
    if (!std::exchange(state->knowsLayout, true)) {
        ReadLayout(app.Shared<KeyLabels>());
    }
    // Follow runs before the events, so a click that arrives together with the focus still finds
    // the pointer unlocked and is recognised by WinsBackPointer.
    state->Follow(input);
    for (SDL_Event event; SDL_PollEvent(&event) != 0;) {
        state->Handle(event, app, input);
    }
    // Set after the events, so that a resize among them counts in this very frame.
    app.Shared<Renderer>().SetScreenSize(Size());
}

bool Window::IsVisible() const {
    return (SDL_GetWindowFlags(state->window) & SDL_WINDOW_MINIMIZED) == 0;
}

void ShowMessageBox(const std::string& title, std::string text) {
    constexpr std::size_t LineLength = 90;  // The box breaks no lines by itself.
    std::size_t start = 0;
    while (text.size() - start > LineLength) {
        // Looks back from the limit for the last blank that fits. With blanks at 85 and 93, the
        // first line ends at 85 and the next starts at 86.
        const std::size_t before = text.rfind(' ', start + LineLength);
        // A word longer than a line has no such blank; the line then runs on to the next blank
        // after it, or to the end of the text if there is none.
        const std::size_t blank = before != std::string::npos && before > start ? before : text.find(' ', start);
        if (blank == std::string::npos) {
            break;
        }
        text[blank] = '\n';
        start = blank + 1;
    }
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

}  // namespace Engine
