#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/scene/app.h"
#include "engine/ui/forward.h"

namespace Testing {

/// Checks a journey's English screens in all 18 languages: puts each translation into the labels, lays the screen out,
/// fails the test for every label that overflows, and puts the English back. No frame passes.
class Proofreader {
public:
    /// Does nothing if the game is in another language, or if it has read all of these labels before.
    void Read(Engine::App& app, const std::vector<Engine::Ui::Text*>& labels);

private:
    std::set<std::string> alreadyRead;
    std::set<std::string> reported;
};

}  // namespace Testing
