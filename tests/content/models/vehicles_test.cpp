/// Checks every vehicle against what players, physics and the renderer need of it, and draws it into
/// build/screens/models, to be judged by eye.
#include <numeric>

#include <gtest/gtest.h>

#include "content/clips/rigs.h"
#include "content/models/soldier/anatomy.h"
#include "content/models/soldier/soldier_model.h"
#include "content/models/vehicles/vehicle_looks.h"
#include "engine/animation/animator.h"
#include "engine/mesh/painter.h"
#include "engine/physics/collision_geometry.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/photograph.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "game/services/character/vehicle_visual_manager.h"
#include "rules/catalogue.h"
#include "rules/clan_records.h"
#include "support/basics/test_app.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2::Item;

// A group of similar vehicles whose pictures go onto common sheets, named after it. The ids count
// within one list of the catalogue, so id 0 means a helicopter if flies is set and a land vehicle
// otherwise.
struct Family {
    std::string name;
    std::vector<int> ids;
    bool flies = false;

    std::vector<const VehicleItem*> Members() const {
        const ItemManagement& catalogue = ItemManagement::Get();
        std::vector<const VehicleItem*> members;
        for (const int id : ids) {
            // The choice between the two lists yields a reference, not a copy, so the pointers
            // stay valid after this function returns.
            members.push_back(&(flies ? catalogue.helicopters : catalogue.landVehicles).at(id));
        }
        return members;
    }
};

// Land ids 0 to 43 and helicopter ids 0 to 8 stand here once each. A new vehicle must be added to
// a family, or the tests that go through Everyone() or the families pass it by.
const std::vector<Family>& Families() {
    static const std::vector<Family> families{{"field_cars", {0, 10, 25, 30}},
                                              {"wide_utilities", {13, 14, 22, 40}},
                                              {"open_frames", {17, 23, 24}},
                                              {"wedge_hulls", {3, 6, 7}},
                                              {"tall_hulls", {4, 8, 9, 11, 12, 42, 43}},
                                              {"trucks", {1, 18, 21, 31}},
                                              {"armoured_cars", {2, 5, 15, 16, 27, 41}},
                                              {"wheeled_carriers", {19, 20, 28}},
                                              {"tracked_carriers", {26, 29, 32}},
                                              {"tanks", {33, 34, 35, 36, 37, 38, 39}},
                                              {"helicopters", {0, 1, 2, 3, 4, 5}, true},
                                              {"gunships", {6, 7, 8}, true}};
    return families;
}

std::vector<const VehicleItem*> Everyone() {
    std::vector<const VehicleItem*> everyone;
    for (const Family& family : Families()) {
        std::ranges::copy(family.Members(), std::back_inserter(everyone));
    }
    return everyone;
}

/// The lowest surface above a point, or infinity.
float CeilingAbove(const MeshData& mesh, Vec3 point) {
    float ceiling = Infinity;
    for (std::size_t first = 0; first < mesh.indices.size(); first += 3) {
        const std::array corners{mesh.vertices[mesh.indices[first]].position,
                                 mesh.vertices[mesh.indices[first + 1]].position,
                                 mesh.vertices[mesh.indices[first + 2]].position};
        // Seen from above, each share is twice the signed area of the triangle between the point
        // and the edge opposite a corner. With corners at (-1, -1), (3, -1) and (-1, 3) around a
        // point at (0, 0), the shares are 8, 4 and 4 of 16, so the corner heights count 1/2, 1/4
        // and 1/4.
        std::array<float, 3> shares{};
        for (int i = 0; i < 3; ++i) {
            const Vec2 from = XZ(corners[(i + 1) % 3] - point);
            const Vec2 to = XZ(corners[(i + 2) % 3] - point);
            shares[i] = from.x * to.y - from.y * to.x;
        }
        const float area = shares[0] + shares[1] + shares[2];
        // An area of 0 is a triangle seen edge-on, which covers nothing and would divide by 0.
        // Dividing by the area makes the sign test work for either winding: one negative quotient
        // means that the point lies outside.
        if (area == 0 || std::ranges::any_of(shares, [&](float share) { return share / area < 0; })) {
            continue;
        }
        const float height = (corners[0].y * shares[0] + corners[1].y * shares[1] + corners[2].y * shares[2]) / area;
        // Surfaces at or below the point, such as the seat under the eyes, are no ceiling.
        if (height > point.y) {
            ceiling = std::min(ceiling, height);
        }
    }
    return ceiling;
}

