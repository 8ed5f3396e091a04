#pragma once

#include <string>
#include <vector>

#include "game/base/framework/singleton.h"
#include "game/base/localization/localization_system.h"

namespace Kestrum::Morvask2 {

/// The texts of the two agreements, as markup.
struct TermsContent : SingletonConfigAsset<TermsContent> {
    enum Agreement { Privacy, UserAgreement, AgreementCount };

    // By language.
    std::vector<std::string> privacys;
    std::vector<std::string> userAgreements;

    /// Returns "null" if `termsNo` is no Agreement.
    std::string GetTerms(int termsNo, LocalizationSystem::Language language) const {
        if (termsNo != Privacy && termsNo != UserAgreement) {
            return "null";
        }
        return (termsNo == Privacy ? privacys : userAgreements).at(static_cast<std::size_t>(language));
    }
};

}  // namespace Kestrum::Morvask2
