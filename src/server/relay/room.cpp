/*
 * Keeps the state of one match and puts its members' messages into one order. `Handle` finds the
 * sender's record and picks the `On` overload for the message, which checks the sender's rights,
 * updates properties, flags or objects, and usually ends in `Forward`, which stamps the message
 * and sends it to the chosen members. The member who entered first is the master, so the role
 * passes on when he leaves. `Enter` must come before any other call that names a session, and
 * `StrikesFrom` before `Leave`, because the member's record is looked up without a check.
 */
#include "server/relay/room.h"

#include <algorithm>
#include <utility>

#include "rules/room_keys.h"
#include "server/relay/relay_limits.h"

namespace Server::Relay {

using Online::Delivery;
using Online::JoinFailure;
using Online::Receivers;
using Online::RelayTable;
using Online::ViewId;

namespace {

/// A player who leaves a match earlier than this probably did not like it.
constexpr std::int64_t ShortStay = 120'000;  // ms

// Keeps only the low 32 bits of the time, so the stamp starts again at 0 after about 49.7 days:
// 4'294'967'301 becomes 5.
Protocol::ServerMessage Stamped(Protocol::RoomMessage message, int sender, std::int64_t time) {
    return Protocol::RoomTraffic{sender, static_cast<std::uint32_t>(time), std::move(message)};
}

}  // namespace

// ---- As the lobby sees it

Online::RoomListing Room::Listing() const {
    Online::RoomListing listing{.name = settings.name,
                                .open = settings.open,
                                .visible = settings.visible,
                                .playerCount = static_cast<int>(members.size()),
                                .maxPlayers = settings.maxPlayers};
    // A listed key that has no value yet is left out of the listing.
    for (const std::string& key : settings.listedKeys) {
        if (const Online::RelayValue* value = settings.properties.Find(key)) {
            listing.properties.Set(key, *value);
        }
    }
    return listing;
}

bool Room::Matches(const RelayTable& expected) const {
    // A property that is set but not listed does not count as a match. An empty table matches
    // every room.
    return std::ranges::all_of(expected.Entries(), [this](const RelayTable::Entry& wanted) {
        const Online::RelayValue* value = settings.properties.Find(wanted.key);
        return value && *value == wanted.value && std::ranges::count(settings.listedKeys, wanted.key) > 0;
    });
}

bool Room::WaitsForDisconnected() const {
    // The scene key tells that the operation is under way. Before it is set, nothing is kept open
    // for anyone.
    return settings.open && settings.lobby == Rules::RoomKeys::PRIVATE_LOBBY && HasScene() &&
           !IsDeathmatch(settings.properties);
}

bool Room::TakeListingChange() {
    // Reading clears the flag, so each change is reported once. `Enter` and `Leave` do not set it,
    // although they change the listing's player count.
    return std::exchange(listingChanged, false);
}

// ---- Membership

bool Room::IsClosed() const {
    // A round that is over closes the room even while its open flag is still set.
    return !settings.open || IsRoundOver(settings.properties);
}

bool Room::LetsMembersBackIn() const {
    // Meant to be asked while the leaver is still a member: a size of 2 means that one other
    // player stays and keeps the room alive.
    return !IsClosed() && (members.size() > 1 || WaitsForDisconnected());
}

std::optional<JoinFailure> Room::Obstacle(const Session& session) const {
    if (IsClosed()) {
        return JoinFailure{JoinFailure::Closed, "The room is closed"};
    }
    // Actor numbers are not reused, so a room that has given out the highest one stays full,
    // however many members have left.
    if (std::ssize(members) >= settings.maxPlayers || nextActor > Protocol::HighestActor) {
        return JoinFailure{JoinFailure::Full, "The room is full"};
    }
    if (std::ranges::any_of(members, [&](const Member& member) { return member.session->userId == session.userId; })) {
        return JoinFailure{JoinFailure::AlreadyInRoom, "This user is already in the room"};
    }
    return std::nullopt;
}

// Checks nothing itself, so `Obstacle` must have returned nothing just before.
void Room::Enter(Session& session, std::int64_t time) {
    const int actor = nextActor++;
    // Must be tested before the newcomer is added. `filledAt` starts the span that `TimePlayed`
    // adds to the earlier ones.
    if (IsEmpty()) {
        filledAt = time;
    }
    // Each actor has a range of view ids of his own. If `ViewIdsPerActor` were 1000, actor 2 would
    // start at 2001 and could go up to 2999. Adding a member can move the vector's storage, so
    // references to members from before this line are no longer valid.
    members.push_back(
        {.session = &session, .actor = actor, .nextView = actor * Protocol::ViewIdsPerActor + 1, .entryTime = time});
    session.room = this;
    Forward(Protocol::PlayerEntered{RecordOf(members.back())}, Receivers::Others,
            {members.back(), Delivery::Reliable, time});

    // The newcomer learns the room and its players, himself included, before the objects, because
    // the objects name their creators and owners by actor number.
    Protocol::RoomJoined joined{settings.name, settings.open, settings.visible, settings.maxPlayers,
                                settings.properties};
    for (const Member& member : members) {
        joined.players.push_back(RecordOf(member));
    }
    session.Send(std::move(joined));
    ReplayObjects(objects.IdsInOrderOfCreation(), session, time);
}

// Every id must be in the table. The creations keep their original sender and time, so the
// receiver sees them as if he had been there.
void Room::ReplayObjects(const std::vector<ViewId>& ids, Session& receiver, std::int64_t time) const {
    for (const ViewId id : ids) {
        const Online::NetworkObject& object = *objects.Find(id);
        receiver.Send(Stamped(object.creation, object.creator, object.creationTime));
    }
    // A creation implies the first owner, so only views that have changed hands need another
    // message. If actor 3 has taken the second view of object 2001, this sends a transfer of 2002
    // to 3. It follows the creations because a transfer needs an existing view.
    for (const ViewId id : ids) {
        const Online::NetworkObject& object = *objects.Find(id);
        for (int index = 0; index < object.creation.viewCount; ++index) {
            if (const int owner = object.owners[index]; owner != object.FirstOwner()) {
                receiver.Send(Stamped(Protocol::TransferOwnership{id + index, owner}, owner, time));
            }
        }
    }
}

void Room::Leave(Session& session, std::int64_t time) {
    Member& leaver = MemberOf(session);
    const int actor = leaver.actor;
    Forward(Protocol::PlayerLeft{}, Receivers::Others, {leaver, Delivery::Reliable, time});
    // The others get no `DestroyObject` for these; `PlayerLeft` is all they are told.
    for (const ViewId id : objects.IdsBelongingTo(actor)) {
        RemoveObject(id);
    }
    // Collects the views that the leaver controls and that others may have asked him for. This
    // must happen before his views are released and he is erased, since both change who the
    // controller is. The requests themselves can go out only afterwards, when the new controller
    // is known.
    std::vector<ViewId> unanswered;
    for (auto& [view, requesters] : ownershipRequests) {
        std::erase(requesters, actor);
        if (objects.ControllerOf(view, Master()) == actor) {
            unanswered.push_back(view);
        }
    }
    objects.ReleaseViewsOf(actor);
    // Must be read before the member is erased, because `TimePlayed` ignores the current span once
    // the room is empty. With 60'000 ms from before, filled at 100'000 and left at 130'000, it
    // gives 90'000.
    const std::int64_t played = TimePlayed(time);
    // Keeps the order of the others, so the next in line becomes master. `leaver` must not be used
    // from here on, which is why `actor` is a copy.
    std::erase_if(members, [actor](const Member& member) { return member.actor == actor; });
    if (IsEmpty()) {
        timePlayed = played;
    }
    session.room = nullptr;
    // If the room is now empty, no request is left in any list, so `ForwardRequests` looks up no
    // master.
    for (const ViewId view : unanswered) {
        ForwardRequests(view, time);
    }
}

int Room::StrikesFrom(const Session& session, std::int64_t time) {
    constexpr std::int64_t Patience = 20'000;  // ms; must be less than games wait for a match before they give up
    const Member& member = MemberOf(session);
    const std::int64_t stay = time - member.entryTime;
    // Comes before the check for a long stay, so three minutes of waiting for an operation that
    // never began still give the full number of strikes, not 0.
    if (stay > Patience && !member.hasBegun && !IsDeathmatch(settings.properties)) {
        return StrikesUntilAvoided;
    }
    const bool mayLikeIt = member.hasFought || IsRoundOver(settings.properties);
    // For example, a member who leaves a deathmatch after 90 s gives 1 strike if he has scored and
    // 2 if he has not, unless the round is over.
    return stay >= ShortStay ? 0 : mayLikeIt ? 1 : 2;
}

std::pair<std::int64_t, std::int64_t> Room::Popularity(const Session& searcher, std::int64_t time) const {
    std::int64_t sum = 0;
    for (auto member = members.begin(); member != members.end(); ++member) {
        const auto isTheSame = [&](const Member& earlier) {
            return earlier.session->IdentityFor(searcher) == member->session->IdentityFor(searcher);
        };
        // Members are in order of entry, so of those with the same identity the one who has stayed
        // longest counts. With stays of 300 s, 60 s and 30 s, the last sharing the first one's
        // identity, the sum is 120'000 + 60'000 = 180'000.
        if (std::none_of(members.begin(), member, isTheSame)) {
            sum += std::min(time - member->entryTime, ShortStay);
        }
    }
    // The master's stay is not capped, so it can still decide between rooms whose sums are equal.
    // The room must have a member.
    return {sum, time - members.front().entryTime};
}

void Room::AnnounceNickname(Session& session, std::int64_t time) {
    Forward(Protocol::SetNickname{session.nickname}, Receivers::All, {MemberOf(session), Delivery::Reliable, time});
}

Room::Member* Room::FindMember(int actor) {
    // The pointer is valid only until the next `Enter` or `Leave`.
    const auto member = std::ranges::find(members, actor, &Member::actor);
    return member != members.end() ? &*member : nullptr;
}

Room::Member& Room::MemberOf(const Session& session) {
    // The session must be a member of this room; otherwise this dereferences the end of the
    // vector.
    return *std::ranges::find(members, &session, &Member::session);
}

Protocol::PlayerRecord Room::RecordOf(const Member& member) const {
    const Session& session = *member.session;
    return {member.actor, session.userId, session.nickname, member.properties};
}

// ---- Passing messages on

bool Room::Handle(Session& session, Protocol::RoomMessage message, Delivery delivery, std::int64_t time) {
    // The other kinds change what the room remembers or what must run exactly once in each game,
    // so losing one would leave the games in different states.
    const bool mayBeLost =
        std::holds_alternative<Protocol::StateBatch>(message) || std::holds_alternative<Protocol::RaiseEvent>(message);
    if (delivery == Delivery::Unreliable && !mayBeLost) {
        return false;
    }
    const MessageContext context{MemberOf(session), delivery, time};
    return std::visit([&](auto& content) { return On(content, context); }, message);
}

// The sender in the context must be the element of `members` itself, not a copy, because he is
// recognised by his address.
void Room::Forward(Protocol::RoomMessage message, Receivers receivers, const MessageContext& context) {
    // Must be read before the message is moved into the encoder.
    const bool isCall = std::holds_alternative<Protocol::RemoteCall>(message);
    const std::string bytes = Protocol::Encode(Stamped(std::move(message), context.sender.actor, context.time));
    if (context.delivery == Delivery::Reliable) {
        context.sender.session->CountReliableBytes(bytes.size());
    } else {
        // Charges for all other members, whoever the receivers are. 200 bytes in a room of five
        // cost 800, or 160 if the master sends them. If the allowance is used up, nobody gets the
        // message.
        const double weight = context.sender.actor == Master() ? Limits::MasterStateWeight : 1;
        if (!context.sender.session->MayStream(weight * static_cast<double>(bytes.size() * (members.size() - 1)))) {
            return;
        }
    }
    for (const Member& member : members) {
        const bool isLeftOut = (receivers == Receivers::Others && &member == &context.sender) ||
                               (receivers == Receivers::Master && member.actor != Master());
        if (isLeftOut) {
            continue;
        }
        // Calls carry no delivery here, because `Handle` lets only reliable ones through.
        if (isCall) {
            member.session->SendCall(bytes);
        } else {
            member.session->SendEncoded(bytes, context.delivery);
        }
    }
}

bool Room::Refuse(const MessageContext& context, std::string reason) {
    context.sender.session->Send(Protocol::Refused{std::move(reason)});
    return true;
}

bool Room::On(Protocol::WriteProperties& write, const MessageContext& context) {
    // Actor 0 stands for the room, as the members' numbers start at 1.
    const bool toRoom = write.actor == 0;
    if (!toRoom && write.actor != context.sender.actor) {
        return Refuse(context, "a player writes only its own properties");
    }
    RelayTable& properties = toRoom ? settings.properties : context.sender.properties;
    // Additions become plain results here, so each game stores the same value whatever it held
    // before. If two members each add 1 to a 5, everybody receives 6 and then 7.
    std::optional<RelayTable> changes = write.add ? Sums(write.values, properties) : std::move(write.values);
    if (!changes) {
        return Refuse(context, "only ints can be added");
    }
    // Checks the final values before they are merged, so a refused write changes nothing.
    if (Objection objection = toRoom ? CheckRoomWrite(*changes, properties, context.sender.actor == Master())
                                     : CheckPlayerWrite(*changes, properties)) {
        return Refuse(context, std::move(*objection));
    }
    properties.Merge(*changes);
    // Members other than the master can write only scores, so such a writer has scored.
    context.sender.hasFought |= toRoom && context.sender.actor != Master();
    const auto isWritten = [&](const std::string& key) { return changes->Contains(key); };
    // The scene counts even if it is not listed, because searches skip rooms without one. This
    // must run before `changes` is moved away below.
    listingChanged |=
        toRoom && (changes->Contains(Online::SceneKey) || std::ranges::any_of(settings.listedKeys, isWritten));
    Forward(Protocol::WriteProperties{write.actor, std::move(*changes)}, Receivers::All, context);
    return true;
}

bool Room::On(Protocol::SetRoomFlags& flags, const MessageContext& context) {
    // A flag that the message leaves out keeps its value. Below, an absent flag equals neither
    // true nor false.
    const bool open = flags.open.value_or(settings.open);
    const bool visible = flags.visible.value_or(settings.visible);
    // Only the master may open a deathmatch. In an operation, every member opens the room once his match has loaded.
    const bool takesMaster =
        flags.open == false || (flags.open && IsDeathmatch(settings.properties)) || visible != settings.visible;
    if (takesMaster && context.sender.actor != Master()) {
        return Refuse(context, "only the master closes, hides or shows the room");
    }
    // Until the scene is set, the master may still close the room.
    if (flags.open == false && HasScene() && !IsDeathmatch(settings.properties)) {
        return Refuse(context, "an operation under way stays open for those who come back");
    }
    if (flags.visible == false && settings.lobby.empty()) {
        return Refuse(context, "a quick room can always be found");
    }
    // Set even if the room was open already, since it records that this member's game got as far
    // as opening it. `StrikesFrom` reads it.
    context.sender.hasBegun |= flags.open == true;
    // Must compare before the new values are stored.
    listingChanged |= open != settings.open || visible != settings.visible;
    settings.open = open;
    settings.visible = visible;
    Forward(flags, Receivers::All, context);
    return true;
}

bool Room::On(Protocol::RaiseEvent& event, const MessageContext& context) {
    // A refused event reaches none of the others, but the sender stays connected.
    if (Rules::RoomKeys::IsMasterEvent(event.code) && context.sender.actor != Master()) {
        return Refuse(context, "only the master raises event " + std::to_string(event.code));
    }
    const Receivers receivers = event.receivers;
    Forward(std::move(event), receivers, context);
    return true;
}

bool Room::On(Protocol::RemoteCall& call, const MessageContext& context) {
    // A call for a view that no longer exists is dropped without a complaint, as the object may
    // have been destroyed while the call was on its way.
    if (objects.Find(call.view)) {
        const Receivers receivers = call.receivers;
        context.sender.hasFought |= receivers == Receivers::Master;  // Only hits on enemies go to the master alone.
        Forward(std::move(call), receivers, context);
    }
    return true;
}

bool Room::On(Protocol::StateBatch& batch, const MessageContext& context) {
    // States are not stored, so a newcomer gets them only from batches sent after he has entered.
    Forward(std::move(batch), Receivers::Others, context);
    return true;
}

// ---- Objects

bool Room::On(Protocol::CreateObject& creation, const MessageContext& context) {
    Member& creator = context.sender;
    // With 1000 ids per actor, actor 2's range ends before 3000, so an object with 3 views may
    // start at 2997 at the latest. The count is checked first and then subtracted from the end,
    // because adding it to a huge id could overflow.
    const ViewId endOfRange = (creator.actor + 1) * Protocol::ViewIdsPerActor;
    if (creation.viewCount < 1 || creation.viewCount > Protocol::MostViewsPerObject || creation.id < creator.nextView ||
        creation.id > endOfRange - creation.viewCount) {
        return false;
    }
    // Ids must rise, and those of a refused object are used up too. So the removal sent below
    // cannot hit a later object with the same id.
    creator.nextView = creation.id + creation.viewCount;
    if (Objection objection = ObjectionTo(creation, creator)) {
        // The creator has already built the object and must remove it again.
        creator.session->Send(Stamped(Protocol::DestroyObject{creation.id}, creator.actor, context.time));
        return Refuse(context, std::move(*objection));
    }
    objects.Add(creation, creator.actor, context.time);
    Forward(std::move(creation), Receivers::Others, context);
    return true;
}

Objection Room::ObjectionTo(const Protocol::CreateObject& creation, const Member& creator) const {
    if (creation.roomObject && creator.actor != Master()) {
        return "only the master creates room objects";
    }
    const auto owner = creation.roomObject ? Rules::ObjectOwner::Room : Rules::ObjectOwner::Member;
    // The first entry that fits decides, so the order of the table matters if folders overlap.
    const auto right = std::ranges::find_if(creationRights, [&](const Rules::CreationRight& candidate) {
        return candidate.owner == owner && creation.templatePath.starts_with(candidate.folder);
    });
    if (right == creationRights.end()) {
        return "nobody creates such an object";
    }
    const auto isAlike = [&](ViewId id) { return objects.Find(id)->creation.templatePath.starts_with(right->folder); };
    // Counts what exists under the same folder, not just the same template, and the new object is
    // not yet among it. With a limit of 1, the second object is refused. Room objects are counted
    // together under owner 0.
    if (std::ranges::count_if(objects.IdsBelongingTo(creation.roomObject ? 0 : creator.actor), isAlike) >=
        right->most) {
        return "too many objects";
    }
    return CheckCreation(creation);
}

bool Room::On(Protocol::DestroyObject& destruction, const MessageContext& context) {
    const Online::NetworkObject* object = objects.Find(destruction.id);
    // `Find` also accepts the other views of an object, but only its first id may destroy it.
    if (!object || object->creation.id != destruction.id) {
        return true;  // already destroyed: its controller and the master may do so at the same time
    }
    // The master may destroy a room object even while another player controls it.
    const bool isMasters = object->creation.roomObject && context.sender.actor == Master();
    if (!isMasters && context.sender.actor != objects.ControllerOf(destruction.id, Master())) {
        // The master may just have given the object to another player. The sender has removed it already and must get
        // it back.
        ReplayObjects({destruction.id}, *context.sender.session, context.time);
        return true;
    }
    RemoveObject(destruction.id);
    Forward(destruction, Receivers::Others, context);
    return true;
}

void Room::RemoveObject(ViewId id) {
    // The requests for all views of the object go with it: for id 2001 with 3 views, those for
    // 2001 to 2003. The object must exist, and its view count must be read before it is removed.
    const ViewId end = id + objects.Find(id)->creation.viewCount;
    ownershipRequests.erase(ownershipRequests.lower_bound(id), ownershipRequests.lower_bound(end));
    objects.Remove(id);
}

bool Room::On(Protocol::RequestOwnership& request, const MessageContext& context) {
    const int requester = context.sender.actor;
    const Online::NetworkObject* object = objects.Find(request.view);
    // Only views of room objects can change hands on request. Other requests are ignored without
    // an answer.
    if (!object || !object->creation.roomObject || objects.OwnerOf(request.view) == requester) {
        return true;
    }
    std::vector<int>& requesters = ownershipRequests[request.view];
    // If the requester was still in the list, his earlier request has had no answer, so this one
    // also goes to the master. He moves to the end, so nobody is listed twice.
    const bool isUnanswered = std::erase(requesters, requester) > 0;
    requesters.push_back(requester);
    const int controller = objects.ControllerOf(request.view, Master());
    // Relies on the controller being a member, which is why `Leave` releases the leaver's views.
    FindMember(controller)->session->Send(Stamped(request, requester, context.time));
    if (isUnanswered && controller != Master()) {
        members.front().session->Send(Stamped(request, requester, context.time));
    }
    return true;
}

bool Room::On(Protocol::TransferOwnership& transfer, const MessageContext& context) {
    const Online::NetworkObject* object = objects.Find(transfer.view);
    const bool isMasters = object && object->creation.roomObject && context.sender.actor == Master();
    if (!isMasters && context.sender.actor != objects.ControllerOf(transfer.view, Master())) {
        return true;  // no fault: the master may just have given the view to another player
    }
    // Only players who have asked for a view can get it. Otherwise they could be made to control an object, or blamed
    // for it.
    if (std::erase(ownershipRequests[transfer.view], transfer.owner) > 0) {
        // Everybody is told, the sender included, so that all games change the owner at the same
        // point in the order of messages.
        objects.SetOwner(transfer.view, transfer.owner);
        Forward(transfer, Receivers::All, context);
    } else {
        // The player may have left meanwhile. Tell the sender that nothing has changed.
        transfer.owner = objects.OwnerOf(transfer.view);
        context.sender.session->Send(Stamped(transfer, context.sender.actor, context.time));
    }
    // Runs after a failed transfer too. If actors 3 and 4 have asked and 3 gets the view, 4's
    // request now goes to 3.
    ForwardRequests(transfer.view, context.time);
    return true;
}

void Room::ForwardRequests(ViewId view, std::int64_t time) {
    std::vector<int>& requesters = ownershipRequests[view];
    // The owner needs no request for what he already has.
    std::erase(requesters, objects.OwnerOf(view));
    for (const int requester : requesters) {
        Member& controller = *FindMember(objects.ControllerOf(view, Master()));
        controller.session->Send(Stamped(Protocol::RequestOwnership{view}, requester, time));
    }
}

}  // namespace Server::Relay