void CheckSizeAndGround(const VehicleItem& item, const VehiclePlaces& places, const MeshData& mesh) {
    constexpr int Quad = 23;
    if (item.IsHelicopter()) {
        constexpr float Reach = 12;  // m
        for (const RotorPlace& rotor : places.rotors) {
            // The farthest point that a blade tip reaches from the origin: a hub 4 m out with a
            // radius of 7 m makes 11 m.
            EXPECT_LE(glm::length(Flat(rotor.hub)) + rotor.radius, Reach);
        }
        EXPECT_LE(std::max(places.bounds.max.z, -places.bounds.min.z), Reach);
        // Helicopters skip the checks of clearance and wheels below.
        return;
    }
    const Vec3 size = places.bounds.Size();
    EXPECT_LE(size.x, 3.7f);
    EXPECT_LE(places.bounds.max.y, 3.7f);
    EXPECT_LE(size.z, 11);
    float clearance = Infinity;
    for (std::size_t vertex = 0; vertex < mesh.vertices.size(); ++vertex) {
        // Bone 0 carries the hull itself. Vertices led by another bone are left out, so that parts
        // which move on their own do not count as the underside.
        if (mesh.skin[vertex].bones[0] == 0) {
            clearance = std::min(clearance, mesh.vertices[vertex].position.y);
        }
    }
    EXPECT_GE(clearance, item.id == Quad ? 0.2f : 0.345f);
    for (const WheelPlace& wheel : places.wheels) {
        // The lowest point of each wheel must touch the ground at height 0, to within 1 cm.
        EXPECT_NEAR(wheel.center.y - wheel.radius, 0, 0.01f);
    }
}

// Expects at least one seat, the driver's being the first. Rays and capsules are tested against
// the built hull mesh, so the caller has to have that mesh built before.
void CheckCrew(const VehicleItem& item, const VehiclePlaces& places, const VehicleModel& model, const MeshRef& mesh) {
    constexpr float Shoulders = 0.3f;  // m
    constexpr float Apart = 0.4f;      // m between two seats
    const PlacedShape hull{ColliderShape::Mesh(std::make_shared<const CollisionMesh>(mesh))};
    EXPECT_EQ(places.seats.size() + places.stations.size(), item.passanger + item.stretcher);
    for (std::size_t number = 0; number < places.seats.size(); ++number) {
        SCOPED_TRACE("seat " + std::to_string(number));
        const SeatPlace& seat = places.seats[number];
        // Headroom matters only in the two upright postures. The search starts at the eyes, and an
        // open cab passes because its ceiling is infinite.
        if (seat.posture == Posture::Driving || seat.posture == Posture::Sitting) {
            EXPECT_GT(CeilingAbove(*mesh, seat.pose.Point(SeatedBody::Eyes)), seat.pose.position.y + SeatedBody::Crown);
        }
        // Comparing with earlier seats only tests each pair once.
        for (std::size_t other = 0; other < number; ++other) {
            EXPECT_GT(glm::distance(seat.pose.position, places.seats[other].pose.position), Apart) << other;
        }
        EXPECT_EQ(seat.exit.y, 0);
        // A standing person as a capsule: with the radius of 0.3 m it spans heights from 0.05 m to
        // 1.8 m, so it stays just clear of the ground.
        EXPECT_FALSE(hull.Overlaps({seat.exit + Vec3(0, 0.35f, 0), seat.exit + Vec3(0, 1.5f, 0), Shoulders}))
            << "The exit is blocked.";
    }
    const SeatPlace& driver = places.seats.front();
    // A driver who looks through a sight is judged from there, not from where his head is.
    const Vec3 eyes = driver.sight ? driver.sight->position : driver.pose.Point(SeatedBody::Eyes);
    for (const float down : {0.0f, 5.0f}) {
        for (const float aside : {-15.0f, -10.0f, -5.0f, 0.0f, 5.0f, 10.0f, 15.0f}) {
            // Fourteen rays in all, level and 5 degrees down. A hull surface within 5 m on any of
            // them fails the check.
            EXPECT_FALSE(hull.Raycast({eyes, Euler(down, aside, 0) * Axis::Forward}, 5))
                << "Something hides the road from the driver, " << down << " degrees down and " << aside << " aside.";
        }
    }
    if (!model.speedNeedles.empty()) {
        const Vec3 way = model.speedNeedles.front()->Position() - eyes;
        // The ray ends at the needle, so only what lies between it and the eyes counts.
        EXPECT_FALSE(hull.Raycast({eyes, glm::normalize(way)}, glm::length(way))) << "Something hides the speedometer.";
    }
    for (const StationPlace& station : places.stations) {
        if (station.mount != Mount::LightGun && station.mount != Mount::ShieldedGun) {
            continue;
        }
        // Looks at a point 60 % of the way from cradle to muzzle and at the muzzle itself, both
        // raised by 4 cm.
        for (const float share : {0.6f, 1.0f}) {
            const Vec3 barrel = glm::mix(station.cradle, station.muzzle, share) + Vec3(0, 0.04f, 0);
            const Vec3 way = barrel - station.sight;
            EXPECT_FALSE(hull.Raycast({station.sight, glm::normalize(way)}, glm::length(way)))
                << "Something hides the barrel from its gunner.";
        }
    }
    // The hands below are read through the controls, so this function ends here if there are none.
    ASSERT_TRUE(places.controls);
    for (const int side : {0, 1}) {
        // One shoulder is given and the other is its mirror image in x; side 0 is the mirrored
        // one.
        const Vec3 shoulder = places.seats[0].pose.Point(SeatedBody::Shoulder * Vec3(side == 0 ? -1 : 1, 1, 1));
        const Vec3 hand = places.controls->wheel.Point(places.controls->hands[side].position);
        EXPECT_LT(glm::distance(shoulder, hand), SeatedBody::Reach);
        // Too near is wrong as well: an arm needs some room to bend.
        EXPECT_GT(glm::distance(shoulder, hand), 0.3f);
    }
}

