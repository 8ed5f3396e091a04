#pragma once

#include <string_view>

namespace Rules {

/// Who owns a networked object. A member's own object leaves the room with him and never changes hands. The room's
/// objects are created by the master, and members can take control of them.
enum class ObjectOwner { Member, Room };

/// What the members of a room may create.
struct CreationRight {
    std::string_view folder;  ///< the folder of the templates, with a slash at the end
    ObjectOwner owner;
    int most;  ///< how many such objects each member, or the room, may have at a time
};

/// An object that no row allows is refused.
inline constexpr CreationRight CreationRights[] = {
    {"Relay/Player/", ObjectOwner::Member, 1},
    {"Relay/Task/", ObjectOwner::Room, 4},
    {"Relay/Enemy/", ObjectOwner::Room, 100},
    {"Relay/Vehicle/", ObjectOwner::Room, 40},
};

}  // namespace Rules
