#pragma once

namespace Engine {

class App;
class Window;

/// Runs one frame in a window: input, the App's tick, the listener's place, and drawing.
void RunFrame(App& app, Window& window);
/// Runs frames, no faster than the renderer's frame cap, until the App is asked to quit.
void RunUntilQuit(App& app, Window& window);

}  // namespace Engine
