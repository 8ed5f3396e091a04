#include "support/playtest/proofreader.h"

#include <cctype>

#include <fmt/core.h>
#include <gtest/gtest.h>

#include "engine/ui/element.h"
#include "engine/ui/text.h"
#include "game/localization/text_table.h"

namespace Testing {

using namespace Engine;
using Kestrum::LocalizationSystem;
using Kestrum::TextTable;

namespace {

/// The beginnings of keys that take turns in the same label. Where one of a family shows, its longest must fit.
constexpr std::string_view Families[] = {"gametip", "gear",        "joinFailedInfo", "notification",
                                         "w_",      "taskMarusha", "taskOrlava",     "taskSelmin"};

constexpr int English = static_cast<int>(LocalizationSystem::Language::english);

using Entry = std::pair<const std::string, TextTable::Row>;

/// A stretch of a label's text: one of the table's, or else a name, a number or the like.
struct Phrase {
    const Entry* entry = nullptr;
    std::string verbatim;
};

struct Proof {
    Ui::Text* label = nullptr;
    bool isLiteral = false;
    std::vector<Phrase> phrases;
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

std::string Translation(const Entry& entry, int language) {
    std::string longest = entry.second[language];
    for (const std::string_view family : Families) {
        if (language == English || !entry.first.starts_with(family)) {
            continue;
        }
        for (const auto& [key, row] : TextTable::Get().Rows()) {
            if (key.starts_with(family) && row[language].size() > longest.size()) {
                longest = row[language];
            }
        }
    }
    return longest;
}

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

    for (int language = English + 1; language < LocalizationSystem::LanguageCount; ++language) {
        ShowIn(language, proofs);
        for (Ui::Text* label : labels) {
            if (!label->Overflows()) {
                continue;
            }
            const Vec2 box = label->GetElement().Size();
            const std::string fault = fmt::format("In {}, \"{}\" overflows {} ({:.0f}x{:.0f})",
                                                  LocalizationSystem::NameKey(LocalizationSystem::Language{language}),
                                                  label->PlainString(), label->GetEntity().Path(), box.x, box.y);
            if (reported.insert(fault).second) {
                ADD_FAILURE() << fault;
            }
        }
    }
    ShowIn(English, proofs);
}

}  // namespace Testing