/// Checks that the steering wheel turns clear of the driver's thighs.
void CheckLegRoom(const VehiclePlaces& places, const Figure& driver) {
    constexpr float Trousers = 0.04f;  // m from the skin to the middle of the rim: cloth, and half of the rim
    const ControlsPlace& controls = *places.controls;
    const Entity& thigh = driver[Bone::RightUpLeg];
    for (float angle = 0; angle < 360; angle += 5) {
        // Walks round the rim in 72 steps, taking the distance of one hand from the hub as the
        // radius.
        const Vec3 rim = Euler(0, 0, angle) * Vec3(controls.hands[1].position.x, 0, 0);
        // The figure was posed by itself, not in this vehicle. The rim point therefore goes from
        // the wheel to the vehicle, into the frame of the seat, and then through the posed thigh
        // back to the bind pose, in which the form of the leg is described.
        const Vec3 seated = places.seats[0].pose.Inverse().Point(controls.wheel.Point(rim));
        const Vec3 onLeg = thigh.InverseTransformPoint(seated) + BindPosition(Bone::RightUpLeg);
        // Points level with the knee or lower are not beside the thigh and are left out.
        if (onLeg.y > BindPosition(Bone::RightLeg).y) {
            // Confine() moves a point that lies outside the form. One that comes back unchanged is
            // inside the leg, so the rim would cut into it.
            EXPECT_NE(LegForm().Confine(onLeg, Trousers), onLeg) << "at " << angle << " degrees";
        }
    }
}

/// Counts the triangles that are seen from outside by day.
int NearTriangles(const VehicleModel& model) {
    int triangles = 0;
    for (const Ref<MeshRenderer>& renderer : model.model->GetAllInChildren<MeshRenderer>()) {
        const std::string& name = renderer->GetEntity().Name();
        // Parts are told apart by entity name alone, so renaming one of these four brings its
        // triangles into the budget.
        const bool isInside = name == "Inside" || name == "Dials" || name == "Blinds" || name == "Lookout";
        // The bounds are asked before the mesh is read, because asking is what builds a skinned
        // mesh.
        if (!isInside && renderer->GetMaterial()->IsVisible() && !renderer->WorldBounds().IsEmpty()) {
            triangles += renderer->mesh->TriangleCount();
        }
    }
    return triangles;
}

