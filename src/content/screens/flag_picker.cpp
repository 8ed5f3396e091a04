/*
 * Builds the popup in which a player searches for a country flag and picks one. FlagPicker
 * attaches the selector to the dialog and binds the search field, grid and state panels to its ui
 * fields, while BuildFlagEntry is handed over as the template for the grid's entries.
 */
#include "content/screens/flag_picker.h"

#include "content/screens/kit/kit.h"
#include "content/screens/search_field.h"
#include "game/menu/widgets/country_flag_selector.h"

namespace Content {
namespace {

using Kestrum::Morvask2::UI::CountryFlagEntry;
using Kestrum::Morvask2::UI::CountryFlagSelector;

// The entry component is added first because the row's widgets bind to its fields and its click
// handler.
void BuildFlagEntry(const Ui::Node& root) {
    const Ref<CountryFlagEntry> entry = root.Add<CountryFlagEntry>();
    root.Children(ListRow()
                      .MinHeight(Theme::ControlHeight)
                      .Background(Theme::Raised)
                      .Children(Photo().Size(48, 36).Bind(entry->flagIcon),
                                Value().Grow().Aligned(Align::Stretch).Bind(entry->countryName),
                                Highlight().Bind(entry->highlight))
                      .Sound(SoundType::ChooseOption)
                      .OnClick(entry, &CountryFlagEntry::OnClick));
}

}  // namespace

Ui::Node FlagPicker() {
    Ref<Ui::Popup> popup;
    const Ui::Node dialog = PopupDialog("Flag picker", popup, 1040);
    const Ref<CountryFlagSelector> picker = dialog.Add<CountryFlagSelector>();
    auto& ui = picker->ui;
    // PopupDialog fills popup, so this assignment has to come after that call.
    ui.main = popup;
    ui.flagEntry = NodeTemplate("Flag", BuildFlagEntry);

    // The magnifier is search icon 0 and the cancel button is icon 1, bound separately so that the
    // selector can swap them.
    const Ui::Node cancel =
        CancelSearchButton().Bind(ui.SearchStateIcons[1]).OnClick(picker, &CountryFlagSelector::OnClickCancelSearch);
    const Ui::Node search = SearchField("flagSearch", Icon("magnify").Muted().Bind(ui.SearchStateIcons[0]), cancel)
                                .Width(360)
                                .Bind(ui.SearchInputField)
                                .OnChange(picker, &CountryFlagSelector::OnChangeSearchInput);
    // Lies over the grid and blocks input to it while shown; it starts hidden.
    const Ui::Node saving = Stack(LoadingState("flagSaving")).Background(Theme::Panel).Blocking();
    return dialog.Children(
        DialogTitle("flagPickerTitle")
            .Children(search, CloseButton().OnClick(picker, &CountryFlagSelector::OnClickCloseSelector)),
        Stack(ScrollGrid({.columns = 3, .height = Theme::ControlHeight}).Bind(ui.scroll).BindContent(ui.flagsList),
              EmptyState("flagNoMatch", "flag-outline").Hidden().Bind(ui.noMatches), saving.Hidden().Bind(ui.loading))
            .Height(480));
}

}  // namespace Content
