/// Contacts of bodies with terrain.
#pragma once

#include <BulletCollision/CollisionDispatch/btCollisionCreateFunc.h>

class btCollisionDispatcher;

namespace Engine {

/// m below its surface from which terrain still pushes a body back up.
inline constexpr float TerrainDepth = 3;

/// The dynamics library takes terrain as loose, two-sided triangles and finds one point on each in a step. A long body
/// rocks on that point, and once its middle has dipped under a triangle it is pushed out below. This takes the
/// library's place: the ground is solid, pushes only outwards, and carries a body on up to four points from the first
/// touch.
class TerrainContacts final : public btCollisionAlgorithmCreateFunc {
public:
    /// It must outlive the dispatcher's use.
    explicit TerrainContacts(btCollisionDispatcher& dispatcher);

    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper* solid,
                                                   const btCollisionObjectWrapper* terrain) override;
};

}  // namespace Engine
