#pragma once

#include <string>
#include <vector>

namespace Testing {

class Player;
class Playtest;

/// A match whose games can be compared: all members are in play and on a whole link, and agree on who is there.
struct SettledRoom {
    std::string name;
    std::vector<Player*> members;
};

std::vector<SettledRoom> SettledRooms(Playtest& world);

}  // namespace Testing
