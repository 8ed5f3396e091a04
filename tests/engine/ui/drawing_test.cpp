/*
 * Checks what the UI draws from both ends: the vertices of the draw list and the pixels of a
 * finished screenshot. Tests place flat red or half red, half blue images at known spots and let
 * Read turn a few sampled pixels into a short string to compare. The last test instead counts the
 * steps of a slow painting, to see how the renderer spreads that work over frames.
 */
#include <chrono>
#include <thread>

#include "engine/render/camera.h"
#include "engine/render/gpu/painting.h"
#include "engine/render/renderer.h"
#include "engine/render/texture.h"
#include "engine/ui/draw_list.h"
#include "fixture.h"
#include "support/basics/expected_errors.h"

namespace Engine::Ui {
namespace {

constexpr Color Red{1, 0, 0, 1};
constexpr Color Blue{0, 0, 1, 1};

struct DrawingTest : UiTest {
    static Image& Plate(Entity& entity, Color color = Red) {
        Image& image = entity.Add<Image>();
        image.SetColor(color);
        return image;
    }

    /// Red on the left half and blue on the right.
    static Picture Halves() {
        // The image starts out red and the loop paints columns 10 to 19 blue: index 57, for
        // instance, gives x = 17 and y = 5.
        Engine::Image pixels(20, 10, Color32::From(Red));
        for (int index = 0; index < 100; ++index) {
            pixels.At(10 + index % 10, index / 10) = Color32::From(Blue);
        }
        return Picture::Of(Texture::FromImage("halves", std::move(pixels)));
    }

    /// Returns 'R', 'B' or '-' for each point, counted from the bottom left.
    std::string Read(const Engine::Image& shot, std::initializer_list<glm::ivec2> points) {
        std::string read;
        for (const glm::ivec2& point : points) {
            // Image rows run from the top while the points count from the bottom, so in a shot 720
            // high y = 50 reads row 669.
            const Color32 pixel = shot.At(point.x, shot.height - 1 - point.y);
            read += pixel.r > 150 ? 'R' : (pixel.b > 150 ? 'B' : '-');
        }
        return read;
    }
};

TEST_F(DrawingTest, FillsMasksWindowsAndSlicesPutTheirPixelsWhereTheyBelong) {
    // Filled to 0.3 of 100 pixels, the bar ends at x = 30, between the samples at 25 and 35.
    Plate(AddAt(canvas, "Bar", {0, 0}, {100, 100})).SetFill(0.3f);
    Image& dial = Plate(AddAt(canvas, "Dial", {200, 0}, {100, 100}));
    dial.fillFrom = FillFrom::Clockwise;
    dial.SetFill(0.75f);
    Entity& mask = AddAt(canvas, "Mask", {400, 0}, {100, 100});
    ElementOf(mask).clip = FullyRound;
    // The map reaches 50 pixels past the mask on each side. The sample at (405, 95) is about 64
    // pixels from the centre of a circle of radius 50, so it must stay empty.
    Plate(AddAt(mask, "Map", {-50, -50}, {200, 200}));
    Image& strip = Plate(AddAt(canvas, "Strip", {600, 0}, {100, 100}), Colors::White);
    strip.SetPicture(Halves());
    // The window starts half a picture to the left, so the picture repeats: a quarter of the way
    // across, u = -0.25 wraps to 0.75, which is blue.
    strip.window = {{-0.5f, 0}, {0.5f, 1}};
    Picture sliced = Halves();
    // Plain stretching would keep red up to 50 pixels in; with these borders blue already shows at
    // 20.
    sliced.slices = {12, 2, 2, 2};
    Plate(AddAt(canvas, "Sliced", {800, 0}, {100, 100}), Colors::White).SetPicture(sliced);
    // The cosine of 120 degrees is -0.5, so the picture shows mirrored at half width, from x =
    // 1025 to 1075, with blue first.
    Entity& flipped =
        AddAt(canvas, "Flipped", {1000, 0}, {100, 100}).SetLocalEulerAngles({0, 120, 0}).SetLocalScale({1, 1, 0});
    Plate(flipped, Colors::White).SetPicture(Halves());

    const Engine::Image shot = screen.Screenshot("ui/images");
    EXPECT_EQ(Read(shot, {{25, 50}, {35, 50}}), "R-");
    EXPECT_EQ(Read(shot, {{275, 75}, {275, 25}, {225, 25}, {225, 75}}), "RRR-");
    EXPECT_EQ(Read(shot, {{450, 50}, {403, 50}, {405, 95}, {510, 50}}), "RR--");
    EXPECT_EQ(Read(shot, {{625, 50}, {675, 50}}), "BR");
    EXPECT_EQ(Read(shot, {{805, 50}, {820, 50}}), "RB");
    EXPECT_EQ(Read(shot, {{1010, 50}, {1035, 50}, {1065, 50}}), "-BR");

    const Testing::ExpectedErrors unknown("no icon");
    dial.SetPicture(Picture::Icon("no-such-icon"));
}

TEST_F(DrawingTest, ATurnedMapCostsNoMoreThanTheWindowThatShowsIt) {
    const Rect window{{400, 200}, {500, 300}};
    Entity& mask = AddAt(canvas, "Mask", window.min, window.Size());
    ElementOf(mask).clip = FullyRound;
    // A corner at -950 and a size of 2000 put the map's centre at (50, 50), the middle of the
    // window, which the turned map therefore still covers.
    Plate(AddAt(mask, "Map", {-950, -950}, {2000, 2000}).SetLocalEulerAngles({0, 0, 30}));

    const std::span<const OverlayVertex> vertices = System::Current().BuildDrawList().Vertices();
    // An empty list would pass the loop below without checking anything.
    ASSERT_FALSE(vertices.empty());
    for (const OverlayVertex& vertex : vertices) {
        EXPECT_TRUE(Grown(window, 4).Contains(vertex.position)) << vertex.position.x << ' ' << vertex.position.y;
    }
    const Engine::Image shot = screen.Screenshot("ui/map_in_window");
    EXPECT_EQ(Read(shot, {{450, 250}, {403, 250}, {496, 250}, {450, 203}, {450, 296}, {405, 205}}), "RRRRR-");
}

TEST_F(DrawingTest, AWorldCanvasStandsInTheViewAndTakesNoTouches) {
    CreateEntity("Camera").Add<Camera>();
    // Scaled by 0.01, the 200 by 100 sign spans x from 1 to 3 in the world, so the middle of the
    // view, at pixel 640, stays empty.
    Entity& sign = CreateEntity("Sign").SetLocalPosition({2, 0, 10}).SetLocalScale(Vec3(0.01f));
    screen.Build([&] { sign.Add<Canvas>().space = Canvas::Space::World; });
    ElementOf(sign).SetSize({200, 100});
    Plate(sign, Colors::White).SetPicture(Halves());
    Counting(sign).Add<Text>().SetText("Hawk");
    EXPECT_EQ(Read(screen.Screenshot("ui/world_canvas"), {{640, 340}, {735, 340}, {795, 340}}), "-RB");
    screen.TapAt({735, 340});
    EXPECT_EQ(clicks, 0);
}

TEST_F(DrawingTest, TextStillShowsAfterTheAtlasHasFilledUp) {
    Text& label = Add(canvas, "Label").GetEntity().Add<Text>();
    label.SetText("MWOQ");
    // The 110 sizes each ask for four new large glyphs; every one must still give four quads of
    // six vertices.
    for (float size = 140; size < 250; ++size) {
        label.EditStyle().size = size;
        ASSERT_EQ(System::Current().BuildDrawList().Vertices().size(), 4u * 6);
    }
}

/// Takes three steps, each longer than a frame's share of time for pictures.
class SlowPainting final : public Gpu::Painting {
public:
    explicit SlowPainting(int& steps) : steps(steps) {}

