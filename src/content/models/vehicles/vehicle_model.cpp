/*
 * Turns a vehicle item into a tree of entities and a VehicleModel that points into it. A build
 * first draws a Blueprint of shapes and measurements; Assembly then creates the entities and gives
 * their renderers sources, which make meshes from the blueprint on first use and cache them by
 * name. Those sources share ownership of the blueprint, so it outlives the build. PlacesOf caches
 * just the measurements, PrepareVehicle runs the main sources ahead of time under the same names,
 * and AddVehicleColliders needs a model whose stations are already built.
 */
#include "content/models/vehicles/vehicle_model.h"

#include <fmt/format.h>

#include "content/models/vehicles/families.h"
#include "content/models/vehicles/finish.h"
#include "content/pictures/badges.h"
#include "engine/core/cache.h"
#include "engine/mesh/primitives.h"
#include "engine/physics/collider.h"
#include "engine/physics/collision_geometry.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/scene/entity.h"
#include "game/base/framework/game_layers.h"
#include "rules/catalogue.h"

namespace Content {

using namespace Kestrum::Morvask2::Item;

using Vehicles::Blueprint;

namespace {

constexpr float InsideDrawDistance = 20;    ///< m; with a shorter one, the glass would show an empty cabin
constexpr float DialDrawDistance = 5;       ///< m; only people in or beside the cabin can read the dials
constexpr float InsigniaDrawDistance = 20;  ///< m

// Begins the cache names of everything that is particular to one vehicle. Two items of the same
// kind with the same id would therefore share their meshes and places, whatever else differs
// between them.
std::string KeyOf(const VehicleItem& vehicle) {
    return fmt::format("{}/{}", vehicle.IsHelicopter() ? "helicopters" : "vehicles", vehicle.id);
}

/// The shapes of a vehicle, kept only until their meshes are made. Drawing them again takes less than a millisecond.
using BlueprintRef = std::shared_ptr<const Blueprint>;

// Draws the vehicle afresh at each call; nothing is cached here. AttachTail runs before the
// measuring, so the bounds take in the shapes as it leaves them. The bounds grow by the shapes of
// the bones and by the track links, and AddLights later reads the nose of the vehicle from them.
BlueprintRef BlueprintOf(const VehicleItem& vehicle) {
    const auto blueprint = std::make_shared<Blueprint>(Vehicles::Draw(vehicle));
    blueprint->AttachTail();
    Bounds& bounds = blueprint->places.bounds;
    for (const Vehicles::Bone& bone : blueprint->bones) {
        bounds.Add(bone.shape.ComputeBounds());
    }
    for (const Vehicles::Track& track : blueprint->tracks) {
        bounds.Add(track.links.ComputeBounds());
    }
    return blueprint;
}

/// Returns the panes and, outside them, larger copies. The copies overlap, so that they keep the sun off the frames
/// too.
Shape BlindsFor(const Shape& panes) {
    constexpr float Outward = 0.06f;  // m
    constexpr float Overlap = 0.25f;
    Shape outer = Shape(panes).Inflate(Outward);
    for (const Shape::Face& face : outer.faces) {
        Vec3 middle{};
        for (const Shape::Corner& corner : face.Corners()) {
            // The middle is complete before the next loop moves a corner. Moving corners while
            // still averaging would shift the middle and skew the pane.
            middle += outer.points[corner.point].position / static_cast<float>(face.cornerCount);
        }
        for (const Shape::Corner& corner : face.Corners()) {
            Vec3& position = outer.points[corner.point].position;
            // The step is normalized, so each corner moves 0.25 m whatever the size of the pane.
            // In a pane 1 m square, a corner goes from 0.71 m to 0.96 m from the middle, and the
            // side grows to about 1.35 m.
            position += Overlap * Normalized(position - middle);
        }
    }
    return Shape(panes).Add(outer);
}

using MeshSource = std::function<MeshForms()>;

/// Makes a mesh when it is first needed, on any thread, and shares it with the whole process.
template <class Build>
MeshSource Deferred(std::string name, Build build) {
    // The name alone identifies the mesh: a second source with the same name gets the first one's
    // mesh, even if its `build` would make another. So the name has to contain whatever the shape
    // depends on. The far form stays empty.
    return [name = std::move(name), build = std::move(build)] { return MeshForms{Cached<MeshData>(name, build), {}}; };
}

MeshSource DeferredForms(std::string name, const BlueprintRef& blueprint, MeshForms (*build)(const Blueprint&)) {
    // Holds the blueprint by shared pointer, because the source may run long after the build has
    // ended. Both forms are cached together under one name, so they always come from the same
    // drawing.
    return [name = std::move(name), blueprint, build] {
        return *Cached<MeshForms>(name, [&] { return build(*blueprint); });
    };
}

// AddBody and PrepareVehicle both come through here, which keeps their cache names equal. If one
// of them spelled the name itself and differed, the prepared mesh would be made a second time.
MeshSource BodyOf(const VehicleItem& vehicle, const BlueprintRef& blueprint) {
    return DeferredForms(KeyOf(vehicle) + "/body", blueprint, Vehicles::BodyForms);
}

MeshSource InsideOf(const VehicleItem& vehicle, const BlueprintRef& blueprint) {
    return DeferredForms(KeyOf(vehicle) + "/inside", blueprint, Vehicles::InsideForms);
}

// The index is part of the name, as in "lookout 0" and "lookout 1". Without it, all lookouts of a
// vehicle would show the first mesh that was made.
MeshSource LookoutOf(const VehicleItem& vehicle, const BlueprintRef& blueprint, std::size_t index) {
    return Deferred(fmt::format("{}/lookout {}", KeyOf(vehicle), index),
                    [blueprint, index] { return Vehicles::LookoutMesh(*blueprint, index); });
}

/// Builds one vehicle's model.
class Assembly {
public:
    // Sets up the branches that the later steps hang their parts on: Model holds Meshes, and
    // Meshes holds Body and Window. Ordnance, glass and insignia go under Window, while the hull
    // and the lookouts go under Body.
    Assembly(Entity& root, const VehicleItem& vehicle)
        : vehicle(vehicle),
          drawing(BlueprintOf(vehicle)),
          blueprint(*drawing),
          places(blueprint.places),
          key(KeyOf(vehicle)) {
        model.root = root;
        model.model = root.AddChild("Model");
        model.meshes = model.model->AddChild("Meshes");
        model.body = model.meshes->AddChild("Body");
        model.window = model.meshes->AddChild("Window");
    }

