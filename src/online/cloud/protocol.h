#pragma once

// The cloud's wire format: one JSON object in each WebSocket message.
//
// A request is {"id": n, "op": name, ...}. Requests run in order, and each is answered with
// {"id": n, "ok": result} or {"id": n, "error": code, "message": text}.
//
//     op             fields                          result
//     hello          version, instance, [secret]     the account's present address, or null without one;
//                                                    the first request of a connection
//     time                                           the server's Unix ms; also the heartbeat
//     signUp         email, password                 user
//     signIn         email, password                 user
//     signInAsGuest                                  user
//     resume         secret                          user
//     link           email, password                 the address as it is stored
//     token                                          {token, lifetime (ms)}
//     sendReset      email, [language]               null; the mail is in that language, as "tr"
//     signOut        [keep]                          null; with keep true the secret stays valid
//     read           path                            value
//     query          path, orderBy, [start], [end],  [[key, value], ...]; with show or count a value holds
//                    [limit], [fromEnd],             only what is at the route show, and the number of
//                    [show], [count]                 children at the route count
//     write          writes: [[path, value], ...]    null
//     onDisconnect   path, value                     null
//     call           name, arguments                 the function's result
//     listen         path, listener                  null
//     unlisten       listener                        null
//
//     user = {userId, email, secret}
//
// The server also sends, unasked:
//
//     {"listener": n, "changes": [[route, value], ...]}   to apply, in order, to the client's copy of
//                                                         the node; the first has the route ""
//     {"listener": n, "error": code, "message": text}     the listener has ended
//     {"signInEnded": code}                               the connection now belongs to nobody

#include <chrono>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/json.h"

namespace Online::Cloud::Protocol {

constexpr int Version = 1;

constexpr std::chrono::seconds HeartbeatInterval{10};
/// The client closes a connection when it has waited for an answer and heard nothing for this long.
constexpr std::chrono::seconds AnswerTimeout{15};
/// The server closes a connection when it has heard nothing for this long.
constexpr std::chrono::seconds SilenceTimeout{45};

constexpr std::size_t MinPasswordLength = 6;

// What the server offers over plain HTTPS, without a sign-in.
constexpr std::string_view OnlineCheckTarget = "/online";  ///< answers 204
constexpr std::string_view RemoteConfigTarget = "/config";
constexpr std::string_view FilesTarget = "/files/";
constexpr std::string_view PasswordResetTarget = "/reset";

/// Returns nothing if the text is not a JSON object or is nested too deeply.
std::optional<Engine::Json> Decode(std::string_view message);
std::string Encode(const Engine::Json& message);

}  // namespace Online::Cloud::Protocol