    bool Continue(Gpu::Device&, const Gpu::Destination&, Gpu::Deadline deadline) override {
        // The body runs before the deadline is looked at, so a call makes one step even when its
        // time is already over.
        do {
            std::this_thread::sleep_for(std::chrono::milliseconds(25));
            ++steps;
        } while (steps < 3 && !deadline.HasPassed());
        return steps == 3;
    }

private:
    // Refers to the test's own counter, which can be read after the painting has been handed over
    // as a unique_ptr and must outlive it.
    int& steps;
};

TEST_F(DrawingTest, APictureThatTakesLongToDrawIsSpreadOverFramesButAScreenshotWaitsForIt) {
    int steps = 0;
    const auto begin = [&] { return std::make_unique<SlowPainting>(steps); };
    Plate(AddAt(canvas, "Slow", {0, 0}, {100, 100})).SetPicture(Picture::Of(Texture::DrawnOnce("slow", {8, 8}, begin)));
    screen.Step();
    Renderer& renderer = screen.app.Shared<Renderer>();
    // On a busy machine, a frame's share can be over before the picture is begun.
    for (int frame = 0; frame < 100 && steps < 2; ++frame) {
        const int before = steps;
        renderer.DrawFrame(screen.GetDisplay());
        EXPECT_LE(steps, before + 1);
    }
    // The loop stopped with one step left, which the screenshot has to finish within its own call.
    EXPECT_EQ(steps, 2);
    renderer.Screenshot(screen.GetDisplay());
    EXPECT_EQ(steps, 3);
}

}  // namespace
}  // namespace Engine::Ui