/// m³ that a closed mesh encloses; less than 0 if it is inside out.
float VolumeOf(const MeshData& mesh) {
    float volume = 0;
    for (std::size_t first = 0; first < mesh.indices.size(); first += 3) {
        const auto corner = [&](std::size_t index) { return mesh.vertices[mesh.indices[first + index]].position; };
        // Each triangle forms a tetrahedron with the origin, and the signed volumes outside the
        // mesh cancel out. Corners (1, 0, 0), (0, 1, 0) and (0, 0, 1) give 1/6; in reverse order
        // they give -1/6.
        volume += glm::dot(corner(0), glm::cross(corner(1), corner(2))) / 6;
    }
    return volume;
}

TEST(Vehicles, FitTheirCrewTheGroundAndTheBudget) {
    Testing::TestApp world;
    Entity& driver = CreateEntity("Driver");
    const Figure figure = BuildSoldier(driver).figure;
    RigSoldier(driver, figure, {}).animator->Play("Driver");
    // Lets the driving pose reach the bones, since CheckLegRoom() reads the posed thigh. The one
    // figure serves for all vehicles.
    world.Frames(2);
    for (const VehicleItem* item : Everyone()) {
        SCOPED_TRACE(item->nameRef);
        const VehiclePlaces& places = PlacesOf(*item);
        const VehicleModel model = BuildVehicle(CreateEntity("Vehicle"), *item);
        SkinnedMeshRenderer& hull = *model.body->GetInChildren<SkinnedMeshRenderer>();
        hull.WorldBounds();  // builds the mesh
        EXPECT_NEAR(places.bounds.min.y, 0, 0.02f);
        CheckSizeAndGround(*item, places, *hull.mesh);
        CheckCrew(*item, places, model, hull.mesh);
        if (places.seats[0].posture == Posture::Driving && !item->IsHelicopter()) {
            CheckLegRoom(places, figure);
        }

        // Tracked vehicles only. A positive volume means that the faces of the track point
        // outwards.
        if (const Ref<Entity> track = model.model->Find("Track 0")) {
            SkinnedMeshRenderer& links = *track->Get<SkinnedMeshRenderer>();
            links.WorldBounds();
            EXPECT_GT(VolumeOf(*links.mesh), 0);
        }

        const bool isSimple = item->type == VehicleType::Wheeled;
        // Up to 4000 triangles for anything not wheeled, 1500 for a wheeled UTV and 3000 for other
        // wheeled vehicles.
        EXPECT_LE(NearTriangles(model), !isSimple ? 4000 : (item->vehicleClass == VehicleClass::UTV ? 1500 : 3000));
        // Both distant meshes are indexed next, so a different count has to end the test.
        ASSERT_EQ(hull.distantMeshes.size(), 2);
        EXPECT_LE(hull.distantMeshes[0].mesh->TriangleCount(), isSimple ? 1000 : 1300);
        EXPECT_LE(hull.distantMeshes[1].mesh->TriangleCount(), isSimple ? 300 : 400);
        EXPECT_LE(places.hull.size() + places.doors.size(), 6);
    }
}

// Collects photographs in a list and writes them out as one sheet. Shoot() adds a picture and
// Save() empties the list, so everything shot between two saves lands on the same sheet.
class VehiclePictures : public testing::Test {
protected:
    static constexpr glm::ivec2 Size{400, 250};

    VehicleModel Park(const VehicleItem& item) { return BuildVehicle(CreateEntity(item.nameRef), item); }

    // The setup is taken by value, so setting the size does not touch a setup that the caller uses
    // again.
    void Shoot(Entity& subject, PhotoSetup setup) {
        setup.size = Size;
        const Image& picture = pictures.emplace_back(Photograph(display, subject, setup));
        const auto covered = std::ranges::count(picture.pixels, 255, &Color32::a);
        // More than a twentieth of the picture must be fully opaque: over 5000 of 400 x 250
        // pixels. This catches a subject that is absent or out of view.
        EXPECT_GT(covered, std::ssize(picture.pixels) / 20) << subject.Name() << ", picture " << pictures.size();
    }

    static int Differences(const std::vector<Color32>& one, const std::vector<Color32>& other) {
        // Adds 1 for each position where the pixels differ, so {a, b, c} and {a, x, c} give 1. The
        // second list must be at least as long as the first.
        return std::inner_product(one.begin(), one.end(), other.begin(), 0, std::plus(), std::not_equal_to());
    }