    // Meant to run once for each Assembly, since a second call would add every entity again.
    // AddBody also fills the bones, stations, tail and rotors, all from one list of bones that
    // exists only during that step.
    VehicleModel Build() {
        AddBody();
        AddInside();
        AddInsignia();
        AddAttachments();
        AddLights();
        AddCrewPlaces();
        AddPoints();
        return model;
    }

private:
    /// Returns a pointer to a part of the blueprint that keeps the whole blueprint alive.
    template <class Part>
    std::shared_ptr<const Part> Kept(const Part& part) const {
        // Uses the aliasing constructor of shared_ptr: the result points to the part but counts as
        // an owner of `drawing`. The part must therefore lie inside this blueprint, or nothing
        // would keep it alive.
        return {drawing, &part};
    }

    /// A rigid mesh that is made when it is first drawn.
    MeshRenderer& AddMesh(Entity& entity, std::string_view part, MaterialRef material, const Shape& shape) {
        MeshRenderer& renderer = entity.Add<MeshRenderer>(nullptr, std::move(material));
        renderer.shadows = Shadows::Off;
        // `part` completes the cache name, so it must be unique within the vehicle. That is why a
        // hub is passed as "MainRotor hub" or "TailRotor hub" and not simply as "hub".
        renderer.supplyMeshes =
            Deferred(fmt::format("{}/{}", key, part), [shape = Kept(shape)] { return shape->ToMesh(); });
        return renderer;
    }

