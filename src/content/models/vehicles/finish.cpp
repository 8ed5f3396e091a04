/*
 * Turns blueprints into the meshes, materials and textures that vehicles are shown with. The mesh
 * functions work on copies of the blueprint's shapes: they add wear, dust and baked shade, bind
 * the points to bones, and simplify the copies for distant viewers. Bone numbers in the points
 * must match the order of the inverse bind poses, so each function that binds points also fills
 * that list or hands its mesh to Boned. Materials and textures are cached by name, and most
 * pictures are painted lazily, which is why PrepareSkin exists to do the slow part early.
 */
#include "content/models/vehicles/finish.h"

#include <map>

#include "content/models/vehicles/instruments.h"
#include "content/pictures/flags.h"
#include "engine/core/cache.h"
#include "engine/mesh/noise.h"
#include "engine/mesh/painter.h"
#include "engine/mesh/shape_parts.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"

namespace Content::Vehicles {
namespace {

/// How clearly a vehicle stands out by night. Figures have a higher value, because they are smaller.
constexpr float NightRelief = 0.45f;

// One repetition of the skin covers this length, so a pixel is about 1 cm on the vehicle.
constexpr float SkinTile = 2.6f;  // m
constexpr int SkinPixels = 256;
constexpr std::string_view FactorySkin = "factory";
constexpr Color DarkGlass = Plain(0x2A3235);  ///< panes as seen from afar, or without a cabin behind them

struct Budget {
    float from;       ///< m
    float tolerance;  ///< m, at first
    int wheeledTriangles;
    int largeTriangles;  ///< the limit for vehicles with tracks or rotors
};
constexpr Budget Middle{MiddleRange, 0.03f, 1000, 1300};
constexpr Budget Far{FarRange, 0.06f, 300, 400};

bool Contains(const std::vector<int>& bones, std::size_t bone) {
    return std::ranges::find(bones, static_cast<int>(bone)) != bones.end();
}

/// Simplifies a shape with a growing tolerance, until it has at most `mostTriangles`.
void SimplifyTo(Shape& shape, int mostTriangles, float tolerance, float coarser = 1.25f) {
    constexpr float Coarsest = 0.6f;  // m
    // Each pass works on the result of the one before. A shape within the limit is left untouched,
    // and one that cannot reach it stops at the coarsest tolerance and stays above it. From 0.03
    // with a factor of 1.25 there are at most 14 passes. A limit of zero or less simply runs them
    // out.
    for (; shape.TriangleCount() > mostTriangles && tolerance < Coarsest; tolerance *= coarser) {
        shape.Simplify(tolerance);
    }
}

/// Lightens the narrow faces of painted edges, where hands, boots and branches wear the paint.
Shape& WearEdges(Shape& shape) {
    constexpr float Narrow = 0.05f;  // m
    constexpr float Wear = 1.2f;
    for (Shape::Face& face : shape.faces) {
        float longest = 0;
        Vec3 area(0);
        // The index wraps round, so the edge after the last corner leads back to the first.
        const auto at = [&](int corner) {
            return shape.points[face.corners[corner % face.cornerCount].point].position;
        };
        for (int corner = 0; corner < face.cornerCount; ++corner) {
            longest = std::max(longest, glm::distance(at(corner), at(corner + 1)));
            // Adds up a fan of triangles from the first corner as vectors, which gives the right
            // area for a flat face with any number of corners.
            area += glm::cross(at(corner) - at(0), at(corner + 1) - at(0)) / 2.0f;
        }
        // Compares the area with the longest edge, which amounts to the mean width of a rectangle.
        // A face of 1 m by 0.03 m has 0.03 < 0.05 and is worn, one of 1 m by 0.1 m is not. Alpha
        // above 0 marks surfaces that take the vehicle's paint. Others, such as rubber or iron,
        // keep their colour.
        if (face.corners[0].color.a > 0 && glm::length(area) < Narrow * longest) {
            for (Shape::Corner& corner : face.Corners()) {
                corner.color = corner.color.Shaded(Wear);
            }
        }
    }
    return shape;
}

/// Adds road dust to the lower parts, because the wheels throw it up. `height` is the whole vehicle's, in m.
Shape& AddDust(Shape& shape, float height) {
    constexpr Color Dust = Plain(0x857961);
    // Above this height dust no longer rises from the wheels. A car 2 m high is dusty up to 1.2 m,
    // and higher vehicles up to 1.25 m at most.
    const float cleanHeight = std::min(1.25f, 0.6f * height);
    constexpr float Most = 0.5f;
    constexpr float Settled = 0.08f;  // additional dust on faces that look up
    return shape.PaintCorners([&](const Shape::Spot& spot) {
        const float patchy = 1 + 0.35f * Noise(spot.position * 1.7f);
        const float brightness = std::min(std::max({spot.color.r, spot.color.g, spot.color.b}), 1.0f);
        // Tyres take little dust, or they would look like wood.
        const float grip = SmoothStep(0, 0.4f, brightness);
        // The edges of the step are reversed: it is 1 at 0.3 m and below, and falls to 0 at the
        // clean height.
        const float amount = Most * grip * patchy * SmoothStep(cleanHeight, 0.3f, spot.position.y);
        // Dust takes on part of the brightness beneath, from 0.55 on black to full on white, so
        // dark parts stay dark. The settled share is added at any height, which gives roofs a
        // little dust too.
        return Lerp(spot.color, Dust.Shaded(0.55f + 0.45f * brightness), amount + (spot.normal.y > 0.7f ? Settled : 0));
    });
}

/// One part, shaded and bound to its bone. Other parts do not shade it, because their shade would turn with it. A part
/// on the tail does not turn, so the tail shades it.
Shape Finished(const Blueprint& vehicle, std::size_t bone) {
    constexpr OcclusionSettings Settings{.reach = 0.4f, .strength = 0.55f};
    Shape part = vehicle.bones[bone].shape;
    // Wear comes first, so that dust also covers the worn edges. The height is the whole
    // vehicle's, or a small part would get a dust line of its own.
    AddDust(WearEdges(part), vehicle.places.bounds.max.y).ProjectUv(SkinTile);
    if (!Contains(vehicle.wheelBones, bone)) {
        const int parent = vehicle.bones[bone].parent;
        // The parent is used as an index only if it equals the tail's bone. An empty tailBone
        // equals no number, so a vehicle without a tail and a bone without a parent both get the
        // empty shape.
        part.BakeOcclusion(Settings, vehicle.tailBone == parent ? vehicle.bones[parent].shape : Shape());
    }
    return part.Bind(static_cast<int>(bone));
}

/// Every part but the tail.
Shape Assembled(const Blueprint& vehicle) {
    // The mast goes in as it is, without wear, dust or shade.
    Shape body = Shape(vehicle.mast).Bind(HullBone);
    for (std::size_t bone = 0; bone < vehicle.bones.size(); ++bone) {
        if (vehicle.tailBone != static_cast<int>(bone)) {
            body.Add(Finished(vehicle, bone));
        }
    }
    return body;
}

/// Removes flat pieces such as seams, vents and lamps from a body, and returns them. They are lifted a little, because
/// the simplified body may stand out farther.
Shape TakeMarks(Shape& body) {
    constexpr float Lift = 0.03f;     // m
    constexpr float Largest = 0.08f;  // m², of a face
    // One number for each point, which tells the connected piece it belongs to. The first corner
    // is enough to find the piece of a face.
    const std::vector<std::uint32_t> pieces = PartsOf(body);
    const auto pieceOf = [&](const Shape::Face& face) { return pieces[face.corners[0].point]; };
    std::map<std::uint32_t, Vec3> directions;  // the normals of the flat pieces, and zero for all others
    for (const Shape::Face& face : body.faces) {
        const Vec3 normal = body.Normal(face);
        const auto at = [&](int corner) { return body.points[face.corners[corner].point].position; };
        // The whole area of a rectangle, but twice that of a triangle, so triangles reach the
        // limit at half the size.
        const float area = glm::length(glm::cross(at(1) - at(0), at(2) - at(0)));
        // The first face of a piece sets the direction, and later ones are compared with it. Once
        // a face fails, the direction becomes zero. Its dot product with any normal is then 0, so
        // the piece can't qualify again.
        Vec3& direction = directions.try_emplace(pieceOf(face), normal).first->second;
        if (glm::dot(direction, normal) < 0.99f || face.corners[0].color.a > 0 || area > Largest) {
            direction = Vec3(0);
        }
    }
    const auto isMark = [&](const Shape::Face& face) { return directions.at(pieceOf(face)) != Vec3(0); };
    Shape marks;
    // Works on a copy of each face, because its corners get the numbers of points in the new
    // shape, while the body still needs the old ones.
    for (Shape::Face face : body.faces) {
        if (isMark(face)) {
            const Vec3 lift = body.Normal(face) * Lift;
            for (Shape::Corner& corner : face.Corners()) {
                corner.point = marks.AddPoint(body.points[corner.point].position + lift);
            }
            marks.faces.push_back(face);
        }
    }
    // Only faces are erased, and only after the loop. The points stay, so the piece numbers and
    // the corners of the remaining faces remain valid.
    std::erase_if(body.faces, isMark);
    return marks;
}

MeshData Boned(MeshData mesh, const Blueprint& vehicle) {
    for (const Bone& bone : vehicle.bones) {
        // Bones rest unrotated, so moving by the negative position is the whole inverse. There is
        // one pose for each bone, in the blueprint's order, which is the number that Bind has
        // written into the points.
        mesh.inverseBindPoses.push_back(Compose(-bone.position, Quat()));
    }
    return mesh;
}

/// The brightness of factory paint, pixel by pixel. It is the same for all colours, so that each can be painted within
/// a millisecond.
std::shared_ptr<const std::vector<float>> Weathering() {
    return Cached<std::vector<float>>("vehicles/weathering", [] {
        std::vector<float> brightness;
        for (int y = 0; y < SkinPixels; ++y) {
            for (int x = 0; x < SkinPixels; ++x) {
                // Samples the centre of each pixel. The noise tiles, because the skin repeats
                // across the vehicle and would show seams otherwise.
                const Vec2 uv = (Vec2(x, y) + 0.5f) / static_cast<float>(SkinPixels);
                const float cloudy = TilingNoise(uv, {3, 3}, 3, 5);
                const float worn = TilingNoise(uv, {14, 7}, 2, 9);
                brightness.push_back(1 + 0.07f * cloudy + 0.03f * worn);
            }
        }
        return brightness;
    });
}

Image PaintFactory(Color paint) {
    Image skin(SkinPixels, SkinPixels);
    // Both sides hold SkinPixels * SkinPixels values, row by row. If either size changed alone,
    // the brightness would run past the picture or leave a part of it unpainted.
    std::ranges::transform(*Weathering(), skin.pixels.begin(),
                           [=](float brightness) { return Color32::From(paint.Shaded(brightness)); });
    return skin;
}

}  // namespace

// Returns the full form first, then the middle and the far one. Each form is simplified from the
// one before, so the steps below can't be reordered.
MeshForms BodyForms(const Blueprint& vehicle) {
    const auto finish = [&](const Shape& shape) {
        return std::make_shared<const MeshData>(Boned(shape.ToMesh(), vehicle));
    };
    const auto budgetOf = [&](const Budget& budget) {
        const bool isSimple = vehicle.tracks.empty() && vehicle.rotors.empty();
        return isSimple ? budget.wheeledTriangles : budget.largeTriangles;
    };
    Shape shape = Assembled(vehicle);
    // The tail is simplified by itself, because it is thin, and would lose its fin if it were simplified with the hull.
    constexpr int MiddleTailTriangles = 120;
    constexpr int FarTailTriangles = 50;
    Shape tail = vehicle.tailBone ? Finished(vehicle, *vehicle.tailBone) : Shape();
    // Uses copies, because the shape and the tail are simplified further down. The panes are still
    // missing here and join for the distant forms.
    MeshForms forms{finish(Shape(shape).Add(tail))};

    // In the middle form the glass is part of the hull, and in the far form the tracks are too.
    shape.Add(Shape(vehicle.panes).Paint(DarkGlass).Bind(HullBone));
    SimplifyTo(tail, MiddleTailTriangles, Middle.tolerance);
    // The tail is simplified first, so that its real count can be taken off. A helicopter whose
    // tail keeps 120 triangles leaves 1300 - 120 = 1180 for the rest.
    SimplifyTo(shape, budgetOf(Middle) - tail.TriangleCount(), Middle.tolerance);
    forms.distant.push_back({finish(Shape(shape).Add(tail)), Middle.from});

    Shape standIns;
    for (std::size_t bone = 0; bone < vehicle.bones.size(); ++bone) {
        standIns.Add(Shape(vehicle.bones[bone].distant).Bind(static_cast<int>(bone)));
    }
    for (const Track& track : vehicle.tracks) {
        standIns.Add(Shape(track.distant).Bind(HullBone));
    }
    std::erase_if(shape.faces, [&](const Shape::Face& face) {
        const auto bone = static_cast<std::size_t>(shape.points[face.corners[0].point].skin.bones[0]);
        const bool isOnTrack = !vehicle.tracks.empty() && Contains(vehicle.wheelBones, bone);
        return isOnTrack || !vehicle.bones[bone].distant.faces.empty();
    });
    SimplifyTo(tail, FarTailTriangles, Far.tolerance);
    standIns.Add(tail);
    SimplifyTo(shape, budgetOf(Far) - standIns.TriangleCount(), Far.tolerance);
    forms.distant.push_back({finish(shape.Add(standIns.ProjectUv(SkinTile))), Far.from});
    return forms;
}

// Builds a body without bones and with its paint in the corner colours. Wheels and track gear are
// left out. Marks are returned apart from the body, so that they are not simplified away with it.
ParkedBody ParkedForm(const Blueprint& vehicle, Color paint, int bodyTriangles) {
    constexpr float FineStep = 1.06f;
    ParkedBody parked;
    Shape& body = parked.body;
    for (std::size_t bone = 0; bone < vehicle.bones.size(); ++bone) {
        const bool isGear =
            std::ranges::any_of(vehicle.tracks, [&](const Track& track) { return Contains(track.gearBones, bone); });
        if (!isGear && !Contains(vehicle.wheelBones, bone)) {
            body.Add(vehicle.bones[bone].shape);
        }
    }
    // Must come before the simplification, which would swallow such small pieces, and before the
    // panes are added, as small ones could pass for marks.
    parked.marks = TakeMarks(body);
    // Nobody sees the lining behind dark glass, nor a belly from above.
    body.RemoveFaces([](const Shape::Spot& spot) {
        // Compares exact colours, so it has to run before AddDust changes them.
        const bool isLining = spot.color.a == 0 && spot.color.r == Lining.r && spot.color.b == Lining.b;
        return isLining || (spot.normal.y < -0.95f && spot.position.y < 1.2f);
    });
    body.Add(Shape(vehicle.panes).Paint(DarkGlass));
    // Two dark walls in the cabin block the view through opposite windows, and past the edges of the simplified panes.
    const Bounds cabin = vehicle.panes.ComputeBounds();
    if (!cabin.IsEmpty()) {
        constexpr float Lintel = 0.07f;  // m above the panes
        // The bottom edge stays in place and the top rises by the lintel. Panes from 1.3 to 1.8 m
        // give a height of 0.57 and a centre at 1.585, which is 1.3 to 1.87.
        const Vec3 size = cabin.Size() + Axis::Up * Lintel;
        const Vec3 middle = cabin.Center() + Axis::Up * (Lintel / 2);
        // One wall spans the full width at the middle of the cabin. The other runs lengthwise
        // along its centre line over 0.6 of the length.
        for (const Path& wall : {Section(RectangleOutline(Vec2(size)), Along::Z, middle),
                                 Section(RectangleOutline({0.6f * size.z, size.y}), Along::X, middle)}) {
            body.Add(Polygon(wall).TwoSided().Paint(Shade));
        }
    }
    // The tolerance grows slowly here, so the result ends closer to the limit, at the price of up
    // to 52 passes instead of 14.
    SimplifyTo(body, bodyTriangles, Middle.tolerance, FineStep);
    const Bounds bounds = body.ComputeBounds();
    if (vehicle.tracks.empty()) {
        // A floor between the wheels, or the sun would shine through.
        const WheelPlace& wheel = vehicle.places.wheels.front();
        // The width between the inner faces of the wheels. Centres at 0.74 and tyres 0.25 wide
        // give 1.48 - 0.25 = 1.23. A vehicle without tracks must have at least one wheel place.
        // The floor is added after the simplification and comes on top of the limit.
        const Vec2 size(2 * std::abs(wheel.center.x) - wheel.width, 0.94f * bounds.Size().z);
        const Vec3 middle(0, wheel.radius + 0.12f, bounds.Center().z);
        body.Add(Polygon(Section(RectangleOutline(size), Along::Y, middle)).TwoSided().Paint(Shade));
    }
    for (Shape* shape : {&body, &parked.marks}) {
        // Dust is added while alpha still tells paint from other colours. Then the paint is
        // multiplied in and alpha set to 1, after which the two can't be told apart. The marks use
        // the body's height, so their dust matches.
        AddDust(*shape, bounds.max.y).PaintCorners([&](const Shape::Spot& spot) {
            return (spot.color.a > 0 ? spot.color * paint : spot.color).WithAlpha(1);
        });
    }
    return parked;
}

// Builds the interior with bone 0 for what is fixed, bone 1 for the steering wheel, and one more
// for each needle. The first form has the details, and the second, for viewers outside, leaves
// them out.
MeshForms InsideForms(const Blueprint& vehicle) {
    constexpr float FromOutside = 2.5f;  // m
    constexpr float Tolerance = 0.02f;   // m
    const Pose wheel = vehicle.places.controls ? vehicle.places.controls->wheel : Pose();
    Shape inside = vehicle.inside;
    // The shade of the hull is baked before the steering wheel is added, because shade on the
    // wheel would turn with it.
    inside.BakeOcclusion({.reach = 0.35f, .strength = 0.4f}, vehicle.bones[HullBone].shape).Bind(0);
    inside.Add(Shape(vehicle.steeringWheel).Apply(Compose(wheel.position, wheel.rotation)).Bind(1));
    // Colours are lighter inside, where little light arrives and dark ones would turn black.
    const float lightening = vehicle.rotors.empty() ? 2.3f : 1.3f;
    constexpr float Brightest = 0.5f;  // or the floor would glare
    Shape details = Shape(vehicle.interiorDetails).Bind(0);
    std::vector<Mat4> bindPoses{Mat4(1), glm::inverse(Compose(wheel.position, wheel.rotation))};
    for (const Needle& needle : vehicle.speedNeedles) {
        const Mat4 place = Compose(needle.pivot.position, needle.pivot.rotation);
        // The size of the list is the next free bone number, so the first needle gets 2. The pose
        // must be added after the binding, or the numbers would be off by one.
        details.Add(Shape(needle.shape).Apply(place).Bind(static_cast<int>(bindPoses.size())));
        bindPoses.push_back(glm::inverse(place));
    }
    const auto finish = [&](Shape shape) {
        shape.PaintCorners([&](const Shape::Spot& spot) {
            const float brightness = std::max({spot.color.r, spot.color.g, spot.color.b, 0.01f});
            // Lightens but never darkens. With a limit of 2.3, a brightness of 0.1 becomes 0.23,
            // 0.4 becomes 0.5, and 0.8 stays. The floor of 0.01 above prevents a division by zero.
            return spot.color.Shaded(std::clamp(Brightest / brightness, 1.0f, lightening));
        });
        MeshData mesh = shape.ToMesh();
        mesh.inverseBindPoses = bindPoses;
        return std::make_shared<const MeshData>(std::move(mesh));
    };
    // Simplify changes the shape in place. Braces evaluate their elements from left to right, so
    // the detailed form has copied the shape before that happens.
    return {finish(Shape(inside).Add(details)), {{finish(inside.Simplify(Tolerance)), FromOutside}}};
}

MeshData LookoutMesh(const Blueprint& vehicle, std::size_t index) {
    Shape lookout = vehicle.lookouts.at(index);
    AddDust(WearEdges(lookout), vehicle.places.bounds.max.y).ProjectUv(SkinTile);
    return lookout.BakeOcclusion({.reach = 0.2f, .strength = 0.5f}).ToMesh();
}

MeshData TrackMesh(const Blueprint& vehicle, const Track& track) {
    MeshData mesh = track.links.ToMesh();
    // Bone 0 of this mesh stays at rest, and the ground bones follow from 1 in the order of
    // groundBones.
    mesh.inverseBindPoses = {Mat4(1)};
    for (const int bone : track.groundBones) {
        mesh.inverseBindPoses.push_back(Compose(-vehicle.bones[bone].position, Quat()));
    }
    // The links have the bone numbers of the vehicle. This mesh has only some of the bones, with new numbers.
    for (BoneWeights& skin : mesh.skin) {
        // With the ground bones 4, 5 and 6, bone 5 becomes 2, and a bone that is not in the list
        // becomes 0. Just the first bone of each point is renumbered, so links must hang on one
        // bone each.
        const auto ground = std::ranges::find(track.groundBones, skin.bones[0]);
        skin.bones[0] =
            static_cast<std::uint8_t>(ground == track.groundBones.end() ? 0 : ground - track.groundBones.begin() + 1);
    }
    return mesh;
}

// Places tufts of leaves on the hull as camouflage. Nothing here is random between runs, so a
// vehicle gets the same branches each time.
Shape Branches(const Blueprint& vehicle) {
    constexpr int Most = 9;
    constexpr float Apart = 0.75f;       // m
    constexpr float LowestShare = 0.4f;  // of the vehicle's height
    const VehiclePlaces& places = vehicle.places;
    // Keeps clear a strip 1.2 m wide ahead of the driver, and 1.3 m round each gun's ring. Heights
    // are ignored. Without seats there is no strip.
    const auto isFree = [&](Vec3 point) {
        const bool blocksDriver = !places.seats.empty() && point.z > places.seats.front().pose.position.z &&
                                  std::abs(point.x - places.seats.front().pose.position.x) < 0.6f;
        const bool blocksGun = std::ranges::any_of(places.stations, [&](const StationPlace& station) {
            return glm::distance(XZ(point), XZ(station.ring)) < 1.3f;
        });
        return !blocksDriver && !blocksGun;
    };
    std::vector<Vec3> feet;
    const Shape& hull = vehicle.bones[HullBone].shape;
    for (const Shape::Face& face : hull.faces) {
        const Vec3 foot = hull.points[face.corners[0].point].position;
        // Takes the first fitting corners in the order of the faces. They must be painted, look up
        // within about 37 degrees, lie above 0.4 of the height, and keep their distance from the
        // feet already chosen. A hull with few such faces gets fewer branches, or none.
        if (feet.size() < Most && hull.Normal(face).y > 0.8f && face.corners[0].color.a > 0 &&
            foot.y > places.bounds.max.y * LowestShare && isFree(foot) &&
            std::ranges::all_of(feet, [&](Vec3 other) { return glm::distance(foot, other) > Apart; })) {
            feet.push_back(foot);
        }
    }

    constexpr int Leaves = 6;
    Shape branches;
    for (std::size_t index = 0; index < feet.size(); ++index) {
        for (int leaf = 0; leaf < Leaves; ++leaf) {
            // The salt gives each property of a leaf its own value, so that length, colour and
            // tilt do not vary together.
            const auto random = [&](int salt) { return HashToUnit(static_cast<int>(index), leaf, salt); };
            const float length = 0.24f + 0.22f * random(1);
            const Shape blade =
                Polygon({{0, 0, 0}, {0.07f, length * 0.55f, 0.02f}, {0, length, 0.09f}, {-0.07f, length * 0.5f, 0.02f}})
                    .TwoSided()
                    .Paint(Lerp(Color::Hex(0x3B4A26), Color::Hex(0x5F6B36), random(2)))
                    .Rotate({25 + 45 * random(3), 360 * random(4), 0});
            // Sinks the foot by 2 cm, so that a tilted leaf does not hover over the surface.
            branches.Add(Shape(blade).Move(feet[index] - Vec3(0, 0.02f, 0)));
        }
    }
    return branches;
}

MeshData BladeMesh(const Rotor& rotor) {
    // The blade lies along z with the rotor's axis at the origin. The pale band begins at 0.93 of
    // the radius, so a radius of 8 m gives a band from 7.44 to 8. The radius must be above about
    // 0.75 m, or the band would start inside the root.
    constexpr float Root = 0.7f;  // m from the axis
    const float half = rotor.chord / 2;
    const float thickness = rotor.chord * 0.12f;
    // The tip has a pale band, by which ground crews see it.
    const float tip = rotor.place.radius * 0.93f;
    Shape blade = BoxBetween({-half, -thickness / 2, Root}, {half, thickness / 2, tip}).Paint(Plain(0x303235));
    blade.Add(
        BoxBetween({-half, -thickness / 2, tip}, {half, thickness / 2, rotor.place.radius}).Paint(Plain(0xB79B3A)));
    return blade.ToMesh();
}

MeshData RotorDiscMesh(const Rotor& rotor) {
    constexpr int Sides = 8;
    const float radius = rotor.place.radius;
    const float around = radius / std::cos(Pi / Sides);  // encloses the round disc that the texture shows
    // The octagon's corners lie at 1.08 times the radius, but the coordinates are scaled by the
    // radius itself, so they can leave the range from 0 to 1. RotorBlurs turns repetition off for
    // its textures, or the opposite edge would appear there.
    return Polygon(Section(EllipseOutline(Vec2(around), Sides), Along::Y, {}))
        .TwoSided()
        .MapUv([&](Vec3 at) { return Vec2(0.5f) + Vec2(at.x, at.z) / (2 * radius); })
        .ToMesh();
}

MeshData OrdnanceMesh(float length, float radius) {
    const float half = length / 2;
    // The profile is drawn upright and then laid along z, with the nose in front. It narrows to
    // half the radius over the last 2.5 radii, so the length must exceed that.
    Shape ordnance =
        Lathe({{radius, -half}, {radius, half - 2.5f * radius}, {radius * 0.5f, half}}, 7).Rotate(Vec3(90, 0, 0));
    ordnance.Paint(Plain(0x4C5243));
    if (length > 1) {
        // Long ordnance gets four fins at the tail. Each starts at the axis and reaches 2.4 radii,
        // so 1.4 radii stand out of the body.
        ordnance.Add(BoxBetween({0, -0.01f, -half}, {2.4f * radius, 0.01f, -half + 0.22f})
                         .RepeatAround(4, Along::Z)
                         .Paint(Plain(0x6B6F60)));
    }
    return ordnance.ToMesh();
}

MeshData FlagMesh() {
    constexpr Vec2 Size{0.66f, 0.44f};  // m
    constexpr int Columns = 6;
    std::vector<Path> rows;
    // The flag's upper corner at the mast is the origin. Rows go from the bottom to the top, and
    // columns from the mast backwards.
    for (const float drop : {1.0f, 0.5f, 0.0f}) {
        Path& row = rows.emplace_back();
        for (int column = 0; column <= Columns; ++column) {
            row.emplace_back(0, -drop * Size.y, -Size.x * static_cast<float>(column) / Columns);
        }
    }
    const Shape flying = Sheet(rows).Smooth().MapUv([&](Vec3 at) { return Vec2(-at.z / Size.x, -at.y / Size.y); });
    // A hanging flag falls together in folds below its upper corner.
    const Shape hanging = Shape(flying).Deform([&](Vec3 at) {
        // The share of the way from the mast to the free edge. At the free edge the cloth drops by
        // 0.34 m and lies 0.19 m behind the mast instead of 0.66.
        const float along = -at.z / Size.x;
        const float fold = 0.045f * std::sin(along * 9);
        return Vec3(fold, at.y - 0.34f * along, -0.03f - 0.16f * along);
    });
    // The hanging flag is passed as a second shape to blend towards. It is a deformed copy, so its
    // points match those of the flying one.
    return flying.ToMesh(std::span(&hanging, 1));
}

MaterialRef SkinMaterial(const std::string& camouflage, Color factoryPaint) {
    const bool isFactory = camouflage == FactorySkin;
    // The name is also the key of the cache. Factory paint adds its colour, so each paint gets its
    // own material, while a camouflage is shared whatever the factory paint is.
    const std::string name = "Vehicle " + camouflage + (isFactory ? " " + factoryPaint.ToHex() : "");
    return Cached<Material>(name, [&] {
        // Captures copies, because the texture calls it later, when the arguments of this function
        // are gone.
        const auto paint = [=] {
            return isFactory ? PaintFactory(factoryPaint) : PaintCamouflage(camouflage, SkinPixels);
        };
        return Material(name)
            .Alias("Texture2D_70DA62D3", MaterialProperty::BaseMap)
            .Alias("Enable_Specular", MaterialProperty::Gloss)
            .SetTexture(MaterialProperty::BaseMap, Texture::Lazy(name, glm::ivec2(SkinPixels), paint))
            .SetFloat(MaterialProperty::Gloss, 0.24f)
            .SetFloat(MaterialProperty::NightRelief, NightRelief);
    });
}

// Does the slow work before the skin is needed. For factory paint that is the weathering, which
// all colours share. For a camouflage, asking for the pixels makes the lazy texture paint them
// now.
void PrepareSkin(const std::string& camouflage, Color factoryPaint) {
    if (camouflage == FactorySkin) {
        Weathering();
    } else {
        SkinMaterial(camouflage, factoryPaint)->GetTexture(MaterialProperty::BaseMap)->Pixels();
    }
}

MaterialRef GlassMaterial() {
    return Cached<Material>("Vehicle glass", [] {
        return Material("Vehicle glass", Shading::Lit, Blending::Alpha)
            .SetColor(MaterialProperty::BaseColor, Color::Hex(0x1E2A2C, 0.5f))
            .SetFloat(MaterialProperty::Gloss, 1);
    });
}

MaterialRef RotorDiscMaterial() {
    return Cached<Material>("Rotor disc", [] {
        return Material("Rotor disc", Shading::Lit, Blending::Alpha)
            .Alias("_MainTex", MaterialProperty::BaseMap)
            .SetTexture(MaterialProperty::BaseMap, RotorBlurs().back());
    });
}

MaterialRef TrackMaterial() {
    constexpr glm::ivec2 Pixels{256, 128};
    constexpr int Links = 4;
    return Cached<Material>("Vehicle track", [&] {
        const auto paint = [=] {
            constexpr Color Pin = Color::Hex(0x4B4743);
            constexpr Color Pad = Color::Hex(0x2B2A2A);
            constexpr Color Gap = Color::Hex(0x131314);
            constexpr Color Mud = Color::Hex(0x6B5F4C);
            Image links(Pixels.x, Pixels.y, Color32::From(Pin));
            Painter painter(links);
            for (int link = 0; link < Links; ++link) {
                // Each link takes a quarter of the picture. Its gap and pads end at 0.22, which
                // leaves 0.03 of bare pin colour before the next link.
                const float left = static_cast<float>(link) / Links;
                painter.Use(Gap).Rectangle({left, 0}, {left + 0.03f, 1});
                painter.Use(Pad).Rectangle({left + 0.06f, 0.05f}, {left + 0.22f, 0.34f}, 0.02f);
                painter.Rectangle({left + 0.06f, 0.41f}, {left + 0.22f, 0.7f}, 0.02f);
                painter.Use(Gap).Disc({left + 0.14f, 0.88f}, 0.03f);
            }
            // Mud comes last, so that it covers pads, gaps and pins alike.
            painter.Shade([&](Vec2 uv) { return Mud.WithAlpha(0.28f + 0.35f * TilingNoise(uv, {9, 5}, 3, 4)); });
            return links;
        };
        return Material("Vehicle track")
            .SetTexture(MaterialProperty::BaseMap, Texture::Lazy("Vehicle track", Pixels, paint))
            .SetFloat(MaterialProperty::Gloss, 0.2f)
            .SetFloat(MaterialProperty::NightRelief, NightRelief);
    });
}

MaterialRef LampMaterial(const std::string& name, Color tint) {
    // The name alone is the key, so a second call with the same name and another tint returns the
    // first material. Blending adds light, and the base colour is black, so the lamp shows by its
    // emission.
    return Cached<Material>(name, [&] {
        return Material(name, Shading::Lit, Blending::Additive)
            .Alias("Color_F3342F14", MaterialProperty::EmissionColor)
            .SetColor(MaterialProperty::BaseColor, Colors::Black)
            .SetColor(MaterialProperty::EmissionTint, tint);
    });
}

MaterialRef DialMaterial() {
    return Cached<Material>("Dials", [] {
        const TextureRef marks = Texture::Lazy("Instruments", InstrumentPixels, PaintInstruments, {.repeats = false});
        return Material("Dials", Shading::Lit, Blending::Alpha)
            .Alias("_EMISSION", MaterialProperty::Emission)
            .SetTexture(MaterialProperty::BaseMap, marks)
            .SetColor(MaterialProperty::EmissionColor, Color::Hex(0x3A4634))
            .SetFloat(MaterialProperty::Emission, 0);
    });
}

MaterialRef FlagPaintMaterial() {
    return Cached<Material>("VehicleFlag", [] {
        constexpr Color Faded{0.8f, 0.8f, 0.77f};
        return Material::AtlasCell("VehicleFlag", {FlagAtlas(), {FlagAtlasColumns, FlagAtlasRows}, "_FlagIndex"})
            .SetColor(MaterialProperty::BaseColor, Faded);
    });
}

MaterialRef FlagClothMaterial() {
    return Cached<Material>("VehicleFlagCloth", [] {
        // The cloth is a single sheet and is seen from both sides.
        return Material::AtlasCell("VehicleFlagCloth", {FlagAtlas(), {FlagAtlasColumns, FlagAtlasRows}, "_FlagIndex"})
            .Alias("_Speed", MaterialProperty::WavePhase)
            .SetFloat(MaterialProperty::Wave, 0.05f)
            .SetTwoSided();
    });
}

}  // namespace Content::Vehicles

