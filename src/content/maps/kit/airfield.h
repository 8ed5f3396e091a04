#pragma once

#include "content/maps/kit/prop.h"

namespace Content::Maps {

/// A hangar 17 m wide and 14 m deep under a round roof, open at the front and with a gate at the back.
Prop Hangar(Color sheets);
/// A high-winged single-seater, 10 m across.
Prop LightPlane(Color paint);
Prop Windsock();

}  // namespace Content::Maps