    void AddBody() {
        std::vector<Ref<Entity>> bones{model.model};
        Entity& frame = model.model->AddChild("Frame");
        // Bone 0 is the hull, for which the model entity already stands in the list. The loop
        // looks parents up in the list it is filling, so a parent must come before its children in
        // the blueprint. Bones of the hull hang from Frame, not from the model itself.
        for (std::size_t index = 1; index < blueprint.bones.size(); ++index) {
            const Vehicles::Bone& bone = blueprint.bones[index];
            Entity& parent = bone.parent == Vehicles::HullBone ? frame : *bones[bone.parent];
            // Blueprint positions are measured from the vehicle's origin, so the parent's is
            // subtracted to get a local one. A ring at a height of 1.8 m with a cradle at 2.1 m
            // puts the cradle 0.3 m above its parent.
            bones.emplace_back(
                parent.AddChild(fmt::format("Bone {}", index))
                    .SetLocalPose(bone.position - blueprint.bones[bone.parent].position, Euler(0, bone.bearing, 0)));
        }
        for (const int bone : blueprint.wheelBones) {
            model.wheels.push_back(bones[bone]);
        }
        for (const Vehicles::GearLeg& leg : blueprint.gear) {
            const Pose standing{blueprint.bones[leg.bone].position, Quat()};
            // `leg.folded` is a movement from the standing pose, not a pose of its own. A leg that
            // stands at a height of 0.5 m and folds by 0.4 m ends at 0.9 m.
            model.gear.push_back({bones[leg.bone], standing, standing * leg.folded});
        }
        AddTracks(bones);
        AddStations(bones);
        // Has to follow AddStations and precede the copy into `body.bones`. The stations then keep
        // the barrel bones that aim, while the hull's mesh is bound to the new children that can
        // be hidden.
        LetBarrelsHide(bones);

        for (const VehicleAttachmentItem& attachment : vehicle.attachments) {
            if (attachment.attachmentType == VehicleAttachmentType::Skin) {
                model.skins.push_back(
                    {attachment.id, Vehicles::SkinMaterial(attachment.camouflage, blueprint.factoryPaint)});
            }
        }
        SkinnedMeshRenderer& body = model.body->AddChild("Hull").Add<SkinnedMeshRenderer>(
            nullptr, Vehicles::SkinMaterial("factory", blueprint.factoryPaint));
        body.bones = bones;
        model.scrap.emplace_back(body);
        body.supplyMeshes = BodyOf(vehicle, drawing);
        // Must be set before AddRotors, which dereferences `model.tail` for each rotor that sits
        // on the tail.
        if (blueprint.tailBone) {
            model.tail = bones[*blueprint.tailBone]->SetName("Tail");
        }
        AddRotors();
        AddLookouts();
    }

    /// Adds the lookouts. Each is drawn only for a camera within its bounds.
    void AddLookouts() {
        for (std::size_t index = 0; index < blueprint.lookouts.size(); ++index) {
            MeshRenderer& lookout = model.body->AddChild("Lookout").Add<MeshRenderer>(
                nullptr, Vehicles::SkinMaterial("factory", blueprint.factoryPaint));
            lookout.shadows = Shadows::Off;
            // Zero together with Shadows::Off is the mark by which KeepDetail recognizes a lookout
            // and leaves it alone. Changing either value here would make lookouts visible from any
            // distance on a stage.
            lookout.drawDistance = 0;
            lookout.supplyMeshes = LookoutOf(vehicle, drawing, index);
            model.scrap.emplace_back(lookout);
        }
    }

