/*
 * Runs the game's full cloud definition over a simulated connection and builds its users in
 * stages. A newcomer has only the default record; registration then reserves the name and marks
 * the account complete, in that order. Users write through their own client and can be denied,
 * while Put writes on the server itself.
 */
#pragma once

#include <gtest/gtest.h>

#include "server/cloud/game/caller.h"
#include "server/cloud/game/game_definition.h"
#include "support/cloud/cloud_world.h"

namespace Testing {

/// The game's cloud server, with raw clients that may send what the game itself never would.
class GameWorld : public CloudWorld {
public:
    using Path = Online::Cloud::Path;
    using Writes = std::vector<Online::Cloud::Write>;

    // Copies share one client, which has to outlive them because only a reference is held.
    struct User {
        Client& client;
        std::string id;

        Path At(const Path& route = {}) const { return Server::Cloud::UserPath(id, route); }
    };

    GameWorld() : CloudWorld(Wire::Simulated, Must(Server::Cloud::GameDefinition())) {}

    static Writes DefaultRecord(const User& user) {
        Writes writes;
        for (const auto& [route, value] : Rules::DefaultUserRecord(0)) {
            writes.push_back({user.At(Path(route)), value});
        }
        return writes;
    }
    // Links name to id and id to name; both writes belong in one update so that neither direction
    // exists alone.
    static Writes Reservation(const User& user, const std::string& name) {
        return {{Path("Usernames") / name, user.id}, {user.At(Rules::UserTree::Username), name}};
    }

    /// Adds a guest with the default record, and no character yet.
    User Newcomer(const std::string& device) {
        Client& client = NewGuest(device);
        const User user{client, client.CurrentUser()->id};
        Must(Await(client.Update(DefaultRecord(user))));
        return user;
    }
    User Registered(const std::string& name) {
        const User user = Newcomer(name);
        Must(Await(user.client.Update(Reservation(user, name))));
        Must(Await(user.client.Set(user.At(Rules::UserTree::RegisterIsComplete), Online::Cloud::ServerTime())));
        return user;
    }

    struct Attempt {
        const char* what;
        Writes writes;
    };

    bool Allowed(const User& user, const Writes& writes) { return CodeOf(user.client.Update(writes)) == Success; }

    // Each attempt must fail with Denied, not just any error. The store is compared once, after
    // the last attempt.
    void ExpectRefused(const User& user, const std::vector<Attempt>& attempts) {
        const Engine::Json before = Stored({});
        for (const auto& [what, writes] : attempts) {
            EXPECT_EQ(CodeOf(user.client.Update(writes)), Online::Cloud::ErrorCode::Denied) << what;
        }
        EXPECT_EQ(Stored({}), before);
    }

    /// Writes as the operator.
    void Put(const Path& path, Engine::Json value) { Must(server->Set(path, std::move(value))); }
};

}  // namespace Testing
