/*
 * Builds the settings page for a running operation: a summary with picture and names, a visibility
 * control, and the list of players. OperationPage binds its controls to the OperationTab held by
 * the manager and gives that tab a template for player rows. No operation or player data is
 * written here, so the page shows what is later put into the bound fields.
 */
#include "content/screens/settings/settings_tabs.h"
#include "game/menu/settings/operation_player_entry.h"
#include "game/menu/settings/operation_tab.h"

namespace Content::Settings {
namespace {

using namespace Kestrum::Morvask2::Options;

Template PlayerTemplate() {
    // Each run of the lambda adds a new OperationPlayerEntry to the root it is given. The bindings
    // and the click handlers below go to that entry, so every row works on its own player and not
    // on the shared tab.
    return NodeTemplate("Player", [](const Ui::Node& root) {
        constexpr float RankWidth = 80;
        constexpr float InsigniaSize = 40;
        const Ref<OperationPlayerEntry> row = root.Add<OperationPlayerEntry>();
        // The rank and its spinner share a Stack with a fixed width of 80, so the username starts
        // at the same place whichever of the two is shown. The icon takes 40 of that width, and
        // the level text grows into the rest.
        const Ui::Node rank =
            Row(PictureBox().Size(InsigniaSize).Bind(row->rankIcon), Value().Strong().Grow().Bind(row->levelText));
        root.Children(
            ListRow()
                .Background(Theme::Raised)
                .Children(Stack(rank.Bind(row->rankArea),
                                Spinner(Theme::IconSize).Anchor(At::Left, {Theme::Gap, 0}).Bind(row->rankLoadingArea))
                              .Width(RankWidth),
                          Value().Strong().FontSize(Theme::HeadingText).Literal().Grow().Bind(row->usernameText),
                          Icon("star").Tint(Theme::Accent).Bind(row->commanderMark),
                          Spinner(Theme::IconSize).Hidden().Bind(row->friendProgress),
                          Button("addFriend", "account-plus")
                              .Compact()
                              .Bind(row->addFriendButton)
                              .OnClick(row, &OperationPlayerEntry::OnClickAddFriendButton),
                          Button("report", "alert-octagon")
                              .Compact()
                              .Bind(row->reportButton)
                              .OnClick(row, &OperationPlayerEntry::OnClickReportButton)));
    });
}

}  // namespace

Ui::Node OperationPage(const Manager& manager) {
    // 224 by 126 is 16:9, since both sides are multiples of 14.
    constexpr Vec2 PictureSize{224, 126};
    constexpr float VisibilityWidth = 480;
    // The tab is dereferenced at once, so `manager->ui.operation` must be set before this page is
    // built. SettingsScreen does that before it calls MainScreen.
    const Ref<OperationTab> tab = manager->ui.operation;
    tab->playerTemplate = PlayerTemplate();

    const Ui::Node summary = Row(
        {.gap = Theme::Margin, .padding = Ui::Edges(0, Theme::Gap)},
        Photo().Size(PictureSize.x, PictureSize.y).Bind(tab->operationMapImage),
        Column(Value().Strong().FontSize(Theme::TitleText).Literal().Bind(tab->operationName),
               Row({.gap = Theme::WideGap}, IconLabel("map").Bind(tab->mapName), Value().Muted().Bind(tab->modText)),
               Value().Muted().Bind(tab->operationID))
            .Grow());
    // The three options differ here only by their place in the list. Keep the order in step with
    // what ChangeOperationVisibility expects.
    const Ui::Node visibility = Segmented({"visibilityPrivate", "visibilityFriends", "visibilityPublic"})
                                    .Width(VisibilityWidth)
                                    .Bind(tab->visibility)
                                    .OnChange(tab, &OperationTab::ChangeOperationVisibility);
    // The binding takes the whole visibility row, so its label and control can be switched
    // together. The player list has no rows yet: `playerList` is where they go.
    return TabPlate().Children(
        summary, SettingRow("optionVisibility", visibility).Bind(tab->visibilityRow),
        Value().Named("Player Count").Strong().Capitals().Muted().Margin({0, Theme::Gap}).Bind(tab->playersText),
        TabList(Theme::Gap).BindContent(tab->playerList));
}

}  // namespace Content::Settings