    void AddRotors() {
        if (blueprint.rotors.empty()) {
            return;
        }
        // All blades share one mesh, so that they are drawn together.
        const Vehicles::Rotor& pattern = blueprint.rotors.front();
        const MeshSource blade =
            Deferred(key + "/blade", [pattern = Kept(pattern)] { return Vehicles::BladeMesh(*pattern); });
        for (const Vehicles::Rotor& rotor : blueprint.rotors) {
            // The last rotor in the blueprint counts as the tail rotor, so the order of the list
            // matters. The comparison of addresses works because the loop refers to the elements
            // themselves. AddVehicleColliders names its solids by the same rule.
            const std::string name = &rotor == &blueprint.rotors.back() ? "TailRotor" : "MainRotor";
            Entity& parent = rotor.isOnTail ? *model.tail : *model.model;
            // The hub is measured from the vehicle's origin, but a rotor on the tail hangs from
            // the tail's bone. With the hub at z = -5 and the tail's root at z = -3, the local z
            // is -2.
            const Vec3 parentPlace = rotor.isOnTail ? blueprint.tailRoot : Vec3(0);
            RotorModel made{.isUpright = rotor.place.isUpright};
            Entity& entity = parent.AddChild(name).SetLocalPosition(rotor.place.hub - parentPlace);
            made.rotor = entity;
            if (!rotor.hub.faces.empty()) {
                MeshRenderer& hub = AddMesh(entity.AddChild("Hub"), name + " hub", Material::Default(), rotor.hub);
                hub.drawDistance = Vehicles::MiddleRange;
                model.scrap.emplace_back(hub);
            }
            // The shared mesh has the size of the first rotor's blade, so other rotors scale it.
            // For a pattern of chord 0.4 and radius 6, a rotor of chord 0.2 and radius 0.9 gets a
            // width of 0.5 and a length of 0.15. The first rotor gets 1 for both. Its chord and
            // radius must not be zero.
            const float width = rotor.chord / pattern.chord;
            const float length = rotor.place.radius / pattern.place.radius;
            for (int index = 0; index < rotor.place.blades; ++index) {
                const float angle = 360.0f * static_cast<float>(index) / static_cast<float>(rotor.place.blades);
                // Spreads the blades: around x on an upright rotor, and around y on a level one.
                const Quat around = rotor.place.isUpright ? Euler(angle, 0, 0) * Euler(0, 0, 90) : Euler(0, angle, 0);
                // The turn sits on the pivot and the scale on a child, so `made.blades` holds
                // entities without a scale. Code that moves a blade can rotate its pivot without
                // distorting the mesh.
                Entity& pivot = entity.AddChild(fmt::format("Blade {}", index)).SetLocalRotation(around);
                MeshRenderer& renderer =
                    pivot.AddChild("Mesh").SetLocalScale({width, width, length}).Add<MeshRenderer>();
                renderer.supplyMeshes = blade;
                renderer.shadowDistance = Vehicles::FarRange;
                if (rotor.place.isUpright) {
                    renderer.drawDistance = Vehicles::FarRange;
                }
                model.scrap.emplace_back(renderer);
                made.blades.emplace_back(pivot);
            }
            Entity& disc = entity.AddChild("Blur").SetActive(false);
            MeshRenderer& blur = disc.Add<MeshRenderer>(nullptr, Vehicles::RotorDiscMaterial());
            if (rotor.place.isUpright) {
                disc.SetLocalRotation(Euler(0, 0, 90));
                blur.drawDistance = Vehicles::FarRange;
            }
            blur.shadows = Shadows::Off;
            blur.supplyMeshes =
                Deferred(key + "/" + name + " blur", [rotor = Kept(rotor)] { return Vehicles::RotorDiscMesh(*rotor); });
            made.disc = disc;
            model.rotors.push_back(std::move(made));
        }
    }

    void AddTracks(const std::vector<Ref<Entity>>& bones) {
        for (const Vehicles::Track& track : blueprint.tracks) {
            TrackModel& made = model.tracks.emplace_back();
            const std::string name = fmt::format("Track {}", model.tracks.size() - 1);
            SkinnedMeshRenderer& links =
                model.model->AddChild(name).Add<SkinnedMeshRenderer>(nullptr, Vehicles::TrackMaterial());
            links.shadows = Shadows::Off;
            links.drawDistance = Vehicles::FarRange;
            // The model comes first as the bone for whatever does not follow a wheel, so the
            // ground bones start at index 1. `made.bones` leaves the model out: its entry 0 is
            // entry 1 of `links.bones`. The order has to match the bone numbers in the track's
            // mesh.
            links.bones = {model.model};
            for (const int bone : track.groundBones) {
                made.bones.push_back(links.bones.emplace_back(bones[bone]));
            }
            // These bones are only listed for the model. They are not bound to the links, so
            // turning them does not bend the track.
            for (const int bone : track.gearBones) {
                made.gears.push_back(bones[bone]);
            }
            links.supplyMeshes = Deferred(key + "/" + name, [track = Kept(track), whole = drawing] {
                return Vehicles::TrackMesh(*whole, *track);
            });
            made.links = links;
            model.scrap.emplace_back(links);
        }
    }

    // The muzzle hangs from the barrel, so it follows the barrel's own movement, while the sight
    // hangs from the cradle and does not. The muzzle's offset is nevertheless measured from the
    // cradle, which fits as long as the barrel's bone rests at the cradle's place.
    static StationModel BuildStation(const std::vector<Ref<Entity>>& bones, const Vehicles::Station& station,
                                     const StationPlace& place) {
        Entity& cradle = *bones[station.cradle];
        return {.ring = bones[station.ring],
                .cradle = cradle,
                .barrel = bones[station.barrel],
                .muzzle = bones[station.barrel]->AddChild("Muzzle").SetLocalPosition(place.muzzle - place.cradle),
                .sight = cradle.AddChild("Sight").SetLocalPosition(place.sight - place.cradle)};
    }