    void Save(const std::string& name, int columns) {
        EXPECT_TRUE(ContactSheet(pictures, columns).SavePng(Testing::ScreenshotPath("models/" + name)));
        pictures.clear();
    }

    // Declared before the world, so it is made first and destroyed last.
    OffscreenDisplay display{Size};
    Testing::TestApp world;
    std::vector<Image> pictures;
};

TEST(Vehicles, HaveNoGapThatATreeIsCaughtIn) {
    constexpr float ThinTree = 0.1f;  // m
    constexpr float Step = 0.05f;     // m along the hull
    constexpr float WidestGap = 1;    // m; the sides of a gap must be this near to hold a trunk
    constexpr float Shallow = 0.3f;   // m; a trunk slips out of a gap that is no deeper
    constexpr float Start = 4;        // m beside the middle
    for (const VehicleItem& vehicle : ItemManagement::Get().landVehicles) {
        const VehiclePlaces& places = PlacesOf(vehicle);
        std::vector<float> depths;
        // Records how far a trunk can move in from the side at each step along the vehicle. Only
        // the side towards positive x is scanned.
        for (float z = places.bounds.min.z; z < places.bounds.max.z; z += Step) {
            float depth = Start;
            for (const SolidPlace& solid : places.hull) {
                for (const float height : {0.9f, 1.1f, 1.3f}) {
                    // A sphere as thick as the trunk goes from 4 m beside the middle towards it.
                    // The nearest hit over three heights and all solids counts, and a miss leaves
                    // the full 4 m.
                    const auto hit = PlacedShape{solid.shape, solid.center}.SphereCast(
                        {{Start, height, z}, -Axis::Right}, ThinTree, Start);
                    depth = std::min(depth, hit ? hit->distance : Start);
                }
            }
            depths.push_back(depth);
        }
        // 1 m in steps of 0.05 m makes 20 samples. The loop keeps that far from both ends, so that
        // the windows on either side stay within the list.
        const auto reach = static_cast<std::ptrdiff_t>(WidestGap / Step);
        for (auto place = depths.begin() + reach; place < depths.end() - reach; ++place) {
            const float before = *std::min_element(place - reach, place);
            const float behind = *std::min_element(place, place + reach);
            // The trunk escapes over the lower of the two sides. With 3.0 m here, 2.5 m before and
            // 2.8 m behind, the gap is 0.2 m deep and passes.
            EXPECT_LT(*place - std::max(before, behind), Shallow)
                << vehicle.id << " at " << places.bounds.min.z + Step * static_cast<float>(place - depths.begin());
        }
    }
}

TEST_F(VehiclePictures, EachFamilyWithASoldierForScale) {
    for (const Family& family : Families()) {
        for (const VehicleItem* item : family.Members()) {
            const VehicleModel model = Park(*item);
            // Stands where the driver gets out, as a child of the vehicle, so he is part of the
            // photographed subject.
            Entity& soldier =
                model.root->AddChild("Soldier").SetLocalPose(PlacesOf(*item).seats[0].exit, Euler(0, -20, 0));
            RigMenuSoldier(soldier, BuildSoldier(soldier).figure);
            world.Frames(2);
            for (const float bearing : {215.0f, 35.0f}) {
                Shoot(*model.root, {.angles = {9, bearing, 0}});
            }
            // Gone before the side view, which shows the vehicle alone. With the two views above
            // that makes three pictures, one row of the sheet for each vehicle.
            soldier.Destroy();
            Shoot(*model.root, {.angles = {0, 270, 0}});
        }
        Save("vehicles_" + family.name, 3);
    }
}

