#pragma once

#include "game/services/settings/terms_content.h"

namespace Content {

/// Reads data/agreements/<name>.<language code>.txt. English stands in for a language that has no file.
Kestrum::Morvask2::TermsContent BuildTermsContent();

}  // namespace Content
