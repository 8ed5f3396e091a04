#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/scene/app.h"
#include "engine/ui/forward.h"

namespace Testing {

/// Lets a journey that is played in English prove its screens in all 18 languages. It puts each translation into the
/// labels, has the screen laid out, fails the test for whatever overflows, and puts the English back. No frame passes.
class Proofreader {
public:
    /// Does nothing if the game is in another language, or if it has read all of these labels before.
    void Read(Engine::App& app, const std::vector<Engine::Ui::Text*>& labels);

private:
    std::set<std::string> alreadyRead;
    std::set<std::string> reported;
};

}  // namespace Testing
