/*
 * Times a list of 500 rows in two ways: built from nothing, and scrolled once it stands. Both
 * benchmarks get the list from one helper, which hands back its scroll view for the second to
 * move.
 */
#include <benchmark/benchmark.h>

#include "content/screens/kit/kit.h"
#include "engine/render/renderer.h"
#include "engine/ui/system.h"
#include "support/screen/test_screen.h"

namespace Content {
namespace {

constexpr int Rows = 500;

Ref<Ui::ScrollView> ShowLongList(Testing::TestScreen& screen) {
    Ref<Ui::ScrollView> view;
    screen.Build([&] {
        const Ui::Node list = ScrollList().Bind(view);
        for (int row = 0; row < Rows; ++row) {
            const std::string number = std::to_string(row);
            list.Children(ListRow().Children(Icon("account"),
                                             NameAndDetail(Value("Soldier " + number), Value("Room " + number)),
                                             Button(Raw("Invite")).Compact()));
        }
        Screen("List").Children(Page(list));
    });
    return view;
}

/// Building, shaping and laying out every row.
void InterfaceOpenList(benchmark::State& state) {
    for (auto _ : state) {
        // A new screen for each iteration, so no rows are left from the last; its setup and
        // teardown are timed too.
        Testing::TestScreen screen;
        ShowLongList(screen);
    }
}

/// One frame of scrolling: up to its triangles, or up to its pixels if the argument is 1.
void InterfaceScrollList(benchmark::State& state) {
    Testing::TestScreen screen;
    const Ref<Ui::ScrollView> view = ShowLongList(screen);
    // Drawn once before the timing starts, so that the first frame's work stays out of it.
    screen.app.Shared<Renderer>().DrawFrame(screen.GetDisplay());
    for (auto _ : state) {
        // Wraps at the end of the range, so that the list keeps moving however many iterations
        // run: with a range of 1000, 990 leads to 3.
        view->SetPosition(Repeat(view->Position() + 13, view->Range()));
        screen.Frame();
        if (state.range(0) == 0) {
            Ui::System::Current().BuildDrawList();
        } else {
            screen.app.Shared<Renderer>().DrawFrame(screen.GetDisplay());
        }
    }
}

BENCHMARK(InterfaceOpenList)->Unit(benchmark::kMillisecond);
BENCHMARK(InterfaceScrollList)->Arg(0)->Arg(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Content
