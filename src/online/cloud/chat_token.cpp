/*
 * Turns a chat permit into a signed text token and back. Issuing encodes the fields as bytes,
 * writes them in hex behind the prefix and signs the whole text; reading undoes these steps in
 * reverse, starting with the signature.
 */
#include "online/cloud/chat_token.h"

#include "online/transport/encoding.h"
#include "online/transport/secrets.h"

namespace Online::Encoding {

using Cloud::ChatPermit;

// Issuing and reading share this order, so changing it breaks tokens that are already in use.
template <>
constexpr std::tuple Fields<ChatPermit>{&ChatPermit::userId,      &ChatPermit::userName,   &ChatPermit::channel,
                                        &ChatPermit::allowsVoice, &ChatPermit::mutedUntil, &ChatPermit::id,
                                        &ChatPermit::expiresAt};

}  // namespace Online::Encoding

namespace Online::Cloud {

namespace {

constexpr std::string_view Prefix = "m2chat1.";

}  // namespace

std::string IssueChatToken(const TokenSigner& signer, const ChatPermit& permit) {
    const std::string fields = Encoding::Written(permit);
    return signer.Sign(std::string(Prefix) +
                       ToHex(std::span(reinterpret_cast<const std::uint8_t*>(fields.data()), fields.size())));
}

std::optional<ChatPermit> ReadChatToken(const TokenVerifier& cloud, std::string_view token) {
    const std::string_view digits = cloud.SignedText(token, Prefix).value_or("");
    // Two hex digits make one byte: 10 digits need room for 5.
    std::string fields(digits.size() / 2, '\0');
    if (!FromHex(digits, std::span(reinterpret_cast<std::uint8_t*>(fields.data()), fields.size()))) {
        return std::nullopt;
    }
    // A view into `fields`, which must therefore outlive the decoding.
    std::string_view unread = fields;
    return Encoding::Taken<ChatPermit>(unread);
}

}  // namespace Online::Cloud
