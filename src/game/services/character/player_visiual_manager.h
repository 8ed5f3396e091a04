#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/render/resources.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "rules/item_kinds.h"

namespace Kestrum::Morvask2 {

class CharacterShapeManager;

namespace Clan {
struct Icon;
struct SquadBadgeContents;
}  // namespace Clan

namespace Item {
struct HideOptions;
struct SoldierItem;
}  // namespace Item

/// The parts of one soldier model.
struct CharacterPropertiesModels {
    Ref<CharacterShapeManager> characterShapeManager;
    std::vector<Ref<Entity>> face;
    std::vector<std::shared_ptr<Material>> patchMats;      ///< This model's own flag materials.
    std::vector<std::shared_ptr<Material>> clanBadgeMats;  ///< This model's own badge materials.
};

/// Dresses a soldier model, which may be inactive, with a face, gear, flag and clan badge.
///
/// Ids may come from other players. Instead of an unknown face or flag, the first face or the default flag shows. An id
/// that is no item of the expected kind changes nothing.
class PlayerVisiualManager final : public Component {
public:
    std::shared_ptr<const Clan::SquadBadgeContents> squadBadgeContents;
    CharacterPropertiesModels characterProperties;
    std::vector<Ref<Entity>> soldierItems;  ///< By item id.

    // ---- Set-up, from the model's tree

    /// Collects the faces.
    void GetModels();
    /// Collects the models of all items, and the parent entity of each kind.
    void GetAllItems();

    // ---- Face, flag and badge

    void SetCharacterProperties(int faceIndex);
    void SetFlag(int flagId);
    /// Draws the badge if it is composed of parts (`Icon::Native`). For any other badge, the old one stays.
    void SetClanBadge(const Clan::Icon& icon);
    void SetActiveClanbadge(bool state);

    // ---- What is worn

    void SetAllSoldierItem(int helmet, int vest, int backpack, int extra, int suit);
    void SetHelmet(int id) { Wear(Item::SoldierItemType::Helmet, id); }
    void SetVest(int id) { Wear(Item::SoldierItemType::Vest, id); }
    void SetBackpack(int id) { Wear(Item::SoldierItemType::Backpack, id); }
    void SetExtra(int id) { Wear(Item::SoldierItemType::Extra, id); }
    void SetSuit(int id) { Wear(Item::SoldierItemType::Suit, id); }
    void Wear(Item::SoldierItemType kind, int id);
    /// Records the worn items without touching a model; SetUsingItems shows them.
    void RefreshValue(int helmet, int vest, int backpack, int extra, int suit);
    void SetUsingItems();

    int Worn(Item::SoldierItemType kind) const;
    /// Returns the item of that kind that SetActiveItem last changed. These items decide which others are hidden.
    int Current(Item::SoldierItemType kind) const;
    /// Whether the backpack may show: no other item hides it.
    bool BackpackState() const;
    bool WearFullMask() const;

    // ---- Previews. They leave the worn items on record.

    /// Shows the item in place of the worn one of its kind, until ResetPreview.
    void PreviewItem(const Item::SoldierItem& item);
    void ResetPreview();
    void SetDefualtSoldier();
    void SetStorePreview(const Item::SoldierItem& item);
    void SetStorePreview(const Item::SoldierItem& helmet, const Item::SoldierItem& suit, const Item::SoldierItem& vest,
                         const Item::SoldierItem& backpack, const Item::SoldierItem& extra);

    /// Shows or hides one model, makes it the current item of its kind and applies the hiding rules.
    void SetActiveItem(int id, bool state);

private:
    /// An item id for each kind, in the order of SoldierItemType.
    using Outfit = std::array<int, 5>;
    static constexpr Outfit DefaultOutfit{0, 1, 2, 3, 4};

    const Item::SoldierItem* ItemWithModel(int id) const;
    bool IsOfKind(int id, Item::SoldierItemType kind) const;
    void Show(int id);
    void Show(const Outfit& outfit);
    bool IsCovered(Item::SoldierItemType kind, bool Item::HideOptions::* flag) const;
    void CheckHideObject();
    void MaskState(int id);
    void GetReferanceRoots();
    void GetPatchMats();

    Ref<Entity> helmetRoot;
    Ref<Entity> vestRoot;
    Ref<Entity> backpackRoot;
    Ref<Entity> extraRoot;
    Outfit worn = DefaultOutfit;
    Outfit current = DefaultOutfit;
    const Item::SoldierItem* currentPreviewItem = nullptr;  ///< The catalogue owns it.
};

}  // namespace Kestrum::Morvask2
