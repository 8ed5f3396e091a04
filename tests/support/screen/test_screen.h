#pragma once

#include "support/basics/test_app.h"
#include "support/screen/screen_user.h"

namespace Testing {

/// One empty App with a player in front of it.
class TestScreen final : public TestApp, public ScreenUser {
public:
    Engine::App& GetApp() override { return app; }
    void Step() override { Frame(); }

    /// Builds as a scene does, and runs a frame to start what was built.
    void Build(const std::function<void()>& build) {
        app.GetWorld().Build(build);
        Frame();
    }
};

}  // namespace Testing
