#pragma once

#include <string>

#include <openssl/types.h>

namespace Online {

/// SHA-256 in lower-case hex; empty for no certificate.
std::string FingerprintOf(const X509* certificate);

}  // namespace Online
