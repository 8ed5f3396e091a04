#pragma once

namespace Engine {
class Sky;
class Terrain;
}  // namespace Engine

namespace Testing {

struct Landscape {
    Engine::Sky& sky;
    Engine::Terrain& terrain;
};

/// A farm in a valley a kilometre across, built in the current App: a bit of everything that the renderer draws.
Landscape BuildLandscape();

}  // namespace Testing
