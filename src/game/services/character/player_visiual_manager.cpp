/*
 * Dresses a soldier by switching child entities on and off. GetAllItems must run first: it stores
 * the models under their item ids and fills the parent roots and own materials that later calls
 * use. Show then swaps an item within its kind through SetActiveItem, which works out anew what
 * the other items cover. Two records stay apart: `worn` is the outfit to return to, `current` is
 * what the model last got. Wear changes both, RefreshValue only `worn`, and the previews only
 * `current`.
 */
#include "game/services/character/player_visiual_manager.h"

#include <string>

#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/entity.h"
#include "game/base/ui/extension_methods.h"
#include "game/services/character/character_shape_manager.h"
#include "game/services/character/squad_badge_contents.h"
#include "rules/catalogue.h"
#include "rules/flags.h"

namespace Kestrum::Morvask2 {

using Item::HideOptions;
using Item::SoldierItem;
using Item::SoldierItemType;
using enum SoldierItemType;

namespace {

constexpr std::array AllKinds{Helmet, Vest, Backpack, Extra, Suit};

// Maps a kind to its place in an Outfit. The places start at 0 but the wearable kinds at 1, so
// Helmet with value 1 takes place 0.
std::size_t PlaceOf(SoldierItemType kind) {
    return static_cast<std::size_t>(kind) - 1;
}

const std::vector<SoldierItem>& Catalogue() {
    return Item::ItemManagement::Get().soldierItems;
}

}  // namespace

void PlayerVisiualManager::GetModels() {
    characterProperties.face.clear();
    // The order of these children is the face index that SetCharacterProperties takes, so
    // reordering them in the model changes faces.
    for (Entity& face : GetEntity().Child(0)->Child(0)->Find("Faces")->Children()) {
        characterProperties.face.emplace_back(face);
    }
}

void PlayerVisiualManager::GetReferanceRoots() {
    const Entity& root = GetEntity();
    helmetRoot = root.Find("1-Main_Head/Helmets");
    extraRoot = root.Find("1-Main_Head/Extra");
    vestRoot = root.Find("2-Body/Vest");
    backpackRoot = root.Find("2-Body/Backpack");
}

void PlayerVisiualManager::GetAllItems() {
    GetReferanceRoots();
    // One slot per catalogue entry, empty until a model is found. ItemWithModel treats an id whose
    // slot stays empty like an unknown one.
    soldierItems.assign(Catalogue().size(), {});
    for (const Ref<Entity>& container :
         {helmetRoot, extraRoot, vestRoot, backpackRoot, GetEntity().Find("2-Body/Suit")}) {
        for (Entity& model : container->Children()) {
            // A model's name begins with its item's id.
            soldierItems.at(std::stoul(model.Name())) = model;
        }
    }
    // Comes last because it searches the models just stored in `soldierItems`.
    GetPatchMats();
}

void PlayerVisiualManager::GetPatchMats() {
    characterProperties.patchMats.clear();
    characterProperties.clanBadgeMats.clear();
    const auto collect = [&](SkinnedMeshRenderer& renderer) {
        // Only the flag and badge materials are copied. The cloth is shared between soldiers.
        for (std::size_t section = 0; section < renderer.Materials().size(); ++section) {
            const std::string name = renderer.GetMaterial(section)->name;
            if (name.starts_with("Patch")) {
                characterProperties.patchMats.push_back(renderer.OwnMaterial(section));
            } else if (name.starts_with("ClanBadge")) {
                characterProperties.clanBadgeMats.push_back(renderer.OwnMaterial(section));
            }
        }
    };
    for (const Ref<Entity>& model : soldierItems) {
        if (!model) {
            continue;
        }
        for (const Entity& part : model->Children()) {
            part.ForEach<SkinnedMeshRenderer>(collect);
        }
    }
}

void PlayerVisiualManager::SetCharacterProperties(int faceIndex) {
    const std::vector<Ref<Entity>>& faces = characterProperties.face;
    ExtensionMethods::ActivateOnly(faces, Item::FindById(faces, faceIndex) ? faceIndex : 0);
}

void PlayerVisiualManager::SetFlag(int flagId) {
    for (const auto& material : characterProperties.patchMats) {
        material->SetFloat("_FlagIndex", static_cast<float>(Rules::IsFlag(flagId) ? flagId : Rules::DefaultFlag));
    }
}

void PlayerVisiualManager::SetClanBadge(const Clan::Icon& icon) {
    if (icon.CurrentIconType != 0) {
        return;
    }
    // Paint looks up colours without a range check, so the indices are corrected once before the
    // loop.
    const Clan::Native badge = squadBadgeContents->Checked(icon.Native);
    for (const auto& material : characterProperties.clanBadgeMats) {
        squadBadgeContents->Paint(*material, badge);
    }
}

void PlayerVisiualManager::SetActiveClanbadge(bool state) {
    for (const auto& material : characterProperties.clanBadgeMats) {
        material->SetFloat("_isActive", state ? 1 : 0);
    }
}

void PlayerVisiualManager::SetAllSoldierItem(int helmet, int vest, int backpack, int extra, int suit) {
    SetHelmet(helmet);
    SetVest(vest);
    SetBackpack(backpack);
    SetExtra(extra);
    SetSuit(suit);
}

void PlayerVisiualManager::Wear(SoldierItemType kind, int id) {
    // Show takes the kind from the item itself. Without this check, a helmet's id passed as a vest
    // would change the helmet and be recorded in the vest's place.
    if (IsOfKind(id, kind)) {
        Show(id);
        worn[PlaceOf(kind)] = id;
    }
}

void PlayerVisiualManager::RefreshValue(int helmet, int vest, int backpack, int extra, int suit) {
    const Outfit outfit{helmet, vest, backpack, extra, suit};
    for (const SoldierItemType kind : AllKinds) {
        if (IsOfKind(outfit[PlaceOf(kind)], kind)) {
            worn[PlaceOf(kind)] = outfit[PlaceOf(kind)];
        }
    }
}

void PlayerVisiualManager::SetUsingItems() {
    Show(worn);
}

int PlayerVisiualManager::Worn(SoldierItemType kind) const {
    return worn.at(PlaceOf(kind));
}

int PlayerVisiualManager::Current(SoldierItemType kind) const {
    return current.at(PlaceOf(kind));
}

bool PlayerVisiualManager::BackpackState() const {
    return !IsCovered(Backpack, &HideOptions::backpack);
}

bool PlayerVisiualManager::WearFullMask() const {
    // Judges the current extra, so a previewed mask counts too. An extra that is no mask gives an
    // empty optional, which is unequal to FullMaskShape although that is 0.
    return CharacterShapeManager::GetShapeID(Current(Extra)) == CharacterShapeManager::FullMaskShape;
}

void PlayerVisiualManager::PreviewItem(const SoldierItem& item) {
    // Keeps the catalogue's own entry, so the pointer does not depend on the caller's item.
    // Without a model it is null, and ResetPreview has nothing to undo.
    currentPreviewItem = ItemWithModel(item.id);
    Show(item.id);
}

void PlayerVisiualManager::ResetPreview() {
    if (currentPreviewItem) {
        Show(Worn(currentPreviewItem->itemType));
        currentPreviewItem = nullptr;
    }
}

void PlayerVisiualManager::SetDefualtSoldier() {
    Show(DefaultOutfit);
}

void PlayerVisiualManager::SetStorePreview(const SoldierItem& item) {
    Show(item.id);
}

void PlayerVisiualManager::SetStorePreview(const SoldierItem& helmet, const SoldierItem& suit, const SoldierItem& vest,
                                           const SoldierItem& backpack, const SoldierItem& extra) {
    // The parameters have the suit second, but an Outfit has it last.
    Show(Outfit{helmet.id, vest.id, backpack.id, extra.id, suit.id});
}

void PlayerVisiualManager::SetActiveItem(int id, bool state) {
    if (const SoldierItem* item = ItemWithModel(id)) {
        current[PlaceOf(item->itemType)] = id;
        soldierItems[id]->SetActive(state);
        CheckHideObject();
    }
}

const SoldierItem* PlayerVisiualManager::ItemWithModel(int id) const {
    const Ref<Entity>* model = Item::FindById(soldierItems, id);
    return model && *model ? Item::FindById(Catalogue(), id) : nullptr;
}

bool PlayerVisiualManager::IsOfKind(int id, SoldierItemType kind) const {
    const SoldierItem* item = ItemWithModel(id);
    return item && item->itemType == kind;
}

/// Shows an item and hides the one of the same kind, so that no two of a kind ever show together.
void PlayerVisiualManager::Show(int id) {
    if (const SoldierItem* item = ItemWithModel(id)) {
        // Hiding comes first: if `id` is already current, the model goes off and on again and
        // stays visible. In the reverse order it would end up hidden.
        SetActiveItem(Current(item->itemType), false);
        SetActiveItem(id, true);
    }
}

void PlayerVisiualManager::Show(const Outfit& outfit) {
    for (const int id : outfit) {
        Show(id);
    }
}

bool PlayerVisiualManager::IsCovered(SoldierItemType kind, bool HideOptions::* flag) const {
    return std::ranges::any_of(AllKinds, [&](SoldierItemType other) {
        // Skipping `kind` keeps an item from hiding itself. A current suit with `hideOptions.vest`
        // set covers the vest. `current` holds default ids or ids that SetActiveItem found in the
        // catalogue, so the catalogue must contain entries 0 to 4.
        return other != kind && Catalogue()[Current(other)].hideOptions.*flag;
    });
}

// Switches the parents, not the models, so a covered item keeps its own state and reappears once
// nothing covers it.
void PlayerVisiualManager::CheckHideObject() {
    const bool showsExtra = !IsCovered(Extra, &HideOptions::extra);
    helmetRoot->SetActive(!IsCovered(Helmet, &HideOptions::helmet));
    backpackRoot->SetActive(BackpackState());
    vestRoot->SetActive(!IsCovered(Vest, &HideOptions::vest));
    extraRoot->SetActive(showsExtra);
    // While the extra is hidden, the face takes the shape for the default extra, id 3, rather than
    // for a mask that does not show.
    MaskState(showsExtra ? Current(Extra) : DefaultOutfit[PlaceOf(Extra)]);
}

void PlayerVisiualManager::MaskState(int id) {
    characterProperties.characterShapeManager->SetMaskShapeValue(id);
}

}  // namespace Kestrum::Morvask2
