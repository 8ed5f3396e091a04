#include "support/playtest/proofreader.h"

#include <cctype>
#include <map>
#include <regex>

#include <fmt/core.h>
#include <gtest/gtest.h>

#include "engine/ui/element.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/base/localization/text_table.h"

namespace Testing {

using namespace Engine;
using Kestrum::LocalizationSystem;
using Kestrum::TextTable;

namespace {

/// Patterns of text keys. The texts of one family take turns in the same label, so where one of them shows, the longest
/// must fit.
constexpr const char* Families[] = {
    // Signing in
    "connectionInfo|connectToService|serverConnectInfo|checkVersion|loggingIn|identityVerified|dataInfo",
    "notification.*|at[23]|signUpError|invalidEmail|wrongPassword|userNotFound|timeOutError",
    "internetFaildTitle|serviceFailTitle|databaseErrorTitle|accountDataTitle",
    "serviceFailInfo|serverFaildInfo|accountDataInfo|anotherServerInfo",
    // Refusals and lost links
    "insufficient.*|username(First)?Info|usernameHidden|reviewInfo|adTimeLimit|notAvailable|noHaveItem",
    "sww|cooldownInfo|requestRunning",
    "joinFailedInfo.*",
    "disconnectBy.*|.*[eE]xception.*|.*Timeout|.*Err|serverAddress.*|invalid(Auth|Region).*|maxCcu.*|operationNot.*",
    // The menu
    "sign(ing)?Out(Guest)?Info",
    "reset(AllOptions|Basic|Graphics|Audio|Controller)",
    "samples.*",
    "w_.*",
    "gear.*",
    "weapon[A-Z].*",
    "(vehicle|helicopter)[A-Z].*",
    // A match
    "gametip.*",
    "(marusha|orlava|selmin|depot)Upper",
    "task(Marusha|Orlava|Selmin).*",
    "Squad.",
    "Squad.short",
    "round(Won|Lost|Drawn)",
    "getAmmo|drive|getIn|callVeh|callHelicopter",
};

constexpr int English = static_cast<int>(LocalizationSystem::Language::english);

using Entry = std::pair<const std::string, TextTable::Row>;

/// A part of a label's text: an entry of the text table, or else a name, a number or the like.
struct Phrase {
    const Entry* entry = nullptr;
    std::string verbatim;
};

struct Proof {
    Ui::Text* label = nullptr;
    bool isLiteral = false;
    std::vector<Phrase> phrases;
    std::vector<Ui::Element*> holders;  ///< The elements above the label that hold it wholly in English.
};

bool IsInsideAWord(std::string_view text, std::size_t offset) {
    const auto isLetter = [&](std::size_t index) { return std::isalnum(static_cast<unsigned char>(text[index])); };
    return offset > 0 && offset < text.size() && isLetter(offset - 1) && isLetter(offset);
}

/// The entry with the longest English text that stands at `offset` in whole words.
const Entry* EntryAt(std::string_view text, std::size_t offset) {
    if (IsInsideAWord(text, offset) || !std::isalnum(static_cast<unsigned char>(text[offset]))) {
        return nullptr;
    }
    const Entry* longest = nullptr;
    for (const Entry& entry : TextTable::Get().Rows()) {
        const std::string& english = entry.second.front();
        if (text.substr(offset).starts_with(english) && !IsInsideAWord(text, offset + english.size()) &&
            english.size() > (longest ? longest->second.front().size() : 0)) {
            longest = &entry;
        }
    }
    return longest;
}

std::vector<Phrase> SplitIntoPhrases(std::string_view text) {
    std::vector<Phrase> phrases(1);
    for (std::size_t offset = 0; offset < text.size();) {
        if (const Entry* entry = EntryAt(text, offset)) {
            phrases.push_back({.entry = entry});
            phrases.emplace_back();
            offset += entry->second.front().size();
        } else {
            phrases.back().verbatim += text[offset++];
        }
    }
    return phrases;
}

/// For each key that has a family, the family's longest text in each language.
std::map<std::string, TextTable::Row> LongestOfFamilies() {
    std::map<std::string, TextTable::Row> longestOf;
    for (const char* family : Families) {
        const std::regex pattern(family);
        std::vector<std::string> members;
        TextTable::Row longest;
        for (const auto& [key, row] : TextTable::Get().Rows()) {
            if (std::regex_match(key, pattern)) {
                members.push_back(key);
                std::ranges::transform(row, longest, longest.begin(), [](const auto& one, const auto& other) {
                    return one.size() > other.size() ? one : other;
                });
            }
        }
        EXPECT_GT(members.size(), 1u) << "There is no family " << family;
        for (const std::string& key : members) {
            longestOf[key] = longest;
        }
    }
    return longestOf;
}

const std::string& Translation(const Entry& entry, int language) {
    static const std::map<std::string, TextTable::Row> longestOf = LongestOfFamilies();
    const auto family = longestOf.find(entry.first);
    return language == English || family == longestOf.end() ? entry.second[language] : family->second[language];
}

bool Holds(Ui::Element& holder, Ui::Text& label) {
    constexpr float Slack = 1;  ///< pixels
    const Rect outer = holder.ScreenRect();
    const Rect inner = label.GetElement().ScreenRect();
    return glm::all(glm::lessThanEqual(outer.min - Slack, inner.min)) &&
           glm::all(glm::lessThanEqual(inner.max, outer.max + Slack));
}

/// The elements that hold a label, up to the canvas or to a list, because a list may scroll its labels out of view.
std::vector<Ui::Element*> HoldersOf(Ui::Text& label) {
    std::vector<Ui::Element*> holders;
    for (Ui::Element* above = label.GetElement().ParentElement(); above && !above->GetEntity().Get<Ui::ScrollView>();
         above = above->ParentElement()) {
        if (Holds(*above, label)) {
            holders.push_back(above);
        }
    }
    return holders;
}

std::string Describe(Ui::Element& element) {
    return fmt::format("{} ({:.0f}x{:.0f})", element.GetEntity().Path(), element.Size().x, element.Size().y);
}

/// Finds labels that are too small for their text, or that have grown with it beyond their card or the screen.
std::vector<std::string> FaultsOf(const std::vector<Ui::Text*>& labels, const std::vector<Proof>& proofs) {
    std::vector<std::string> faults;
    for (Ui::Text* label : labels) {
        if (label->Overflows()) {
            faults.push_back(fmt::format("\"{}\" overflows {}", label->PlainString(), Describe(label->GetElement())));
        }
    }
    for (const Proof& proof : proofs) {
        const auto left =
            std::ranges::find_if(proof.holders, [&](auto* holder) { return !Holds(*holder, *proof.label); });
        if (left != proof.holders.end()) {
            faults.push_back(fmt::format("\"{}\" sticks out of {}", proof.label->PlainString(), Describe(**left)));
        }
    }
    return faults;
}

/// While it lives, elements that slide in or out lie where they come to rest, so that no label is reported for being on
/// its way.
class AtRest {
public:
    explicit AtRest(const std::vector<Ui::Text*>& labels) {
        for (Ui::Text* label : labels) {
            for (Ui::Element* above = &label->GetElement(); above; above = above->ParentElement()) {
                if (above->Shift() != Vec2()) {
                    sliding.emplace_back(above, above->Shift());
                    above->SetShift({});
                }
            }
        }
    }
    ~AtRest() {
        for (const auto& [element, shift] : sliding) {
            element->SetShift(shift);
        }
    }

private:
    std::vector<std::pair<Ui::Element*, Vec2>> sliding;
};

void ShowIn(int language, const std::vector<Proof>& proofs) {
    for (const Proof& proof : proofs) {
        std::string text;
        for (const Phrase& phrase : proof.phrases) {
            text += phrase.entry ? Translation(*phrase.entry, language) : phrase.verbatim;
        }
        if (proof.isLiteral) {
            proof.label->SetLiteral(text);
        } else {
            proof.label->SetText(text);
        }
    }
}

}  // namespace

void Proofreader::Read(App& app, const std::vector<Ui::Text*>& labels) {
    const App::Scope scope(app);
    if (LocalizationSystem::GetLanguage() != LocalizationSystem::Language::english) {
        return;
    }
    std::vector<Proof> proofs;
    bool hasNews = false;
    for (Ui::Text* label : labels) {
        std::vector<Phrase> phrases = SplitIntoPhrases(label->GetText());
        if (phrases.size() > 1) {
            proofs.push_back({label, label->IsLiteral(), std::move(phrases)});
            const Vec2 box = label->GetElement().Size();
            const std::string sight = fmt::format("{} {} {:.0f}", label->GetEntity().Path(), label->GetText(), box.x);
            hasNews |= alreadyRead.insert(sight).second;
        }
    }
    if (!hasNews) {
        return;
    }

    const AtRest still(labels);
    for (Proof& proof : proofs) {
        proof.holders = HoldersOf(*proof.label);
    }
    for (int language = English + 1; language < LocalizationSystem::LanguageCount; ++language) {
        ShowIn(language, proofs);
        const std::string_view name = LocalizationSystem::NameKey(LocalizationSystem::Language{language});
        for (const std::string& found : FaultsOf(labels, proofs)) {
            const std::string fault = fmt::format("In {}, {}", name, found);
            if (reported.insert(fault).second) {
                ADD_FAILURE() << fault;
            }
        }
    }
    ShowIn(English, proofs);
}

}  // namespace Testing
