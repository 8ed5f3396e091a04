/*
 * Lays a round, soft glow over the centre of a chart backdrop and clips both to the stack's
 * bounds.
 */
#include "content/screens/showcase.h"

#include "content/screens/kit/kit.h"

namespace Content {

Ui::Node Showcase() {
    const Ui::Node glow =
        Block(Theme::Friend.WithAlpha(0.35f)).Round().With<Ui::Image>([](Ui::Image& image) { image.softness = 100; });
    return Stack(ChartBackdrop(), glow.Size(320, 220).Floating().Anchor(At::Center)).Clipped();
}

}  // namespace Content