namespace Content {

TextureRef ScrapTexture() {
    constexpr int Pixels = 256;
    return Cached<Texture>("Scrap", [] {
        const auto paint = [] {
            Image scrap(Pixels, Pixels);
            Painter(scrap).Shade([](Vec2 uv) {
                constexpr Color Soot = Color::Hex(0x4A4744);
                constexpr Color Ash = Color::Hex(0xA39D93);
                constexpr Color Rust = Color::Hex(0xA2623A);
                const Color burnt = Lerp(Soot, Ash, 0.45f + 0.9f * TilingNoise(uv, {5, 5}, 4, 21));
                // A second noise decides where rust covers the burnt metal: none below 0.05, and
                // all of it above 0.3.
                return Lerp(burnt, Rust, SmoothStep(0.05f, 0.3f, TilingNoise(uv, {4, 4}, 4, 33)));
            });
            return scrap;
        };
        return Texture::Lazy("Scrap", glm::ivec2(Pixels), paint);
    });
}

const std::vector<TextureRef>& RotorBlurs() {
    constexpr int Pixels = 256;
    constexpr int Count = 4;
    // Returns a reference into the cache, which must keep the list alive, because the pointer
    // itself is gone after this line.
    return *Cached<std::vector<TextureRef>>("Rotor blurs", [] {
        std::vector<TextureRef> blurs;
        for (int blur = 0; blur < Count; ++blur) {
            // Each blade leaves a blurred trail. The trails merge as the rotor speeds up.
            const float speed = static_cast<float>(blur) / (Count - 1);
            const auto paint = [=] {
                Image disc(Pixels, Pixels);
                Painter(disc).Shade([=](Vec2 uv) {
                    constexpr Color Blade = Color::Hex(0x101214);
                    const Vec2 away = (uv - 0.5f) * 2.0f;
                    const float distance = glm::length(away);
                    // Turns the angle into a range from -2 to 2, so each whole step is a quarter
                    // turn and the rotor appears to have four blades.
                    const float sector = std::atan2(-away.y, away.x) * 2 / Pi;
                    const float behind = sector - std::floor(sector);  // 0 at a blade, up to 1 at the next one
                    // The trail rises over the first 0.08 behind a blade and then fades. Halfway
                    // to the next blade, a power of 12 leaves almost nothing, and the power of 6
                    // at full speed about 0.016, so trails grow longer.
                    const float tail = SmoothStep(0, 0.08f, behind) * std::pow(1 - behind, Lerp(12, 6, speed));
                    // At full speed the disc is a soft shade with traces of the blades. It has no sharp edge, which
                    // would look like a hoop.
                    const float opacity = Lerp(2.2f * tail, 0.25f + 0.7f * tail, speed) *
                                          SmoothStep(0.985f, 0.92f, distance) * SmoothStep(0.04f, 0.14f, distance);
                    return Blade.WithAlpha(opacity);
                });
                return disc;
            };
            const std::string name = "Rotor blur " + std::to_string(blur);
            blurs.push_back(Texture::Lazy(name, glm::ivec2(Pixels), paint, {.repeats = false}));
        }
        return blurs;
    });
}

}  // namespace Content
