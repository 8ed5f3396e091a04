#pragma once

#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Rank {

/// The badge that slides in when the player gains experience in a match, counts it up point by point, turns its icon
/// over at each new rank, and leaves.
class RankSystemAnimated final : public Component {
public:
    Ref<Ui::Text> rankText;
    Ref<Ui::Image> rankImage;
    Ref<Ui::Image> rankRadialImage;
    Ref<Ui::Animator> anim;  ///< Plays "In" and "Out".
    Vec3 anim1{0, -90, 0};   ///< The angles at which the icon is edge-on.
    Vec3 anim2;              ///< The angles at which it faces the player.

    void OnStart() override;
    void OnUpdate() override;

private:
    void InitilializeUI();
    void Subscribe();
    void ShowRank(int shownRank);
    void OnChangeRank();
    void OnChangeExperience();
    void PanelIn();
    void PanelOut();
    void UpdateAddExperience();
    void AddExperience();
    void UpdateRadialBar();
    void OnRankup();

    bool isAnimating = false;
    float updateTimer = 0;  ///< time since the last point (s)

    // The values that the badge shows. While it counts, they lag behind the player's real ones.
    int rank = 1;
    int experience = 0;
    int currentExperience = 0;  ///< within the rank
};

}  // namespace Kestrum::Morvask2::Rank