    void AddStations(const std::vector<Ref<Entity>>& bones) {
        // The two lists run in parallel: entry n of the places and entry n of the bones describe
        // the same station. A chin gun likewise needs both its bones and its place, since the
        // place is dereferenced without a test.
        for (std::size_t index = 0; index < places.stations.size(); ++index) {
            model.stations.push_back(BuildStation(bones, blueprint.stationBones[index], places.stations[index]));
        }
        if (blueprint.chinGunBones) {
            model.chinGun = BuildStation(bones, *blueprint.chinGunBones, *places.chinGun);
        }
    }

    /// Lists the barrels that are hidden from a driver under armour. He sits below the gun, and its barrel would cover
    /// his view.
    void LetBarrelsHide(std::vector<Ref<Entity>>& bones) {
        if (places.seats.front().sight) {
            for (const Vehicles::Station& station : blueprint.stationBones) {
                // A reference into the list, so the assignment below replaces the bone that the
                // hull's mesh will use. The new child sits exactly on the barrel and moves with
                // it, but hiding it leaves the barrel and its muzzle active.
                Ref<Entity>& barrel = bones[station.barrel];
                barrel = model.hiddenFromDriver.emplace_back(barrel->AddChild("Shape"));
            }
        }
    }

    void AddInside() {
        if (!blueprint.panes.faces.empty()) {
            AddMesh(model.window->AddChild("Glass"), "glass", Vehicles::GlassMaterial(), blueprint.panes).drawDistance =
                Vehicles::MiddleRange;
        }

        Entity& inside = model.model->AddChild("Inside");
        // Slot 0 is the cabin and slot 1 the steering wheel. Without controls, slot 1 stays on the
        // cabin itself, so the needles begin at slot 2 either way and the bone numbers in the mesh
        // stay valid.
        std::vector<Ref<Entity>> bones{inside, inside};
        if (const std::optional<ControlsPlace>& controls = places.controls) {
            Entity& wheel = inside.AddChild("SteeringWheel");
            wheel.SetLocalPose(controls->wheel.position, controls->wheel.rotation);
            bones.back() = wheel;
            model.steeringWheel = wheel;
            for (const std::size_t side : {0, 1}) {
                constexpr std::array HandNames{"Left Hand IK", "Right Hand IK"};
                constexpr std::array ElbowNames{"Left Elbow", "Right Elbow"};
                // A pilot's left hand is not on the stick, but on a lever that stays where it is.
                const bool isOnWheel = side == 1 || !vehicle.IsHelicopter();
                // Hands are given relative to the wheel. A hand that hangs from the cabin needs
                // the wheel's pose applied first: with an unturned wheel at x = -0.4 and a hand
                // 0.2 to its left, the hand belongs at x = -0.6.
                const Pose hand = isOnWheel ? controls->hands[side] : controls->wheel * controls->hands[side];
                model.hands[side] =
                    (isOnWheel ? wheel : inside).AddChild(HandNames[side]).SetLocalPose(hand.position, hand.rotation);
                model.elbows[side] = inside.AddChild(ElbowNames[side]).SetLocalPosition(controls->elbows[side]);
            }
        }
        for (const Vehicles::Needle& needle : blueprint.speedNeedles) {
            Entity& entity = inside.AddChild("SpeedNeedle").SetLocalPose(needle.pivot.position, needle.pivot.rotation);
            model.speedNeedles.emplace_back(bones.emplace_back(entity));
        }
        // A first seat with a sight means a driver under armour, the same test as in
        // LetBarrelsHide. Such a vehicle gets no cabin mesh and no blinds, but its wheel, hands
        // and needles still exist as entities.
        const bool isSeen = !places.seats.empty() && !places.seats.front().sight;
        if (isSeen) {
            SkinnedMeshRenderer& cabin =
                inside.Add<SkinnedMeshRenderer>(nullptr, Vehicles::SkinMaterial("factory", blueprint.factoryPaint));
            cabin.shadows = Shadows::Off;
            cabin.drawDistance = InsideDrawDistance;
            // Copies the list, so the wheel and all needles must be in it by now.
            cabin.bones = bones;
            cabin.supplyMeshes = InsideOf(vehicle, drawing);
            model.scrap.emplace_back(cabin);
            ShadeInside(inside);
        }
    }

