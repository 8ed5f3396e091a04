#include "server/cloud/game/name_reservations.h"

#include "server/cloud/game/caller.h"

namespace Server::Cloud {
namespace {

constexpr std::chrono::minutes Interval(10);
constexpr std::chrono::milliseconds Lifetime = std::chrono::hours(24);
/// The most names that one run frees, so that it stays short. The rest wait for the next run.
constexpr int ReservationsPerRun = 100;

void NoteReservation(Transaction& notes, const LeafChange& change) {
    const Path users(Roots::Users);
    const std::string& text = change.path.Text();
    const bool isName = text.ends_with(UserTree::Username);
    if (!users.Contains(change.path) || !(isName || text.ends_with(UserTree::RegisterIsComplete))) {
        return;
    }
    const std::string userId(change.path.Keys()[users.Depth()]);
    const Path note = Path(Roots::NameReservations) / userId;
    if (isName && !change.after.is_null() && !IsRegistered(notes, userId)) {
        // Keep the time at which the first name was chosen, even if the player then chooses another.
        if (!notes.Exists(note)) {
            notes.Set(note / "Since", notes.Now());
        }
    } else if (isName || change.after != 0) {
        notes.Remove(note);
    }
}

void EndReservations(JobRun& run) {
    const Snapshot due = run.tree.Find(Query(Roots::NameReservations, "Since")
                                           .StartAt(0)
                                           .EndAt(run.tree.Now() - Lifetime.count())
                                           .First(ReservationsPerRun));
    for (const Snapshot& reservation : due.Children()) {
        ReleaseUsername(run.tree, reservation.Key());
        run.tree.Remove(UserPath(reservation.Key(), UserTree::Username));
        run.tree.Remove(Path(Roots::NameReservations) / reservation.Key());
    }
}

}  // namespace

void AddNameReservations(Definition& definition) {
    definition.indexes.push_back({Roots::NameReservations, "Since"});
    definition.annotations.emplace_back(NoteReservation);
    definition.jobs.push_back({Interval, EndReservations});
}

}  // namespace Server::Cloud
