#pragma once

#include <string_view>

namespace Rules {

/// Whose a networked object is. A member's own leaves the room with it and never changes hands. The room's are made by
/// the master, and a member controls one for as long as it was given it.
enum class ObjectOwner { Member, Room };

/// What the members of a room may create.
struct CreationRight {
    std::string_view folder;  ///< of the templates, with its last slash
    ObjectOwner owner;
    int most;  ///< at a time: for each member, or for the room
};

/// An object that no row allows is refused.
inline constexpr CreationRight CreationRights[] = {
    {"Relay/Player/", ObjectOwner::Member, 1},
    {"Relay/Task/", ObjectOwner::Room, 4},
    {"Relay/Enemy/", ObjectOwner::Room, 100},
    {"Relay/Vehicle/", ObjectOwner::Room, 40},
};

}  // namespace Rules
