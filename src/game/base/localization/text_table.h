#pragma once

#include <array>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/base/localization/localization_system.h"

namespace Kestrum {

/// Splits one comma-separated table. A row is a line; a cell in double quotes may hold commas.
class CSVLoader {
public:
    explicit CSVLoader(std::string_view text);

    /// From the first cell of each row to its cell in the first column whose title contains `attributeId`. The first
    /// row with a key wins, and rows that are too short are skipped. Empty if there is no such column.
    std::map<std::string, std::string> GetDictionaryValues(std::string_view attributeId) const;

private:
    std::vector<std::vector<std::string>> rows;
};

/// The texts of all languages, joined from one piece for each area of the game.
class TextTable {
public:
    using Row = std::array<std::string, LocalizationSystem::LanguageCount>;

    /// Every piece in data/localisation, in the order of their names. Read once for the whole process.
    static const TextTable& Get();

    /// The files that Get reads.
    static std::vector<std::filesystem::path> Pieces();

    /// Keys that are already known keep their texts. Where the piece has no translation, there is no text.
    void Join(std::string_view piece);
    /// Null for an unknown key.
    const Row* Find(std::string_view key) const;
    const std::map<std::string, Row, std::less<>>& Rows() const { return rows; }

private:
    std::map<std::string, Row, std::less<>> rows;
};

}  // namespace Kestrum
