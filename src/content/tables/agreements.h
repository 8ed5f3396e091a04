#pragma once

#include "game/services/settings/terms_content.h"

namespace Content {

/// Reads data/agreements/<name>.<language code>.txt. A language without a file gets the English text.
Kestrum::Morvask2::TermsContent BuildTermsContent();

}  // namespace Content
