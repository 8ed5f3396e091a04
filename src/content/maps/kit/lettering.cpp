#include "content/maps/kit/lettering.h"

namespace Content::Maps {
namespace {

constexpr Vec2 GridSize{2, 4};
constexpr float Advance = 3.5f;      ///< Grid steps from one letter to the next.
constexpr float HalfStroke = 0.42f;  ///< in grid steps; thinner strokes break up when seen from more than 15 m

/// A letter's strokes: runs of points on the grid, each an x and a y digit, with a space where the pen lifts.
std::string_view StrokesOf(char letter) {
    constexpr std::array Capitals = {"0003142320 0222",
                                     "000414231202 12211000",
                                     "24040020",
                                     "00041423211000",
                                     "24040020 0212",
                                     "240400 0212",
                                     "240400202212",
                                     "0004 2024 0222",
                                     "1014",
                                     "24200001",
                                     "0004 240220",
                                     "040020",
                                     "0004122420",
                                     "00042024",
                                     "0004242000",
                                     "0004242202",
                                     "0004242000 1120",
                                     "0004242202 1220",
                                     "240402222000",
                                     "0424 1410",
                                     "04002024",
                                     "041024",
                                     "0400122024",
                                     "0024 0420",
                                     "041224 1210",
                                     "04240020"};
    constexpr std::array Digits = {"0004242000",   "031410",       "042422020020", "04242000 0222",   "040222 2420",
                                   "240402222000", "240400202202", "042410",       "0004242000 0222", "002024040222"};
    if (letter >= 'A' && letter <= 'Z') {
        return Capitals[letter - 'A'];
    }
    return letter >= '0' && letter <= '9' ? Digits[letter - '0'] : "";
}

Shape Stroke(Vec2 from, Vec2 to, Color color) {
    const Vec2 along = Normalized(to - from) * HalfStroke;
    const Vec2 across(along.y, -along.x);
    // Upright and level strokes extend past their end points, which squares the corners.
    const Vec2 overrun = along.x == 0 || along.y == 0 ? along : along / 3.0f;
    from -= overrun;
    to += overrun;
    return Panel({{from - across, 0}, {to - across, 0}, {to + across, 0}, {from + across, 0}}, Axis::Forward, color);
}

}  // namespace

float LetteringWidth(std::string_view text, float height) {
    return (Advance * static_cast<float>(text.size() - 1) + GridSize.x) * height / GridSize.y;
}

Shape Lettering(std::string_view text, float height, Color color) {
    Shape line;
    Vec2 origin = -Vec2(LetteringWidth(text, GridSize.y), GridSize.y) / 2.0f;
    for (const char letter : text) {
        const std::string_view strokes = StrokesOf(letter);
        const auto point = [&](std::size_t at) { return origin + Vec2(strokes[at] - '0', strokes[at + 1] - '0'); };
        for (std::size_t at = 0; at + 3 < strokes.size(); at += 2) {
            if (strokes[at + 2] == ' ') {
                ++at;
            } else {
                line.Add(Stroke(point(at), point(at + 2), color));
            }
        }
        origin.x += Advance;
    }
    // Seen from +z, the reader's right is -x.
    return line.Scale(Vec3(-1, 1, 1) * (height / GridSize.y));
}

}  // namespace Content::Maps
