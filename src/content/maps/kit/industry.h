/// Yards, works and harbours. Enemies may take cover behind the props marked "Cover".
#pragma once

#include <string_view>

#include "content/maps/kit/prop.h"

namespace Content::Maps {

inline constexpr Vec3 ContainerSize{6.1f, 2.6f, 2.45f};
Prop Container(Color paint);
/// A container without ends, to walk through.
Prop OpenContainer(Color paint);
/// A hall of 24 by 14 m, with two gates in each long side, a door in each end, and racks inside.
Prop Warehouse(Color sheets, std::string_view number);
/// A brick office of 9 by 7 m. Stairs on its +x side lead to a flat roof at OfficeHeight.
Prop Office();
inline constexpr float OfficeHeight = 3.4f;
Prop StorageTank(float radius, float height, Color paint);
Prop Silo();
Prop WaterTower();
Prop Smokestack(float height);
/// Astride `span` m along x.
Prop GantryCrane(float span);
/// Its jib reaches along +z.
Prop HarbourCrane();
/// Cover: sacks on a pallet.
Prop Pallet(Color sacks);
/// Cover: pipes, 5 m long.
Prop Pipes();
/// Cover.
Prop Skip(Color paint);
Prop Tyres();
Prop CableDrum();
Prop StreetLamp();
Prop Bollard();
/// Fishing nets on a frame, 5 m long.
Prop NetRack();
/// Slabs of concrete, just above the ground.
Prop Paving(Vec2 size, float slabSize = 4, Color color = Paints::Concrete.Shaded(0.8f));

// ---- Stretches.

/// Corrugated sheets, higher than a soldier.
Prop SheetFence(float length);
Prop Rails(float length);
/// The mouth of a railway tunnel. The hill must rise by 4 m over the 12 m behind its front.
Prop TunnelMouth();
Prop Pipeline(float length);
/// A steel walkway, 2.4 m wide and `height` m above the ground, with rails, and legs at both ends.
Prop Catwalk(float length, float height);
/// Planks at y = 0 on piles, 3 m wide.
Prop Jetty(float length);
/// A concrete edge whose top is at y = 0, with the water toward +z.
Prop Quay(float length);

}  // namespace Content::Maps
