/*
 * Every five seconds a job looks for one deletion request that has waited long enough, clears that
 * user's traces from the tree and passes the id on in `accountsToDelete`. The same clearing also
 * serves as the definition's `removeUser`, where no request is needed. The user's own tree tells
 * where the traces are (friends, invites, clan, name), so it is read first and removed last.
 */
#include "server/cloud/game/account_deletion.h"

#include "server/cloud/game/caller.h"
#include "server/cloud/game/clans.h"

namespace Server::Cloud {
namespace {

/// Only one account is deleted in each interval, because nobody else is served meanwhile.
constexpr std::chrono::seconds Interval(5);

void RemoveFromOthersTree(Transaction& tree, const std::string& otherId, const std::string& userId,
                          const std::string& username) {
    for (const char* list : {UserTree::MyFriends, UserTree::IncomingInvites, UserTree::SentInvites}) {
        tree.Remove(UserPath(otherId, Path(list)) / userId);
    }
    // These invitations are matched by the sender's name instead of his id, so each one has to be
    // read and compared.
    const Path invitations = UserPath(otherId, UserTree::OperationInvites);
    for (const Snapshot& invitation : tree.Read(invitations).Children()) {
        if (invitation.Child("Sender").AsString() == username) {
            tree.Remove(invitations / invitation.Key());
        }
    }
}

void DeleteAccount(Transaction& tree, const std::string& userId) {
    const Snapshot user = tree.Read(UserPath(userId));
    for (const char* list : {UserTree::MyFriends, UserTree::IncomingInvites, UserTree::SentInvites}) {
        for (const Snapshot& other : user.At(Path(list)).Children()) {
            RemoveFromOthersTree(tree, other.Key(), userId, user.At(UserTree::Username).Text());
        }
    }
    // Both calls look up the clan, the requests and the name in the user's tree, so they must come
    // before the loop that removes it.
    RemoveFromClans(tree, userId);
    ReleaseUsername(tree, userId);
    for (const char* root : {Roots::Users, Roots::Reports, Roots::DeleteAccountRequest}) {
        tree.Remove(Path(root) / userId);
    }
}

void DeleteDueAccounts(JobRun& run) {
    const Snapshot due = run.tree.Find(Query(Roots::DeleteAccountRequest, "SentTime")
                                           .StartAt(0)
                                           .EndAt(run.tree.Now() - Rules::DeletionDelayMilliseconds)
                                           .First(1));
    for (const Snapshot& request : due.Children()) {
        DeleteAccount(run.tree, request.Key());
        run.accountsToDelete.push_back(request.Key());
    }
}

}  // namespace

void AddAccountDeletion(Definition& definition) {
    // Lets the job's search by "SentTime" use an index.
    definition.indexes.push_back({Roots::DeleteAccountRequest, "SentTime"});
    definition.jobs.push_back({Interval, DeleteDueAccounts});
    definition.removeUser = DeleteAccount;
}

}  // namespace Server::Cloud
