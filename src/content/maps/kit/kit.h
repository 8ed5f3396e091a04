/// The whole kit.
#pragma once

#include "content/maps/kit/airfield.h"
#include "content/maps/kit/buildings.h"
#include "content/maps/kit/clutter.h"
#include "content/maps/kit/industry.h"
#include "content/maps/kit/military.h"
#include "content/maps/kit/plants.h"
#include "content/maps/kit/stone.h"
#include "content/maps/kit/structure.h"
#include "content/maps/kit/vehicles.h"
#include "content/maps/kit/village.h"
#include "content/maps/kit/works.h"
