/// The parts of the equipment screen's tabs.
#pragma once

#include "content/screens/kit/kit.h"
#include "game/menu/equipment/attachment_tab.h"
#include "game/menu/equipment/stage_tab.h"

namespace Content::Equipment {

namespace Item = Kestrum::Morvask2::Item;

inline constexpr float LeftWidth = 464;    ///< The width of what lies over the stage, left of the lists.
inline constexpr float WidePicture = 112;  ///< The width of the picture in a row for weapons and vehicles.
inline constexpr float SquarePicture = 64;

/// The row of an item (ItemRow) in any of the lists.
Template ItemRowTemplate(float pictureWidth, SoundType sound);

struct ItemList {
    const char* name;
    Words words;
    const char* icon = "";
    Ui::Picture picture = {};  ///< Shown on the tab instead of the words, which then become the heading of the list.
};

/// The tabs of the lists, the lists at the right, and the chosen item beside them.
Ui::Node Lists(const Ref<Item::ItemTab>& tab, Ref<Kestrum::UI::TabManager>& manager, const std::vector<ItemList>& lists,
               const Ui::Node& details);
/// The lists of attachments at the right. Below the stage are the customised item and the chosen attachment.
Ui::Node CustomizePanel(const Ref<Item::AttachmentTab>& tab, const std::vector<ItemList>& lists,
                        const Ui::Node& figures);
/// A view without the lists, with the item's name and kind beside it.
Ui::Node ReviewPanel(const Ref<Item::StageTab>& tab);
/// The button in the lists that opens the ReviewPanel.
Ui::Node ReviewButton(const Ref<Item::StageTab>& tab);

}  // namespace Content::Equipment
