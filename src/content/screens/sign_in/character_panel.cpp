/*
 * Builds the panel where a player chooses a face, a flag and a username. The controls are bound to
 * `auth->character`, and the clicks and the submitted name go to AuthSystem, so no choice is kept
 * here. The flag picker and a layer that blocks input are stacked over the panel.
 */
#include "content/photographs/item_icons.h"
#include "content/screens/flag_picker.h"
#include "content/screens/sign_in/sign_in_screens.h"
#include "game/menu/widgets/country_flag_selector.h"
#include "rules/names.h"
#include "rules/user_tree.h"

namespace Content::SignIn {
namespace {

using namespace Kestrum::Morvask2;

Ui::Node Section(const Words& title, const Ui::Node& content) {
    return Column(Label(title).Strong().Capitals().Muted(), content);
}

Ui::Node Faces(const Ref<AuthSystem>& auth) {
    CharacterCreationUI& ui = auth->character;
    const Ui::Node faces = Grid({.columns = Rules::FaceCount, .height = 104});
    // The face index selects the picture, is the argument of the click handler, and is the
    // position in `faceButtons`, which must therefore be empty at the start. The grid has as many
    // columns as there are faces, so they form one row.
    for (int face = 0; face < Rules::FaceCount; ++face) {
        CharacterPropertiesButton& button = ui.faceButtons.emplace_back();
        // The picture's bottom margin equals the height of the colour strip, so the strip does not
        // cover the face. Above them lie a dark veil for a face that is not chosen and a highlight
        // for the chosen one.
        faces.Children(Stack(PictureBox(Ui::Picture::Of(FaceIcon(face))).Margin({0, 0, 0, Theme::Gap}),
                             Block(Theme::Text).Dock(Side::Bottom).Height(Theme::Gap).Bind(ui.colorButtonsPreviews),
                             Block(Theme::Ink.WithAlpha(0.25f)).Bind(button._normal),
                             Highlight().Bind(button._selected))
                           .Named("Face " + std::to_string(face))
                           .Background(Theme::Line)
                           .Sound(SoundType::ChooseOption)
                           .OnClick(auth, &AuthSystem::FaceButtonClickEvent, face));
    }
    return faces;
}

Ui::Node FlagButton(const Ref<AuthSystem>& auth) {
    CharacterCreationUI& ui = auth->character;
    return ListRow()
        .Named("Flag button")
        .Background(Theme::Raised)
        .MinHeight(64)
        .Children(Photo().Size(56, 42).Bind(ui.selectedFlagImage), Value().Grow().Bind(ui.selectedFlagName),
                  Icon("chevron-right").Muted())
        .OnClick(auth, &AuthSystem::OnClickChangeNationalFlag);
}

Ui::Node NameStep(const Ref<AuthSystem>& auth) {
    CharacterCreationUI& ui = auth->character;
    // The limit stops typing at the longest name that the rules allow. Submitting the field makes
    // the same request as the confirm button below.
    const Ui::Node field = TextField("creationNameHint", "account")
                               .Limit(Rules::LongestUsername)
                               .Bind(ui.username_Input)
                               .OnSubmit(auth, &AuthSystem::CheckUsernameRequest);
    // The message takes the free height between the field and the button, so the button stays in
    // place when a text appears.
    const Ui::Node input = Column(
        Section("creationName", field),
        Value().FontSize(Theme::SmallText).Tint(Theme::Accent).Grow().Bind(ui.username_InfoText),
        Button("creationConfirm").Heading().Primary().Height(72).OnClick(auth, &AuthSystem::CheckUsernameRequest));
    // The input and the progress view share a fixed height of 216, so the panel does not jump when
    // one replaces the other.
    return Stack(input.Bind(ui.usernameInputPanel),
                 LoadingState("creationProgress").Hidden().Bind(ui.usernameProgressPanel))
        .Height(216);
}

}  // namespace

Ui::Node CharacterPanel(const Ref<AuthSystem>& auth) {
    CharacterCreationUI& ui = auth->character;
    const Ui::Node panel =
        Panel({.gap = Theme::Margin},
              TitleBar(BackButton().OnClick(auth, &AuthSystem::OnClickLeaveCreation), "creationTitle"),
              Section("creationFace", Faces(auth)), Section("creationFlag", FlagButton(auth)), NameStep(auth))
            .Width(536)
            .Anchor(At::Left, {64, 0});
    // The order matters: the blocking layer covers the whole panel, including the back button, and
    // the flag picker lies above that layer.
    return Stack(panel, Stack().Blocking().Hidden().Bind(ui.usernameBlockPanel),
                 FlagPicker().Bind(ui.countryFlagSelector))
        .Appearing()
        .Bind(ui.karakterPanel);
}

}  // namespace Content::SignIn
