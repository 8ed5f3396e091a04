/*
 * Reports a repeated subscription in the log, without throwing, and finds the bus through Shared.
 */
#include "game/base/framework/events.h"

#include "engine/core/log.h"
#include "engine/scene/app.h"

namespace KestrumFramework {

void IEvent::ThrowSubscribeException() const {
    Log::Error("Event duplicate subscription detected: {}", name);
}

Events& Events::Get() {
    return Shared<Events>();
}

}  // namespace KestrumFramework
