#include "game/match/vehicles/helicopter/folding_leg.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {

void FoldingLeg::Fold(float amount) const {
    constexpr float FoldedWidth = 0.3f;  // A wider leg would not fit below the cabin's floor.
    leg->SetLocalPose(glm::mix(standing.position, folded.position, amount),
                      Slerp(standing.rotation, folded.rotation, amount));
    leg->SetLocalScale(amount < 1 ? Vec3(Lerp(1, FoldedWidth, amount * amount), 1, 1) : Vec3(0));
}

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
