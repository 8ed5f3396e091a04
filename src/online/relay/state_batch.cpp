/*
 * Packs the states of single views into byte strings and takes them apart again at the other end.
 * PackStates begins each string with the round, so that one can be read without the others.
 * UnpackStates retraces the same fields and gives the round to every state.
 */
#include "online/relay/state_batch.h"

#include <utility>

#include "online/relay/protocol.h"

namespace Online {

using namespace RelayProtocol;

std::vector<std::string> PackStates(std::int64_t round, const std::vector<ViewState>& states) {
    constexpr std::size_t LongestEntryHead = 8;  // bytes
    std::vector<std::string> batches;
    std::int64_t previous = 0;
    for (const ViewState& state : states) {
        // A state that is too large for the limit still goes out, in a batch of its own.
        if (batches.empty() || batches.back().size() + LongestEntryHead + state.bytes.size() > LargestStateBatch) {
            AppendInteger(batches.emplace_back(), round);
            previous = 0;
        }
        std::string& batch = batches.back();
        // Ids 1001, 1002 and 1005 are written as 1001, 1 and 3.
        AppendInteger(batch, state.view - std::exchange(previous, state.view));
        AppendInteger(batch, std::ssize(state.bytes));
        batch.append(state.bytes);
    }
    return batches;
}

std::optional<StateRound> UnpackStates(std::string_view batch) {
    const std::optional<std::int64_t> number = TakeInteger(batch);
    if (!number) {
        return std::nullopt;
    }
    StateRound round{.number = *number};
    std::int64_t view = 0;
    while (!batch.empty()) {
        const std::optional<std::int64_t> step = TakeInteger(batch);
        const std::optional<std::int64_t> length = TakeInteger(batch);
        // The length is compared with what is left after both integers. One bad entry discards the
        // whole batch.
        if (!step || !std::in_range<ViewId>(*step) || !length || *length < 0 || *length > std::ssize(batch)) {
            return std::nullopt;
        }
        view += *step;
        if (!std::in_range<ViewId>(view)) {
            return std::nullopt;
        }
        round.states.push_back({static_cast<ViewId>(view), std::string(batch.substr(0, *length)), *number});
        batch.remove_prefix(*length);
    }
    return round;
}

}  // namespace Online
