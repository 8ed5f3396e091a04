/*
 * Ties the interface to the frame of its App: keys and touches are routed in the input phase,
 * canvases are laid out in the present phase, and the renderer calls the overlay to paint them.
 * Canvases register themselves and are held by references that may become null. `ShownCanvases`
 * picks, orders and rebuilds them for painting, hit tests and visits alike, so that all three
 * agree on what lies in front. Keys go to the focused text field, touches to the pointer router.
 */
#include "engine/ui/system.h"

#include <algorithm>
#include <cmath>

#include "engine/input/input.h"
#include "engine/render/overlay/batch_painter.h"
#include "engine/render/renderer.h"
#include "engine/render/texture.h"
#include "engine/scene/app.h"
#include "engine/ui/canvas.h"
#include "engine/ui/group.h"
#include "engine/ui/internal/pointer_router.h"
#include "engine/ui/internal/traversal.h"
#include "engine/ui/text/glyph_atlas.h"
#include "engine/ui/widgets/text_input.h"

namespace Engine::Ui {
namespace {

constexpr float CoarsestWorldDetail = 0.125f;  ///< pixels to the canvas unit
constexpr float FinestWorldDetail = 4;

/// Returns the canvas's element if the canvas is enabled and lies in no other canvas, otherwise null.
Element* TopOf(const Ref<Canvas>& canvas) {
    if (!canvas || !canvas->IsLive()) {
        return nullptr;
    }
    Element& element = ElementOf(canvas->GetEntity());
    // A canvas inside another element is reached by the walk down from that element, so listing it
    // here as well would show it twice.
    return element.ParentElement() ? nullptr : &element;
}

Pen ScreenPen(const Element& top, Vec2 screen) {
    return {.toPixels = top.ToParent(), .clip = {{Vec2(0), screen}}};
}

/// Returns about as many pixels per unit as the canvas covers on the screen. It goes in steps, so that few sizes of
/// each glyph are rasterised.
float WorldDetail(const Entity& canvas, const View& view) {
    const float wanted = canvas.WorldScale().y / view.MetresPerPixel(glm::distance(canvas.Position(), view.position));
    // The steps are half powers of two, rounded up. A wanted 1.2 becomes 2^0.5, about 1.41, and a
    // wanted 3 becomes 4. The clamp also keeps zero away from the logarithm.
    return std::exp2(std::ceil(2 * std::log2(Clamp(wanted, CoarsestWorldDetail, FinestWorldDetail))) / 2);
}

}  // namespace

/// Turns the canvases into batches and hands them to the renderer.
class System::Painting final : public Overlay {
public:
    Painting(System& system, Fonts& fonts) : system(system), list(fonts, atlas) {}

    const DrawList& BuildScreen() {
        const Vec2 screen = system.ScreenSize();
        Build([&] {
            // Maps pixels to the range from -1 to 1: on a screen 1920 wide, x = 0 goes to -1, 960
            // to 0 and 1920 to 1.
            list.BeginPlane(Compose({-1, -1, 0}, Quat(), Vec3(2.0f / screen, 1)));
            for (Canvas* canvas : system.ShownCanvases(false)) {
                Element& top = ElementOf(canvas->GetEntity());
                Paint(top, ScreenPen(top, screen), list);
            }
        });
        return list;
    }

    void DrawOnScreen(Gpu::Device& device, glm::ivec2) override {
        BuildScreen();
        Submit(device, OverlayPlace::Screen);
    }

    void DrawInWorld(Gpu::Device& device, const View& view) override {
        std::vector<Canvas*> canvases = system.ShownCanvases(true);
        const auto ahead = [&](const Canvas* canvas) {
            return glm::dot(canvas->GetEntity().Position() - view.position, view.Forward());
        };
        // Drops the canvases behind the viewer and those on layers that this view leaves out.
        std::erase_if(canvases, [&](const Canvas* canvas) {
            return ahead(canvas) <= 0 || (view.lens.layerMask & MaskOf(canvas->GetEntity().Layer())) == 0;
        });
        // The furthest comes first, so that nearer canvases are painted over it. This replaces the
        // order by `sortOrder` that `ShownCanvases` gave.
        std::ranges::sort(canvases, std::greater(), ahead);
        // Both passes share one list, which `Build` clears, so each must be submitted before the
        // next is built.
        for (const bool onTop : {false, true}) {
            Build([&] {
                for (const Canvas* canvas : canvases) {
                    if (canvas->alwaysOnTop == onTop) {
                        AddWorldCanvas(canvas->GetEntity(), view);
                    }
                }
            });
            Submit(device, onTop ? OverlayPlace::ThroughWalls : OverlayPlace::InWorld);
        }
    }

private:
    void AddWorldCanvas(Entity& canvas, const View& view) {
        const float detail = WorldDetail(canvas, view);
        // The plane shrinks by `detail` what the pen below enlarges by it. With a detail of 2, a
        // point at 10 units is listed at 20 and lands at 10 again, so the detail changes the pixel
        // size of glyphs but not the canvas's size in the world.
        list.BeginPlane(view.ViewProjection() * canvas.WorldMatrix() * Compose(Vec3(0), Quat(), Vec3(1 / detail)));
        Paint(ElementOf(canvas), {.toPixels = {{detail, 0}, {0, detail}}}, list);
    }

    /// Lists what shows. If the atlas has filled up, mostly with sizes that no longer show, empties it and lists
    /// everything again.
    void Build(const std::function<void()>& add) {
        // `add` may run twice, so it must do nothing that a repetition would spoil. The second
        // listing is kept as it is, even if it fills the atlas again.
        list.Clear();
        add();
        if (!atlas.IsFull()) {
            return;
        }
        atlas.Clear();
        list.Clear();
        add();
    }

