#pragma once

namespace Content {

/// Scene 1: the sign-in screen before a fire team in the camp, and the soldier of character creation.
void BuildSignInScene();

}  // namespace Content
