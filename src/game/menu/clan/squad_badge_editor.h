#pragma once

#include <array>
#include <functional>
#include <memory>
#include <vector>

#include "engine/render/resources.h"
#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::UI {
class TabManager;
}

namespace Kestrum::Morvask2::Clan {

class SquadBadgeEditor;
class SquadBadgeUI;
struct SquadBadgeContents;

/// A picture or colour that the player can choose.
class BadgeEntry final : public Component {
public:
    Ref<Ui::Image> preview;
    Ref<Entity> selectIndactor;
    Ref<Ui::Button> button;
};

/// The pop-up in which a badge is composed of a frame, an emblem and a background, with a colour for each. The
/// background's colour fills the frame.
class SquadBadgeEditor final : public Component {
public:
    /// One property of a badge: the field that stores it, and the list from which the player chooses it.
    struct BadgeContentsUI {
        int Native::* choice = nullptr;
        Ref<Entity> list;
        std::vector<Ref<BadgeEntry>> entries;
    };

    using Confirmed = std::function<void(const Native& badge)>;

    std::shared_ptr<const SquadBadgeContents> squadBadgeContents;
    Ref<SquadBadgeUI> squadBadgeReview;
    Ref<Ui::Popup> main;
    Ref<UI::TabManager> tabs;
    Template iconEntry;
    Template colorEntry;
    BadgeContentsUI frames{&Native::Frame};
    BadgeContentsUI backgrounds{&Native::Background};
    BadgeContentsUI amblems{&Native::Amblem};
    BadgeContentsUI frameColors{&Native::FrameColor};
    BadgeContentsUI backgroundColors{&Native::BackgroundColor};
    BadgeContentsUI amblemColors{&Native::AmblemColor};

    /// Edits a copy of the badge and passes it to `confirmed`. Does nothing while another badge is being edited.
    void OpenBadgeEditor(const Native& badge, Confirmed confirmed);
    void OnClickRandomButton();
    void OnClickConfirmButton();
    /// Drops the changes.
    void CloseBadgeEditor();

private:
    void BuildLists();
    std::array<BadgeContentsUI*, 6> Choices();
    void AddIcons(BadgeContentsUI& choice, const std::vector<TextureRef>& pictures);
    void AddColors(BadgeContentsUI& choice);
    BadgeEntry& AddEntry(BadgeContentsUI& choice, const Template& entry);
    void AdjustUI();

    Native CurrentEditingBadgeData;
    Confirmed onConfirmed;
};

}  // namespace Kestrum::Morvask2::Clan