TEST_F(VehiclePictures, SkinsWrecksLampsAndTheDriversView) {
    const PhotoSetup fromTheFront{.angles = {12, 215, 0}};
    // The order matters, as later states build on earlier ones: one picture for each skin, then
    // the driver's view, the lamps at night and finally the wreck, after which nothing is
    // restored.
    const auto shootStates = [&](const VehicleItem& item) {
        const VehicleModel model = Park(item);
        const auto paint = [&](const VehicleSkin& skin) {
            for (const Ref<MeshRenderer>& part : model.body->GetAllInChildren<MeshRenderer>()) {
                part->SetMaterial(skin.material);
            }
        };
        for (const VehicleSkin& skin : model.skins) {
            paint(skin);
            // Some skins come with a prop, named after the skin's id. It is switched off again
            // after its picture, so that it does not show with the next skin.
            const Ref<Entity> prop = model.props->Find(std::to_string(skin.id));
            if (prop) {
                prop->SetActive(true);
            }
            Shoot(*model.root, fromTheFront);
            if (prop) {
                prop->SetActive(false);
            }
        }
        // The remaining pictures all show the first skin.
        paint(model.skins.front());

        const SeatPlace& driver = PlacesOf(item).seats[0];
        const Pose eyes = driver.sight.value_or(driver.pose * Pose{SeatedBody::Eyes, Quat()});
        Shoot(*model.root,
              {.lens = {.fieldOfView = 60, .nearPlane = 0.06f, .background = Colors::Clear}, .camera = eyes});

        constexpr Color Lit{1.5f, 1.5f, 1.5f, 0};
        for (const Ref<MeshRenderer>& lamps : {model.headLamps, model.brakeLamps, model.rightSignals}) {
            // Not every vehicle has all three kinds of lamps.
            if (lamps) {
                lamps->OwnMaterial()->SetColor("Color_F3342F14", Lit);
            }
        }
        constexpr float Night = 23;
        // Hangs under the vehicle to be part of the photographed subject, and is destroyed again
        // so that the wreck is not shown at night.
        Entity& sky = model.root->AddChild("Sky");
        sky.Add<Sky>(Night);
        Shoot(*model.root, fromTheFront);
        sky.Destroy();

        for (const Ref<MeshRenderer>& part : model.scrap) {
            part->OwnMaterial()->SetTexture("Texture2D_70DA62D3", ScrapTexture());
            part->OwnMaterial()->SetFloat("Enable_Specular", 0);
            part->tint = Charred;
        }
        model.window->SetActive(false);
        model.lights->SetActive(false);
        Shoot(*model.root, fromTheFront);
    };
    for (const Family& family : Families()) {
        for (const VehicleItem* item : family.Members()) {
            shootStates(*item);
        }
        Save("vehicle_states_" + family.name, 7);
    }
}

TEST_F(VehiclePictures, NothingIsSeenOfLegsThatAreNearlyFolded) {
    constexpr float Nearly = 0.985f;
    constexpr float Distance = 20;  // m
    for (const VehicleItem& item : ItemManagement::Get().helicopters) {
        const VehicleModel model = Park(item);
        const auto photograph = [&](float folded) {
            std::vector<Color32> pixels;
            for (const auto& leg : model.gear) {
                // The same amount goes to every leg. Each call sets it anew, so the calls below
                // need not go from open to folded.
                leg.Fold(folded);
            }
            for (const Vec3& angles : {Vec3(0, 270, 0), Vec3(-25, 215, 0), Vec3(-15, 35, 0), Vec3(15, 35, 0)}) {
                const Quat way = Euler(angles);
                // Steps back 20 m against the line of sight from a point 1.5 m above the origin,
                // so each view is centred on that point.
                const Pose camera{Vec3(0, 1.5f, 0) - way * Axis::Forward * Distance, way};
                const Image picture = Photograph(display, *model.root, {.size = Size, .camera = camera});
                pixels.insert(pixels.end(), picture.pixels.begin(), picture.pixels.end());
            }
            return pixels;
        };
        const auto gone = photograph(1);
        // Almost folded legs may differ from folded ones in at most 2 pixels over the four views
        // together.
        EXPECT_LE(Differences(photograph(Nearly), gone), 2) << item.nameRef;
        // Works both ways: legs that exist must change over 100 pixels when let down, and a
        // helicopter without any must show no such change. This also proves that the views can see
        // the legs at all.
        EXPECT_EQ(Differences(photograph(0), gone) > 100, !model.gear.empty()) << item.nameRef;
        model.root->Destroy();
    }
}