    /// Keeps sunlight out of the cabin for those inside. Seen from so near, shadows would have edges like saw teeth.
    void ShadeInside(Entity& inside) {
        if (blueprint.panes.faces.empty()) {
            return;
        }
        MeshRenderer& blinds = inside.AddChild("Blinds").Add<MeshRenderer>();
        blinds.shadows = Shadows::Only;
        blinds.drawDistance = 0;  // draws them only for a camera within their bounds
        blinds.supplyMeshes =
            Deferred(key + "/blinds", [panes = Kept(blueprint.panes)] { return BlindsFor(*panes).ToMesh(); });
    }

    void AddInsignia() {
        if (!blueprint.flagPatches.faces.empty()) {
            AddMesh(model.window->AddChild("Flag"), "flag patches", Vehicles::FlagPaintMaterial(),
                    blueprint.flagPatches)
                .drawDistance = InsigniaDrawDistance;
        }
        if (!blueprint.badgePatches.faces.empty()) {
            AddMesh(model.window->AddChild("Badge"), "badge patches", BadgePatchMaterial(), blueprint.badgePatches)
                .drawDistance = InsigniaDrawDistance;
        }
    }

    void AddAttachments() {
        Entity& attachments = model.meshes->AddChild("Attachments");
        for (const VehicleAttachmentItem& attachment : vehicle.attachments) {
            if (attachment.attachmentType != VehicleAttachmentType::Flag) {
                continue;
            }
            // A flag of shape "none" still gets an entity and an entry in `model.flags`, only
            // without cloth. Its id can then be looked up like any other.
            Entity& flag = attachments.AddChild(fmt::format("{}-{}", attachment.id, attachment.shape)).SetActive(false);
            model.flags.push_back({attachment.id, flag});
            if (attachment.shape != "none") {
                SkinnedMeshRenderer& cloth = flag.AddChild("Cloth")
                                                 .SetLocalPosition(blueprint.mastTop)
                                                 .Add<SkinnedMeshRenderer>(nullptr, Vehicles::FlagClothMaterial());
                cloth.shadows = Shadows::Off;
                // The name contains no vehicle, so one cloth mesh serves all vehicles. FlagMesh
                // must not depend on the vehicle for that to hold.
                cloth.supplyMeshes = Deferred("vehicles/flag", Vehicles::FlagMesh);
                constexpr float Hanging = 100;
                cloth.SetBlendShapeWeight(0, Hanging);
            }
        }
        model.props = model.meshes->AddChild("Props");
        for (const VehicleAttachmentItem& attachment : vehicle.attachments) {
            // Tests the camouflage whatever the type of the attachment. Several woodland
            // attachments each get their own entity, but they share one mesh, because its name
            // contains the vehicle and not the attachment.
            if (attachment.camouflage == "woodland") {
                Entity& branches = model.props->AddChild(std::to_string(attachment.id)).SetActive(false);
                MeshRenderer& renderer = branches.Add<MeshRenderer>();
                renderer.shadows = Shadows::Off;
                renderer.drawDistance = Vehicles::MiddleRange;
                renderer.supplyMeshes =
                    Deferred(key + "/branches", [whole = drawing] { return Vehicles::Branches(*whole).ToMesh(); });
            }
        }
    }

    // Needs `model.lights`, which AddLights creates first. A vehicle without such lamps gets an
    // empty reference, so users of the model must test it. The name also goes into the mesh's
    // cache name and the material.
    Ref<MeshRenderer> AddLamps(const char* name, Color tint, const Shape& shape) {
        if (shape.faces.empty()) {
            return {};
        }
        return AddMesh(model.lights->AddChild(name), name, Vehicles::LampMaterial(name, tint), shape);
    }

