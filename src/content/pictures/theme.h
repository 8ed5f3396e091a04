#pragma once

#include "engine/core/color.h"
#include "game/base/framework/engine.h"

/// The colours and sizes of the interface. Lengths are canvas units of a 1280x720 screen, on a grid of 8.
namespace Content::Theme {

inline constexpr Color Ink = Color::Hex(0x0E1216);
inline constexpr Color Panel = Color::Hex(0x171D23, 0.92f);
inline constexpr Color Raised = Color::Hex(0x232B33);
inline constexpr Color Lit = Color::Hex(0x2F3944);  ///< A button's upper edge, from where it fades to Raised.
inline constexpr Color Line = Color::Hex(0x38434E);
inline constexpr Color Text = Color::Hex(0xEEF2F5);
inline constexpr Color Muted = Color::Hex(0x93A1AD);
inline constexpr Color Accent = Color::Hex(0xFFA125);
inline constexpr Color Positive = Color::Hex(0x6CC24A);
inline constexpr Color Negative = Color::Hex(0xE5484D);
inline constexpr Color Friend = Color::Hex(0x4DA3FF);
inline constexpr Color NegativeText = Color::Hex(0xFF7B70);  ///< Light enough for players who cannot see red.
inline constexpr Color Foe = NegativeText;
inline constexpr Color Glass = Ink.WithAlpha(0.5f);   ///< The background of readings on the 3D view in a match.
inline constexpr Color Shade = Ink.WithAlpha(0.72f);  ///< Darkens the screen behind a window.

inline constexpr float Gap = 8;
inline constexpr float WideGap = 16;
inline constexpr float Margin = 24;  ///< The distance to the screen's edge, and from a panel's edge to its content.
inline constexpr float ControlHeight = 56;
inline constexpr float ListControlHeight = 48;
inline constexpr float TopBarHeight = 80;
inline constexpr float Radius = 4;
inline constexpr float Border = 1;
inline constexpr float IconSize = 28;

inline constexpr float SmallText = 16;
inline constexpr float BodyText = 20;
inline constexpr float HeadingText = 24;
inline constexpr float TitleText = 32;
inline constexpr float HeroText = 48;

inline constexpr float FadeSeconds = 0.2f;

/// The sort orders of canvases, from back to front. Add a little for canvases that lie on top of each other.
namespace Order {
inline constexpr int Hud = 0;
inline constexpr int Menu = 100;
inline constexpr int Settings = 200;
inline constexpr int Window = 300;
inline constexpr int Toast = 400;
inline constexpr int Loading = 500;
inline constexpr int Notice = 600;
}  // namespace Order

}  // namespace Content::Theme