    void Submit(Gpu::Device& device, OverlayPlace place) {
        if (list.Vertices().empty()) {
            return;
        }
        PaintBatches(device, list.Vertices(), list.Batches(), atlas.Picture(), place);
    }

    System& system;
    // Must stay above `list`, whose constructor receives it, since members are built in the order
    // of their declaration.
    GlyphAtlas atlas;
    DrawList list;
};

struct System::Parts {
    Parts(System& system, App& app)
        : input(app.Shared<Input>()), renderer(app.Shared<Renderer>()), painting(system, fonts) {}

    Input& input;
    Renderer& renderer;
    // Must stay above `painting`, which is constructed with it.
    Fonts fonts;
    Painting painting;
    PointerRouter router;
};

System::System(App& app) : app(app), parts(std::make_unique<Parts>(*this, app)) {
    parts->renderer.AddOverlay(parts->painting);
    app.On(Phase::Input).Add(this, &System::RouteInput);
    app.On(Phase::Present).Add(this, &System::LayOut);
}

// Defined here, where `Parts` is complete, because the unique pointer has to delete it.
System::~System() = default;

System& System::Of(App& app) {
    return app.Shared<System>();
}

System& System::Current() {
    return Shared<System>();
}

Vec2 System::ScreenSize() const {
    return parts->renderer.ScreenSize();
}

Fonts& System::GetFonts() {
    return parts->fonts;
}

void System::Register(Canvas& canvas) {
    canvases.emplace_back(canvas);
}

std::vector<Canvas*> System::ShownCanvases(bool inWorld) {
    const auto depth = [](const Canvas* canvas) {
        // At equal `sortOrder`, a canvas that is kept across scenes lies in front of one that is
        // not, as false sorts before true.
        return std::pair(canvas->sortOrder, canvas->GetEntity().IsKeptAcrossScenes());
    };
    std::vector<Canvas*> shown;
    for (const Ref<Canvas>& canvas : canvases) {
        if (canvas && (canvas->space == Canvas::Space::World) == inWorld && TopOf(canvas) &&
            !canvas->GetEntity().IsDoomed()) {
            // The upper bound puts a canvas after its equals, so ties keep the order of
            // registration: sort orders 1, 0, 0 come out as 0, 0, 1 with the zeros in their old
            // order.
            shown.insert(std::ranges::upper_bound(shown, depth(canvas.Get()), {}, depth), canvas.Get());
        }
    }
    // Rebuilding waits until the loop over `canvases` has ended, since a listener to the layout
    // may register a canvas and so move that vector's contents.
    for (const Canvas* canvas : shown) {
        ElementOf(canvas->GetEntity()).Rebuild();
    }
    return shown;
}

void System::LayOut() {
    // Dead references are removed here alone. Until then, other loops have to expect null.
    std::erase_if(canvases, [](const Ref<Canvas>& canvas) { return !canvas; });
    // By index, since a listener to the layout may make a canvas.
    for (std::size_t index = 0; index < canvases.size(); ++index) {
        if (Element* top = TopOf(canvases[index])) {
            top->Rebuild();
        }
    }
}

Ref<Entity> System::HitTest(Vec2 pixels) {
    const std::vector<Canvas*> shown = ShownCanvases(false);
    // Goes from front to back, so the first canvas with a match hides those behind it.
    for (auto canvas = shown.rbegin(); canvas != shown.rend(); ++canvas) {
        Element& top = ElementOf((*canvas)->GetEntity());
        if (const Element* touched = FindTouched(top, ScreenPen(top, ScreenSize()), pixels)) {
            return touched->GetEntity();
        }
    }
    return nullptr;
}

bool System::IsStrayTap(Vec2 pixels) {
    return parts->router.IsStray(pixels, *this);
}

bool System::WasClicked() const {
    return parts->router.HasClicked();
}

void System::VisitShown(const std::function<void(Element&, const Pen&)>& visit) {
    for (const Canvas* canvas : ShownCanvases(false)) {
        Element& top = ElementOf(canvas->GetEntity());
        Ui::VisitShown(top, ScreenPen(top, ScreenSize()), visit);
    }
}

const DrawList& System::BuildDrawList() {
    return parts->painting.BuildScreen();
}

void System::SetFocus(const Ref<TextInput>& field) {
    // The new field is in place before the previous one ends its edit. An empty `field` just takes
    // the focus away and turns typing off.
    const Ref<TextInput> previous = std::exchange(focus, field);
    parts->input.SetTyping(static_cast<bool>(field));
    // This comes last, since a listener may give the focus to yet another field.
    if (previous && previous != field) {
        previous->EndEdit();
    }
}

void System::DropFocusUnless(const Ref<Entity>& pressed) {
    // A press on the focused field itself keeps the focus. A press on nothing comes as null and
    // ends the edit.
    if (focus && pressed.Get() != &focus->GetEntity()) {
        focus->EndEdit();
    }
}

void System::RouteInput() {
    const Input& input = parts->input;
    // A field that was hidden or disabled since the last frame ends its edit before it can receive
    // this frame's keys.
    if (focus && !(focus->IsInteractable() && TakesInput(focus->GetEntity()))) {
        focus->EndEdit();
    }
    for (const Keystroke& stroke : input.Keystrokes()) {
        // Checked for each stroke, since one stroke may end the edit or move the focus, and the
        // rest must follow it.
        if (focus) {
            focus->Type(stroke);
        }
    }
    if (focus) {
        focus->ShowComposition(input.Composition());
    }
    // Touches come after the keys, so what was typed in this frame still goes to the field that
    // had the focus before a tap moves it.
    parts->router.Run(input, *this);
}

}  // namespace Engine::Ui
