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

    /// Maps the first cell of each row to the cell in the first column whose title contains `attributeId`. If a key
    /// repeats, its first row counts. Rows that are too short are skipped. Returns nothing if there is no such column.
    std::map<std::string, std::string> GetDictionaryValues(std::string_view attributeId) const;

private:
    std::vector<std::vector<std::string>> rows;
};

/// The texts of all languages, joined from one file for each area of the game.
class TextTable {
public:
    using Row = std::array<std::string, LocalizationSystem::LanguageCount>;

    /// Returns the table of all files in data/localisation. They are read once for the whole process, in the order of
    /// their names.
    static const TextTable& Get();

    /// The files that Get reads.
    static std::vector<std::filesystem::path> Pieces();

    /// Adds the texts of a file. A key that the table already has keeps its texts. A missing translation becomes an
    /// empty text.
    void Join(std::string_view piece);
    /// Null for an unknown key.
    const Row* Find(std::string_view key) const;
    const std::map<std::string, Row, std::less<>>& Rows() const { return rows; }

private:
    std::map<std::string, Row, std::less<>> rows;
};

}  // namespace Kestrum
