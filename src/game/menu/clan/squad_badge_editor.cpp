/*
 * Lets the player compose a badge from six properties. Each property pairs a pointer to a field of
 * the badge with a list of entries, so one piece of code serves all six. Clicks and the random
 * button change only the working copy, and AdjustUI then redraws the preview and the marks. The
 * caller receives the result only on confirmation.
 */
#include "game/menu/clan/squad_badge_editor.h"

#include "engine/scene/scene.h"
#include "engine/ui/ui.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/services/character/squad_badge_contents.h"
#include "game/services/character/squad_badge_ui.h"

namespace Kestrum::Morvask2::Clan {

void SquadBadgeEditor::BuildLists() {
    AddIcons(frames, squadBadgeContents->Frame);
    AddIcons(backgrounds, squadBadgeContents->Background);
    AddIcons(amblems, squadBadgeContents->Amblem);
    // All three properties draw from the same palette, so a colour has the same index in each
    // list.
    for (BadgeContentsUI* colors : {&frameColors, &backgroundColors, &amblemColors}) {
        AddColors(*colors);
    }
}

void SquadBadgeEditor::AddIcons(BadgeContentsUI& choice, const std::vector<TextureRef>& pictures) {
    for (const TextureRef& picture : pictures) {
        AddEntry(choice, iconEntry).preview->SetPicture(Ui::Picture::Of(picture));
    }
}

void SquadBadgeEditor::AddColors(BadgeContentsUI& choice) {
    for (const Color& color : squadBadgeContents->BadgeColors) {
        AddEntry(choice, colorEntry).preview->SetColor(color);
    }
}

BadgeEntry& SquadBadgeEditor::AddEntry(BadgeContentsUI& choice, const Template& entry) {
    const Ref<BadgeEntry> added = Instantiate(entry, {.parent = choice.list}).Get<BadgeEntry>();
    // The index is the list's size before the entry is added, so it equals the position in the
    // badge contents. A click on the third frame stores 2 in Frame. Entries must therefore be
    // added in the contents' order and never be rearranged.
    added->button->onClick.Add(this, [this, field = choice.choice, index = static_cast<int>(choice.entries.size())] {
        CurrentEditingBadgeData.*field = index;
        AdjustUI();
    });
    choice.entries.push_back(added);
    return *added;
}

std::array<SquadBadgeEditor::BadgeContentsUI*, 6> SquadBadgeEditor::Choices() {
    return {&frames, &backgrounds, &amblems, &frameColors, &backgroundColors, &amblemColors};
}

void SquadBadgeEditor::OpenBadgeEditor(const Native& badge, Confirmed confirmed) {
    // Returning early protects the edit in progress and its callback. The new request is dropped,
    // and its callback is not kept.
    if (main->IsOpen()) {
        return;
    }
    // The lists are built when the editor is first opened and then reused, since adding them again
    // would double the entries and shift their indices.
    if (frames.entries.empty()) {
        BuildLists();
    }
    CurrentEditingBadgeData = squadBadgeContents->Checked(badge);
    onConfirmed = std::move(confirmed);
    main->Open();
    tabs->OpenFirstTab();
    AdjustUI();
}

void SquadBadgeEditor::AdjustUI() {
    squadBadgeReview->SetAll(CurrentEditingBadgeData);
    for (const BadgeContentsUI* choice : Choices()) {
        const int chosen = CurrentEditingBadgeData.*(choice->choice);
        for (int index = 0; index < std::ssize(choice->entries); ++index) {
            // Visits every entry, so the former choice loses its mark in the same pass. An index
            // outside the list marks nothing.
            choice->entries[index]->selectIndactor->SetActive(index == chosen);
        }
    }
}

void SquadBadgeEditor::OnClickRandomButton() {
    for (const BadgeContentsUI* choice : Choices()) {
        CurrentEditingBadgeData.*(choice->choice) = Dice().Int(0, static_cast<int>(choice->entries.size()));
    }
    AdjustUI();
}

void SquadBadgeEditor::OnClickConfirmButton() {
    // The callback runs before the window closes. Closing alone never calls it, which is how
    // changes are dropped.
    onConfirmed(CurrentEditingBadgeData);
    CloseBadgeEditor();
}

void SquadBadgeEditor::CloseBadgeEditor() {
    if (main->IsOpen()) {
        main->Close();
    }
}

}  // namespace Kestrum::Morvask2::Clan