    void AddLights() {
        constexpr Color WarmWhite{1, 0.93f, 0.78f};
        constexpr Color Red{1, 0.1f, 0.06f};
        constexpr Color Amber{1, 0.5f, 0.08f};
        model.lights = model.model->AddChild("Lights");
        model.headLamps = AddLamps("HeadLamps", WarmWhite, blueprint.headLamps);
        model.brakeLamps = AddLamps("BrakeLamps", Red, blueprint.brakeLamps);
        model.leftSignals = AddLamps("LeftSignals", Amber, blueprint.leftSignals);
        model.rightSignals = AddLamps("RightSignals", Amber, blueprint.rightSignals);
        if (!blueprint.dials.faces.empty()) {
            MeshRenderer& dials =
                AddMesh(model.lights->AddChild("Dials"), "dials", Vehicles::DialMaterial(), blueprint.dials);
            dials.drawDistance = DialDrawDistance;
            model.dials = dials;
        }
        constexpr float Dip = 2;  // degrees
        Entity& beam = model.lights->AddChild("Beam").SetActive(false);
        const float nose = places.bounds.max.z;
        // The beam starts 0.9 m up and 0.1 m ahead of the foremost point of the bounds. Dipped by
        // 2 degrees, its middle meets level ground about 0.9 / tan 2° = 26 m ahead.
        beam.SetLocalPose({0, 0.9f, nose + 0.1f}, Euler(Dip, 0, 0));
        Light& light = beam.Add<Light>(Light::Kind::Spot, WarmWhite, 3.0f, 34.0f);
        light.coneAngle = 90;
        // The light fades from the middle of its cone. Otherwise it would begin with a hard corner on the ground.
        light.coneCore = 0;
        model.beam = light;
    }

    void AddCrewPlaces() {
        Entity& seats = model.root->AddChild("Seats");
        Entity& exits = model.root->AddChild("ExitPosition");
        for (const SeatPlace& seat : places.seats) {
            // The name is made before the seat is added, so the first is "Seat 0". A seat and its
            // exit share name and index, and both hang from the root instead of the model. An exit
            // has a position but no rotation.
            const std::string name = fmt::format("Seat {}", model.seats.size());
            model.seats.emplace_back(seats.AddChild(name).SetLocalPose(seat.pose.position, seat.pose.rotation));
            model.exits.emplace_back(exits.AddChild(name).SetLocalPosition(seat.exit));
        }
    }

    /// Adds rockets or missiles where they wait to be fired. When the vehicle explodes, they disappear with its
    /// windows.
    std::vector<Ref<Entity>> AddOrdnance(const char* name, const std::vector<Pose>& poses, float length, float radius) {
        std::vector<Ref<Entity>> entities;
        // The name leaves out the vehicle and the size, so all vehicles share one mesh for each
        // name. A second length or radius under the same name would have no effect once the first
        // mesh is cached.
        const MeshSource mesh =
            Deferred(fmt::format("vehicles/{}", name), [=] { return Vehicles::OrdnanceMesh(length, radius); });
        for (const Pose& pose : poses) {
            Entity& entity = model.window->AddChild(name).SetLocalPose(pose.position, pose.rotation);
            MeshRenderer& renderer = entity.Add<MeshRenderer>();
            renderer.supplyMeshes = mesh;
            renderer.shadows = Shadows::Off;
            renderer.drawDistance = InsigniaDrawDistance;
            entities.emplace_back(entity);
        }
        return entities;
    }

    void AddPoints() {
        model.rockets = AddOrdnance("Rocket", places.rockets, 0.3f, 0.04f);
        model.missiles = AddOrdnance("Missile", places.missiles, 1.5f, 0.085f);
        for (const Pose& exhaust : places.exhausts) {
            model.exhausts.emplace_back(
                model.model->AddChild("Exhaust").SetLocalPose(exhaust.position, exhaust.rotation));
        }
        model.engine = model.model->AddChild("Engine").SetLocalPosition(places.engine);
    }