TEST_F(VehiclePictures, CostFewDrawCallsWhereverTheyStand) {
    struct Budget {
        float distance;
        int drawCalls;
    };
    constexpr std::array Budgets{Budget{10, 14}, Budget{30, 6}, Budget{90, 3}};
    Renderer& renderer = world.app.Shared<Renderer>();
    Entity& camera = CreateEntity("Camera");
    camera.Add<Camera>();
    CreateEntity("Sky").Add<Sky>(12.0f);
    const auto drawCalls = [&] {
        world.Frames(1);
        renderer.DrawFrame(display);
        return renderer.LastFrame().drawCalls;
    };
    for (const VehicleItem* item : Everyone()) {
        for (const Budget& budget : Budgets) {
            // The factors 0.6 and 0.8 keep the camera at the budget's distance: for 10 m it stands
            // at x -6 and z 8. A bearing of 143 degrees faces the origin from there.
            camera.SetPose({-budget.distance * 0.6f, 1.7f, budget.distance * 0.8f}, Euler(2, 143, 0));
            // Taken from the same camera before the vehicle exists, so that the difference is the
            // cost of the vehicle alone.
            const int empty = drawCalls();
            const VehicleModel model = Park(*item);
            const int cost = drawCalls() - empty;
            EXPECT_LE(cost, budget.drawCalls) << item->nameRef << " at " << budget.distance << " m";
            // A vehicle out of view would cost nothing and meet each budget.
            EXPECT_GT(cost, 0);
            // Must go before the next round, whose empty count would otherwise include it.
            model.root->Destroy();
        }
    }
}

TEST_F(VehiclePictures, ShowTheirOwnersCountryAndClan) {
    for (const VehicleItem* item : Everyone()) {
        const VehicleModel model = Park(*item);
        Kestrum::Morvask2::VehicleVisualManager& looks = AddVehicleLooks(model, *item);
        const auto photograph = [&] {
            std::vector<Color32> pixels;
            for (const float bearing : {35.0f, 215.0f}) {
                const Image picture = Photograph(display, *model.root, {.size = Size, .angles = {25, bearing, 0}});
                pixels.insert(pixels.end(), picture.pixels.begin(), picture.pixels.end());
            }
            return pixels;
        };
        constexpr int LeastPixels = 10;
        const auto plain = photograph();
        looks.SetFlag(40);
        const auto flagged = photograph();
        EXPECT_GT(Differences(plain, flagged), LeastPixels) << item->nameRef;
        looks.SetActiveClanbadge(true);
        // Compared with the flagged picture, not the plain one, so that the flag's pixels do not
        // pass for the badge's.
        EXPECT_GT(Differences(flagged, photograph()), LeastPixels) << item->nameRef;
        model.root->Destroy();
    }
}

TEST_F(VehiclePictures, WhatOneWearsDoesNotReachAnotherOfItsKind) {
    using Kestrum::Morvask2::VehicleVisualManager;
    const VehicleItem& item = ItemManagement::Get().landVehicles.front();
    const VehicleModel plain = Park(item);
    const VehicleModel dressed = Park(item);
    VehicleVisualManager& looks = AddVehicleLooks(dressed, item);
    const auto picture = [&](const VehicleModel& model) {
        return Photograph(display, *model.root, {.size = Size, .angles = {40, 215, 0}}).pixels;
    };
    const auto before = picture(plain);
    auto worn = picture(dressed);
    // Both start out identical, so the differences found below come from the changes.
    EXPECT_TRUE(worn == before);
    // A map runs through its keys in alphabetical order: badge, country, flag, skin. The changes
    // add up, as none is undone.
    const std::map<std::string, std::function<void()>> changes{
        {"skin", [&] { looks.SetSkin(3); }},
        {"flag", [&] { looks.SetFlagModel(5); }},
        {"country", [&] { looks.SetFlag(40); }},
        {"badge",
         [&] {
             looks.SetActiveClanbadge(true);
             looks.SetClanBadge({.Native = {.Amblem = 2, .AmblemColor = 3, .BackgroundColor = 5}});
         }},
    };
    for (const auto& [name, change] : changes) {
        change();
        const auto after = picture(dressed);
        EXPECT_FALSE(after == worn) << name;
        // The next change is measured against this state, so each one has to show on its own.
        worn = after;
    }
    // After all four changes, the vehicle that was left alone must match its first picture in
    // every pixel, so nothing reached it through shared materials.
    EXPECT_TRUE(picture(plain) == before);
}

}  // namespace
}  // namespace Content
