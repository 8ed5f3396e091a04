/// The states of many views in few datagrams.
///
///   batch    round | entry...               integers as in protocol.h; each sender counts its rounds
///   entry    id minus the previous entry's id | length | the view's state stream (state_stream.h)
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
    std::int64_t round = 0;  ///< set by `UnpackStates` only
};

struct StateRound {
    std::int64_t number = 0;
    std::vector<ViewState> states;
};

/// Splits the states into batches that each fit a datagram. Ascending ids make the smallest batches.
std::vector<std::string> PackStates(std::int64_t round, const std::vector<ViewState>& states);
/// Returns nothing if the batch is malformed.
std::optional<StateRound> UnpackStates(std::string_view batch);

}  // namespace Online
