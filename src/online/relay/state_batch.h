/// The states of many views in few datagrams.
///
///   batch    round | entry...               integers as in protocol.h; the round counts up on each sender
///   entry    id minus that of the entry before | length | the view's state stream (state_stream.h)
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "online/relay/relay_types.h"

namespace Online {

struct ViewState {
    ViewId view = 0;
    std::string bytes;
    std::int64_t round = 0;  ///< On the receiver.
};

struct StateRound {
    std::int64_t number = 0;
    std::vector<ViewState> states;
};

/// As many batches as it takes for each to fit a datagram. It packs best when the ids ascend.
std::vector<std::string> PackStates(std::int64_t round, const std::vector<ViewState>& states);
/// Nothing when the batch is malformed.
std::optional<StateRound> UnpackStates(std::string_view batch);

}  // namespace Online
