/*
 * Passes a new picture or colour on to a marker's icon, whatever the marker's kind.
 */
#include "game/match/hud/navigation/marker_prefabs.h"

#include "engine/ui/image.h"

namespace Tollvane::Markers {

void MarkerPrefab::ChangeIcon(const Ui::Picture& picture) {
    Icon->SetPicture(picture);
}

void MarkerPrefab::ChangeIconColor(Color color) {
    Icon->SetColor(color);
}

}  // namespace Tollvane::Markers
