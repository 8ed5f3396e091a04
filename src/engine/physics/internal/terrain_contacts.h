/// Contacts of bodies with terrain.
#pragma once

#include <BulletCollision/CollisionDispatch/btCollisionCreateFunc.h>

class btCollisionDispatcher;

namespace Engine {

/// The depth, in m, down to which terrain pushes a body back up.
inline constexpr float TerrainDepth = 3;

/// The dynamics library treats terrain as loose, two-sided triangles, and finds one point on each in a step. A long
/// body rocks on that point, and once its middle is under a triangle, it is pushed out downwards. This class replaces
/// that: the ground is solid, pushes only outwards, and carries a body on up to four points from the first touch.
class TerrainContacts final : public btCollisionAlgorithmCreateFunc {
public:
    /// This object must live for as long as the dispatcher is in use.
    explicit TerrainContacts(btCollisionDispatcher& dispatcher);

    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper* solid,
                                                   const btCollisionObjectWrapper* terrain) override;
};

}  // namespace Engine
