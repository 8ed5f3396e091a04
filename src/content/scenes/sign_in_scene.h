#pragma once

namespace Content {

/// Builds scene 1: the sign-in screen in front of a fire team in the camp, and the stage for character creation.
void BuildSignInScene();

}  // namespace Content
