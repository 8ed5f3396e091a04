#pragma once

#include "content/clips/skeleton.h"

namespace Content {

/// Where the hips are and how the three masses of the trunk are turned, all in the model's space. Each turn is in
/// degrees: x leans forward, y twists to the right about the spine, z tilts to the left.
struct Trunk {
    Engine::Vec3 hipsAt{0, 0.97f, 0};
    Engine::Vec3 hips;
    Engine::Vec3 chest;
    Engine::Vec3 head;
    float crane = 0;  ///< degrees by which the neck carries the head forward and down
};

/// How far the fingers of the left hand close round a handguard, in degrees beyond the relaxed hand.
constexpr float HandguardCurl = 28;

/// Poses the human skeleton as an animator would: set the trunk, then say where the feet and the hands go.
/// Points and directions are in the model's space.
class Poser {
public:
    /// The arms hang and the feet stand where they do in the bind pose.
    explicit Poser(const Trunk& trunk);

    /// `sole` is the ground under the ankle of a flat foot. A positive `roll` (degrees) lifts the heel about the ball
    /// of the foot, and the toes stay flat as far as `toeGrip` says; a negative one lifts the toes about the heel.
    Poser& Foot(BodySide side, const Engine::Pose& sole, float roll = 0, float toeGrip = 1);
    /// A foot that bears no weight.
    Poser& Ankle(BodySide side, const Engine::Pose& ankle, Engine::Vec3 kneeTowards);

    /// A free arm, by degrees from hanging beside the chest.
    Poser& Swing(BodySide side, float forward, float outward, float elbow);
    /// A hand in line with its forearm, turned about it by `twist` degrees, palm downwards for positive.
    Poser& Reach(BodySide side, Engine::Vec3 wrist, Engine::Vec3 elbowTowards, float twist = 0);
    /// A hand whose fingers and palm face given ways.
    Poser& Press(BodySide side, Engine::Vec3 wrist, Engine::Vec3 elbowTowards, Engine::Vec3 fingers, Engine::Vec3 palm);
    /// Degrees closed beyond the relaxed hand; negative opens it.
    Poser& Fingers(BodySide side, float curl);

    /// Turns the head further to the right, by degrees.
    Poser& Look(float yaw);

    /// Puts a weapon somewhere, with the right hand on its grip and the left under its handguard.
    Poser& Hold(const Engine::Pose& weapon, float elbowOut = 0.95f);
    /// Moves the left hand to another hold: see `LeftHandGrip`.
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

/// Sine and cosine of a phase, which counts whole cycles.
float Sine(float phase);
float Cosine(float phase);

}  // namespace Content
