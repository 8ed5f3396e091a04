#pragma once

#include "content/clips/skeleton.h"

namespace Content {

/// The position of the hips and the rotations of hips, chest and head, all in the model's space. Rotations are in
/// degrees: x leans forward, y twists to the right about the spine, z tilts to the left.
struct TorsoPose {
    Engine::Vec3 hipsAt{0, 0.97f, 0};
    Engine::Vec3 hips;
    Engine::Vec3 chest;
    Engine::Vec3 head;
    float crane = 0;  ///< how far the neck carries the head forward and down (degrees)
};

/// How far the fingers of the left hand close round a handguard, in degrees from the relaxed hand.
constexpr float HandguardCurl = 28;

/// Poses the human skeleton as an animator would: set the torso, then say where the feet and the hands go.
/// Points and directions are in the model's space.
class Poser {
public:
    /// Starts with the arms hanging and the feet as in the bind pose.
    explicit Poser(const TorsoPose& torso);

    /// Plants a foot. `sole` is the ground below the ankle of a flat foot, with +z toward the toes. A positive `roll`
    /// (degrees) lifts the heel, and a negative one the toes. While the heel is up, a `toeGrip` of 1 keeps the toes
    /// flat on the ground, and 0 in line with the foot.
    Poser& Foot(BodySide side, const Engine::Pose& sole, float roll = 0, float toeGrip = 1);
    /// Places a foot that bears no weight.
    Poser& Ankle(BodySide side, const Engine::Pose& ankle, Engine::Vec3 kneeTowards);

    /// Swings a free arm. The angles are degrees from hanging beside the chest.
    Poser& Swing(BodySide side, float forward, float outward, float elbow);
    /// Places a hand in line with its forearm, and turns it by `twist` degrees. Positive values turn the palm down.
    Poser& Reach(BodySide side, Engine::Vec3 wrist, Engine::Vec3 elbowTowards, float twist = 0);
    /// Places a hand with the given directions for the fingers and the palm.
    Poser& Press(BodySide side, Engine::Vec3 wrist, Engine::Vec3 elbowTowards, Engine::Vec3 fingers, Engine::Vec3 palm);
    /// Closes the fingers by `curl` degrees from the relaxed hand. Negative values open them.
    Poser& Fingers(BodySide side, float curl);

    /// Turns the head further to the right by `yaw` degrees.
    Poser& Look(float yaw);

    /// Places a weapon, with the right hand on its grip and the left one under its handguard.
    Poser& Hold(const Engine::Pose& weapon, float elbowOut = 0.95f);
    /// Moves the left hand so that it holds the weapon at `hold`. See LeftHandGrip for this target.
    Poser& Support(const Engine::Pose& hold);

    Engine::Pose At(Bone bone) const;
    const Engine::Posture& Done() const { return posture; }

private:
    void Orient(Bone bone, Engine::Quat rotation);
    void Place(Bone bone, const Engine::Pose& pose);
    void Bend(Bone tip, Engine::Vec3 point, Engine::Vec3 jointTowards, float jointSide);
    void Hand(BodySide side, const Engine::Pose& wrist, Engine::Vec3 elbowTowards);

    Engine::Posture posture;
};

/// The sole of a foot that stands at (x, z), turned `yaw` degrees to the right.
Engine::Pose Ground(float x, float z, float yaw);

/// The sine and cosine of a phase. A phase of 1 is a whole cycle.
float Sine(float phase);
float Cosine(float phase);

}  // namespace Content
