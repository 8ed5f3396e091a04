/*
 * Seals a room pass on the relay's side and opens it on the cloud's side with libsodium's
 * authenticated box. The relay combines its secret key with the cloud's public key, and the cloud
 * combines its own secret with the relay's key. Opening therefore succeeds just for text made with
 * the matching pair and left unchanged.
 */
#include "online/cloud/room_pass.h"

#include <sodium.h>

#include "online/transport/encoding.h"
#include "online/transport/secrets.h"

namespace Online::Encoding {

using Cloud::RoomPass;

template <>
constexpr std::tuple Fields<RoomPass>{&RoomPass::userId, &RoomPass::realm, &RoomPass::room, &RoomPass::expiresAt};

}  // namespace Online::Encoding

namespace Online::Cloud {

namespace {

constexpr std::size_t NonceSize = crypto_box_NONCEBYTES;

}  // namespace

std::string IssueRoomPass(const SealingKeyPair& relay, const TokenVerifier& cloud, const RoomPass& pass) {
    PrepareCryptography();
    const std::string fields = Encoding::Written(pass);
    std::vector<std::uint8_t> bytes(NonceSize + fields.size() + crypto_box_MACBYTES);
    // The key pair stays the same from pass to pass, so the nonce has to differ; repeating one
    // would expose the contents.
    randombytes_buf(bytes.data(), NonceSize);
    SealingKey cloudKey{};
    // The cloud's key is an Ed25519 signing key, while the box needs its Curve25519 form. If the
    // conversion fails, nothing is encrypted and the caller gets an empty text.
    const bool isSealed =
        crypto_sign_ed25519_pk_to_curve25519(cloudKey.data(), cloud.publicKey.data()) == 0 &&
        crypto_box_easy(bytes.data() + NonceSize, reinterpret_cast<const std::uint8_t*>(fields.data()), fields.size(),
                        bytes.data(), cloudKey.data(), relay.secretKey.data()) == 0;
    return isSealed ? ToHex(bytes) : "";
}

std::optional<RoomPass> ReadRoomPass(const TokenSigner& cloud, const SealingKey& relayKey, std::string_view text) {
    std::vector<std::uint8_t> bytes(text.size() / 2);
    // The sizes are unsigned, so without this minimum the subtraction below would wrap round to a
    // huge length.
    if (!FromHex(text, bytes) || bytes.size() < NonceSize + crypto_box_MACBYTES) {
        return std::nullopt;
    }
    std::string fields(bytes.size() - NonceSize - crypto_box_MACBYTES, '\0');
    if (crypto_box_open_easy(reinterpret_cast<std::uint8_t*>(fields.data()), bytes.data() + NonceSize,
                             bytes.size() - NonceSize, bytes.data(), relayKey.data(),
                             cloud.SealingSecret().data()) != 0) {
        return std::nullopt;
    }
    std::string_view unread = fields;
    return Encoding::Taken<RoomPass>(unread);
}

}  // namespace Online::Cloud
