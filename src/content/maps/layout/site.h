#pragma once

#include "content/maps/layout/layout.h"

namespace Content::Maps {

/// A piece of ground that a site is built on. The site's +z looks along `yaw`; soldiers come from its -z.
struct Plot {
    Vec2 center;
    float yaw = 0;
    float radius = 36;  ///< m

    /// Converts a place from the site's own axes to the map's (x, z).
    Vec2 At(float x, float z) const;
    Patch Disc() const { return Patch::Disc(center, radius); }
};

/// A place in a site's own axes, `up` metres above the ground.
struct Spot {
    float x = 0;
    float z = 0;
    float up = 0;
};

/// Lays out one place by hand, in its own axes.
class Site {
public:
    Site(Layout& layout, const Plot& plot) : layout(layout), plot(plot) {}

    void Put(const Prop& prop, Spot spot, float yaw = 0);
    void Run(const Stretch& stretch, const std::vector<Spot>& corners, float longest = 4);
    void Plant(const Species& species, const std::vector<Spot>& spots, float scale = 1);
    /// Rows of vegetables, among which no grass grows.
    void PlantBeds(Vec2 size, Spot spot, float yaw = 0);
    /// Plants in rows `spacing` m apart between two opposite corners.
    void Grove(const Species& species, Spot corner, Spot opposite, float spacing);
    /// Paints the rectangle between two opposite corners.
    void Paint(Ground ground, Spot corner, Spot opposite, float raggedness = 1.5f);
    /// The marks of a vehicle that drove a curve through the spots.
    void WheelTracks(const std::vector<Spot>& through);
    void Craters(const std::vector<Spot>& spots);
    void Footpath(const std::vector<Spot>& corners, float width = 2.2f);

    Vec3 PointAt(Spot spot) const;
    /// A box that stands on the ground.
    Volume VolumeAt(Spot spot, Vec3 size) const;
    /// A camera at one spot that looks at another.
    Pose View(Spot from, Spot toward) const;

protected:
    Route Mapped(const std::vector<Spot>& spots) const;
    Patch Between(Spot corner, Spot opposite) const;

    Layout& layout;
    Plot plot;
};

/// A site where a task is fought. Finish each one before you begin the next.
class TaskLocation : public Site {
public:
    TaskLocation(Layout& layout, const Plot& plot, TaskSite description);

    /// Adds a thing that the enemy brings, and that is there only while the task runs.
    void PutTaskProp(const Prop& prop, Spot spot, float yaw = 0);
    /// Adds an enemy who patrols a round that starts at its first spot.
    void Patrol(const std::vector<Spot>& round);
    /// Adds an enemy with a lantern who holds a spot, and may move to the other posts. First `Put` the things beside
    /// him, because the lantern may stand on them.
    void Guard(Spot spot, float yaw, const std::vector<Spot>& posts = {});
    /// Adds an enemy with a lantern who stands about until there is a fight.
    void Action(Spot spot, float yaw);
    /// Sets the task's `approach`, which is otherwise a view from the edge of the plot.
    void SeenFrom(Spot spot, Spot toward = {0, 0, 3});

private:
    struct Perch {
        Spot foot;
        float height = 0;  ///< m above the foot
    };

    void SetLantern(Spot spot, float yaw);
    /// Finds something flat for a guard's lantern beside him, between his knees and his chest, but not in front of him.
    std::optional<Perch> PerchBeside(Spot spot, float yaw, bool isIndoors) const;
    EnemyPoint PointFor(Spot spot, float yaw, const std::vector<Spot>& waypoints) const;

    TaskSite& task;
    Scenery& props;
};

/// m above the ground.
inline constexpr float EyeHeight = 1.75f;

}  // namespace Content::Maps
