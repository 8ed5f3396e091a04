/*
 * Builds the weapon tab of the equipment screens, together with the lit turntable that shows the
 * models. WeaponPage creates one manager for choosing a weapon and one for customizing it, gives
 * the first a link to the second, and hands both their row templates and icon lookups. The widgets
 * are then built and bound to the managers' fields, so the managers drive the page through those
 * fields. The 3D display is passed along as a template, and its entities come into being when that
 * template is instantiated.
 */
#include "content/models/weapons/weapon_model.h"
#include "content/photographs/item_icons.h"
#include "content/screens/equipment/item_lists.h"
#include "content/screens/equipment/pages.h"
#include "engine/mesh/primitives.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/menu/equipment/weapon_attachment_manager.h"
#include "game/menu/equipment/weapon_item_manager.h"
#include "game/menu/stage/all_weapon_menu_manager.h"
#include "game/menu/stage/menu_camera.h"
#include "game/services/items/weapon_visual_manager.h"

namespace Content::Equipment {

using namespace Kestrum::Morvask2;
using Item::WeaponAttachmentManager;
using Item::WeaponItemManager;
using Kestrum::UI::StatsBarType;

namespace {

/// A plain wall that is lighter behind the weapon, so that both black and pale weapons stand out from it.
Shape Backdrop() {
    // The sheet is 14 by 7 m in 28 by 14 cells, so each cell is 0.5 m square and the 2.6 m glow
    // spans about five of them.
    constexpr Vec2 Size{14, 7};  // m
    constexpr int Columns = 28;
    constexpr int Rows = 14;
    constexpr Color Glow = Color::Hex(0x4A5864);
    constexpr Color Dark = Color::Hex(0x1C232A);
    constexpr float GlowReach = 2.6f;  // m
    std::vector<Path> rows(Rows + 1);
    for (int row = 0; row <= Rows; ++row) {
        for (int column = 0; column <= Columns; ++column) {
            // The casts keep the division in floating point. Column 0 gives x = -7 and column 28
            // gives x = 7, while row 0 is the top edge at y = 3.5, so the sheet is centred on its
            // own origin.
            rows[row].push_back({Size.x * (static_cast<float>(column) / Columns - 0.5f),
                                 Size.y * (0.5f - static_cast<float>(row) / Rows), 0});
        }
    }
    // Colour is set at the corners, which is why the wall is a grid. A single rectangle has
    // corners 7.8 m from the middle, all past GlowReach, and would be Dark throughout.
    return Sheet(rows).PaintCorners([&](const Shape::Spot& spot) {
        return Lerp(Glow, Dark, SmoothStep(0, GlowReach, glm::length(spot.position)));
    });
}

// The position is relative to the display. Lamps hang on its root and not on the turntable, so
// they stay put while the weapon turns.
void AddLamp(Entity& display, Vec3 position, Color color, float intensity) {
    constexpr float Range = 4;
    display.AddChild("Lamp").SetLocalPosition(position).Add<Light>(Light::Kind::Point, color, intensity, Range);
}

/// All weapons on a turntable at eye level. Shorter ones are enlarged, and all leave room for a silencer. A wall hides
/// the camp behind them.
Template WeaponDisplay() {
    return {"Weapon display", [](Entity& root) {
                constexpr float Stock = 0.28f;  // how far a stock reaches behind the grip (m)
                constexpr float Silencer = 0.15f;
                constexpr float ShownLength = 1.0f;
                constexpr float Largest = 1.5f;
                constexpr float WeaponYaw = 112;  // nearly across the view (degrees)
                root.SetLocalPose({-0.15f, 1.32f, 0}, Euler(0, StageYaw, 0));
                // The root is already turned by StageYaw, so it is subtracted here and the two
                // turns add up to WeaponYaw.
                Entity& turntable = root.AddChild("Turntable").SetLocalEulerAngles({0, WeaponYaw - StageYaw, 0});
                root.Add<Menu::MenuCamera>().rotateObject = turntable;
                const Item::AllWeaponMenuManager& set = BuildWeaponSet(turntable.AddChild("Weapons"));
                for (const auto& weapon : set.allWeapons) {
                    Entity& model = weapon->GetEntity();
                    // Converts the muzzle's world position into the weapon's own space, where z
                    // runs along the barrel. Every model in the set needs a descendant named
                    // "Muzzle", because the result of the search is dereferenced.
                    const float muzzle = model.InverseTransformPoint(model.FindDescendant("Muzzle")->Position()).z;
                    const float front = muzzle + Silencer;
                    // Fits stock, barrel and silencer into ShownLength. A muzzle at 0.57 gives 1 /
                    // (0.72 + 0.28) = 1; one at 0.17 would give 1 / 0.6 = 1.67 and is held at 1.5;
                    // one at 0.82 shrinks to 0.8.
                    const float scale = std::min(ShownLength / (front + Stock), Largest);
                    // The shown span runs from -Stock to front, so its middle lies at (front -
                    // Stock) / 2. Moving the model back by the scaled middle puts it on the axis:
                    // with the muzzle at 0.57, z becomes -0.22.
                    model.SetLocalScale(Vec3(scale)).SetLocalPosition({0, 0, -scale * (front - Stock) / 2});
                }
                // The fitted length is at most 1 m and centred on the axis, so its ends sweep a
                // radius of 0.5 m and clear the wall at 0.8 m.
                Entity& backdrop = root.AddChild("Backdrop").SetLocalPosition({-0.15f, 0, 0.8f});
                // Unlit shading keeps the painted gradient as it is, whatever the lamps do.
                backdrop.Add<MeshRenderer>(Backdrop().ToSharedMesh(), Material("Backdrop", Shading::Unlit).Share())
                    .shadows = Shadows::Off;
                AddLamp(root, {-0.5f, 0.7f, -1.2f}, Color::Hex(0xB4DCE6), 2.6f);
                AddLamp(root, {0.3f, 0.9f, 0.6f}, Color::Hex(0xD6E6FF), 2.6f);
            }};
}

// Makes one card for each weapon slot. Clicking passes the slot itself to the manager, while the
// caption shows slot + 1.
Ui::Node SlotSelector(const Ref<WeaponItemManager>& weapons) {
    const Ui::Node slots = Row({.gap = Theme::Gap});
    for (const int slot : {WeaponItemManager::Primary, WeaponItemManager::Secondary}) {
        Item::WeaponSelectionTab& tab = weapons->weaponSelection.at(slot);
        // Both cards get a lock with the same rank; binding it to the tab leaves it to the manager
        // whether the lock shows.
        const Ui::Node lock = Row({.gap = Theme::Gap, .justify = Align::Center}, Icon("lock").Muted(),
                                  Label("levelShort"), Value(std::to_string(Item::SecondWeaponRank)).Strong());
        // The fixed heights keep the card's layout steady when the picture or name is empty.
        const Ui::Node card = Column({.gap = 4, .padding = Theme::Gap}, PictureBox().Height(56).Bind(tab.WeaponImage),
                                     Value().Strong().Centered().Height(24).Bind(tab.WeaponName));
        slots.Children(Stack(card, lock.Bind(tab.Locked),
                             Value(std::to_string(slot + 1)).Caption().Floating().Margin({Theme::Gap, 4, 0, 0}),
                             Highlight().Bind(tab.Highlight))
                           .Named("Slot " + std::to_string(slot + 1))
                           .Background(Theme::Panel)
                           .Border(Theme::Line)
                           .Height(104)
                           .Grow()
                           .Sound(SoundType::SubTab)
                           .OnClick(weapons, &WeaponItemManager::ChangeWeaponSelectorTab, slot));
    }
    return slots.Width(LeftWidth).Anchor(At::TopLeft, {Theme::Margin, Theme::Margin + Theme::ControlHeight + 16});
}

Ui::Node AttachmentsPanel(const Ref<WeaponAttachmentManager>& attachments) {
    attachments->rowTemplate = ItemRowTemplate(WidePicture, SoundType::WeaponItem);
    // An attachment's icon depends on the weapon too, so the weapon being customized is asked for
    // at each call. An empty texture falls back to a stock icon.
    attachments->iconOf = [attachments](int itemId) {
        const TextureRef icon = AttachmentIcon(attachments->CustomizedParent(), itemId);
        return icon ? Ui::Picture::Of(icon) : Ui::Picture::Icon("block-helper");
    };
    // The indices 0 to 3 mean damage, accuracy, range and rate of fire, in the same order as in
    // WeaponPage.
    auto& bars = attachments->statsBars;
    const Ui::Node figures =
        Column({.gap = 10},
               Row({.gap = Theme::WideGap}, StatBar("statDamage", StatsBarType::Damage, bars[0]).Grow(),
                   StatBar("statAccuracy", StatsBarType::Accuracy, bars[1]).Grow()),
               Row({.gap = Theme::WideGap}, StatBar("statRange", StatsBarType::Range, bars[2]).Grow(),
                   StatBar("statRateOfFire", StatsBarType::RateOfFire, bars[3]).Grow()),
               Row(Label("statMagazine").Caption().Grow(), Value().Strong().Bind(attachments->magazineCapText)));
    const Ui::Node panel = CustomizePanel(
        attachments, {{"Skin", "skin"}, {"Scope", "scope"}, {"Grip", "grip"}, {"Muzzle", "muzzle"}}, figures);
    // Must follow CustomizePanel: the image is dereferenced here, and nothing earlier in this
    // function fills it.
    attachments->itemInfoPanel.itemClassImage->SetPicture(Ui::Picture::Icon("wrench"));
    return panel;
}

}  // namespace

Page WeaponPage(const MenuShell& shell) {
    const auto weapons = AddTab<WeaponItemManager>(shell);
    const auto attachments = AddTab<WeaponAttachmentManager>(shell);
    weapons->takenOffSound = SoundType::Negative;
    weapons->rowTemplate = ItemRowTemplate(WidePicture, SoundType::WeaponItem);
    weapons->iconOf = [](int itemId) { return DynamicIcons::Instance()->GetWeaponIcons(itemId); };
    weapons->displayTemplate = WeaponDisplay();
    weapons->customization = attachments;

    auto& bars = weapons->statsBars;
    // Both arrows are built and bound separately, so the manager can show either one.
    const Ui::Node magazine = Row(Label("statMagazine").Caption().Grow(),
                                  Icon("arrow-up-bold", 20).Tint(Theme::Positive).Bind(weapons->magUpIcon),
                                  Icon("arrow-down-bold", 20).Tint(Theme::Negative).Bind(weapons->magDownIcon),
                                  Value().Strong().Bind(weapons->magazineCapText));
    const Ui::Node progression =
        Column({.gap = 4},
               Row(Label("weaponProgression").Caption().Grow(), Value().Caption().Bind(weapons->weaponProgressionText)),
               Bar().Bind(weapons->weaponProgressionBar));
    const Ui::Node details = Column(
        {.gap = 10}, StatBar("statDamage", StatsBarType::Damage, bars[0]),
        StatBar("statAccuracy", StatsBarType::Accuracy, bars[1]), StatBar("statRange", StatsBarType::Range, bars[2]),
        StatBar("statRateOfFire", StatsBarType::RateOfFire, bars[3]), magazine,
        Value().Caption().Height(20).Bind(weapons->compareInfoText), progression.Bind(weapons->weaponProgressionMain));
    const Ui::Node lists =
        Lists(weapons, weapons->weaponTabManager,
              {{"Assault Rifle", "rifles"}, {"Smg", "smgs"}, {"Lmg", "lmgs"}, {"Sniper Rifle", "snipers"}}, details);
    // The slots, lists and review button share one bound parent and can be hidden together. The
    // attachments and review panels lie outside it, so hiding the selection does not take them
    // along.
    const Ui::Node page =
        Stack(Stack(SlotSelector(weapons), lists, ReviewButton(weapons)).Bind(weapons->selectionPanel),
              AttachmentsPanel(attachments), ReviewPanel(weapons));
    return {"Weapon", "weapon", weapons, page};
}

}  // namespace Content::Equipment
