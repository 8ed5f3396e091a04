#pragma once

#include <string>
#include <vector>

namespace Testing {

class Player;
class Playtest;

/// A match whose members are all in play and on a whole link, and agree on who is there: what their games can be
/// compared in.
struct SettledRoom {
    std::string name;
    std::vector<Player*> members;
};

std::vector<SettledRoom> SettledRooms(Playtest& world);

}  // namespace Testing