    const VehicleItem& vehicle;
    // Must stay above `blueprint` and `places`. Members are initialized in the order of
    // declaration, and those two references point into the drawing that this one owns.
    BlueprintRef drawing;
    const Blueprint& blueprint;
    const VehiclePlaces& places;
    std::string key;
    VehicleModel model;
};

/// Low enough for wheels and tracks to pull a hull off an obstacle on which it is stuck.
constexpr float BellyFriction = 0.1f;

/// Whether a solid is low enough to get stuck on a boulder or a wall.
bool IsBelly(const SolidPlace& solid) {
    constexpr float Highest = 1;  // m
    // Compares the lowest point of the solid with the limit. A box centred at 0.8 m that reaches
    // 0.3 m down has its bottom at 0.5 m and counts; one centred at 2 m does not.
    return solid.center.y + solid.shape.LocalBounds().min.y < Highest;
}

// `solid.center` is measured from the vehicle's origin, so `parentPlace` must be the parent's
// place in the same measure. The default suits parents that sit at the origin.
Entity& AddSolid(Entity& parent, const SolidPlace& solid, Vec3 parentPlace = {}) {
    Entity& entity = parent.AddChild("Metal").SetLocalPosition(solid.center - parentPlace);
    entity.Add<Collider>(solid.shape).material.name = "Metal";
    return entity;
}

}  // namespace

const VehiclePlaces& PlacesOf(const VehicleItem& vehicle) {
    // The lambda returns a copy of the places, so the blueprint with all its shapes is freed at
    // once. The reference points into the cached object, which later calls for the same vehicle
    // share.
    return *Cached<VehiclePlaces>(KeyOf(vehicle), [&] { return BlueprintOf(vehicle)->places; });
}

VehicleModel BuildVehicle(Entity& root, const VehicleItem& vehicle) {
    // The Assembly is gone after this line. What the renderers still need from it lives on in
    // their sources.
    return Assembly(root, vehicle).Build();
}

void PrepareVehicle(const VehicleItem& vehicle) {
    const BlueprintRef blueprint = BlueprintOf(vehicle);
    // Runs the source for its effect on the cache and drops the result. A model built later uses a
    // blueprint of its own but finds these meshes by name. Parts not prepared here, such as glass,
    // lamps and blades, are still made when first drawn.
    BodyOf(vehicle, blueprint)();
    InsideOf(vehicle, blueprint)();
    for (std::size_t index = 0; index < blueprint->lookouts.size(); ++index) {
        LookoutOf(vehicle, blueprint, index)();
    }
    for (const VehicleAttachmentItem& attachment : vehicle.attachments) {
        if (attachment.attachmentType == VehicleAttachmentType::Skin) {
            Vehicles::PrepareSkin(attachment.camouflage, blueprint->factoryPaint);
        }
    }
}

void AddVehicleColliders(VehicleModel& model, const VehiclePlaces& places) {
    Entity& hull = model.root->AddChild("Colliders");
    for (const SolidPlace& solid : places.hull) {
        // A solid with a station of 0 or more hangs from that station's ring and turns with it; a
        // negative one belongs to the hull. `at` throws if the model or the places lack the
        // station, so both must describe the same vehicle.
        if (solid.station >= 0) {
            AddSolid(*model.stations.at(solid.station).ring, solid, places.stations.at(solid.station).ring);
        } else {
            Collider& metal = *AddSolid(hull, solid).Get<Collider>();
            // Cars keep their friction. Without it, they would slide up obstacles and tip over.
            if (places.wheels.size() > 4 && IsBelly(solid)) {
                metal.material.friction = BellyFriction;
            }
        }
    }
    for (const RotorPlace& rotor : places.rotors) {
        // The solid is round like the disc, because the corners of a box would catch on things that no blade touches.
        constexpr int Sides = 12;
        constexpr float Thickness = 0.2f;  // m
        // The disc is extruded along the axis it spins on: sideways for an upright rotor, upwards
        // for a level one. It hangs from the collider branch, so it stays still while the blades
        // turn.
        const Along axis = rotor.isUpright ? Along::X : Along::Y;
        const MeshData disc = Extrude(EllipseOutline(Vec2(rotor.radius), Sides), axis, Thickness).ToMesh();
        Entity& solid = AddSolid(hull, {rotor.hub, ColliderShape::Convex(std::make_shared<const ConvexHull>(disc))});
        solid.SetName(&rotor == &places.rotors.back() ? "TailRotor" : "MainRotor");
        solid.SetLayer(Kestrum::Morvask2::GameLayers::HELICPTER_ROTOR);
        solid.Get<Collider>()->noticedByTriggers = false;
    }
    if (places.tail) {
        AddSolid(hull, *places.tail).SetName("Tail");
    }
    Entity& doors = model.root->AddChild("DoorColliders");
    for (const SolidPlace& solid : places.doors) {
        AddSolid(doors, solid);
    }
}

}  // namespace Content
