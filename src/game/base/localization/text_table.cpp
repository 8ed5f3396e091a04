/*
 * Reads the comma-separated files of texts and joins them into one table with a row of all
 * languages for each key. CSVLoader splits a file into cells and hands out one language's column
 * at a time; Join gathers these columns into rows. The files are joined in sorted order, and the
 * first file with a key decides its whole row.
 */
#include "game/base/localization/text_table.h"

#include <algorithm>

#include "engine/core/cache.h"
#include "engine/core/files.h"
#include "engine/core/text.h"
#include "rules/json_reader.h"

namespace Kestrum {
namespace {

/// Removes quotes and leading spaces. Trailing spaces stay, because code appends a number to some texts.
std::string TrimCell(std::string_view cell) {
    // If the cell holds nothing but spaces and quotes, the search returns npos, which is limited
    // to the cell's size and leaves it empty.
    cell.remove_prefix(std::min(cell.find_first_not_of(" \""), cell.size()));
    // The carriage return comes from files with Windows line ends. If nothing is left, npos + 1
    // wraps to 0 and the result is empty.
    return std::string(cell.substr(0, cell.find_last_not_of("\r\"") + 1));
}

// Commas split only outside quotes: a,"b, c",d gives the cells a / b, c / d. The quotes are still
// in each slice, and TrimCell removes them. Even an empty line gives one cell, so
// GetDictionaryValues may take the front of any row.
std::vector<std::string> SplitRow(std::string_view line) {
    std::vector<std::string> cells;
    std::size_t cellStart = 0;
    bool quoted = false;
    for (std::size_t index = 0; index < line.size(); ++index) {
        if (line[index] == '"') {
            quoted = !quoted;
        } else if (line[index] == ',' && !quoted) {
            cells.push_back(TrimCell(line.substr(cellStart, index - cellStart)));
            cellStart = index + 1;
        }
    }
    cells.push_back(TrimCell(line.substr(cellStart)));
    return cells;
}

TextTable ReadPieces() {
    TextTable table;
    for (const std::filesystem::path& file : TextTable::Pieces()) {
        table.Join(Rules::ValueOrThrow(ReadFile(file)));
    }
    return table;
}

}  // namespace

CSVLoader::CSVLoader(std::string_view text) {
    for (const std::string_view line : Split(text, '\n')) {
        rows.push_back(SplitRow(line));
    }
}

std::map<std::string, std::string> CSVLoader::GetDictionaryValues(std::string_view attributeId) const {
    std::map<std::string, std::string> values;
    if (rows.empty()) {
        return values;
    }
    const std::vector<std::string>& header = rows.front();
    const auto title = std::ranges::find_if(
        header, [&](const std::string& cell) { return cell.find(attributeId) != std::string::npos; });
    if (title == header.end()) {
        return values;
    }
    const auto column = static_cast<std::size_t>(title - header.begin());
    for (const std::vector<std::string>& row : rows) {
        if (column < row.size()) {
            values.try_emplace(row.front(), row[column]);
        }
    }
    return values;
}

const TextTable& TextTable::Get() {
    // The reference relies on the cache to keep the table alive.
    return *Cached<TextTable>("localisation", ReadPieces);
}

std::vector<std::filesystem::path> TextTable::Pieces() {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(DataPath("localisation"))) {
        if (entry.path().extension() == ".csv") {
            files.push_back(entry.path());
        }
    }
    // A directory is listed in no particular order. Since the first file with a key wins, sorting
    // makes the result the same on each machine.
    std::ranges::sort(files);
    return files;
}

void TextTable::Join(std::string_view piece) {
    const CSVLoader loader(piece);
    std::map<std::string, Row, std::less<>> added;
    for (int column = 0; column < LocalizationSystem::LanguageCount; ++column) {
        const auto language = static_cast<LocalizationSystem::Language>(column);
        for (const auto& [key, text] : loader.GetDictionaryValues(LocalizationSystem::ColumnCode(language))) {
            // English enters a key even with an empty text, so that Find knows it. Other languages
            // enter only texts that are not empty; cells left out stay empty in the row.
            if (language == LocalizationSystem::Language::english) {
                added[key].front() = text;
            } else if (!text.empty()) {
                added[key][column] = text;
            }
        }
    }
    // Moves over only the keys that the table lacks. A later file therefore cannot fill gaps in a
    // row that is already there.
    rows.merge(added);
}

const TextTable::Row* TextTable::Find(std::string_view key) const {
    const auto found = rows.find(key);
    return found != rows.end() ? &found->second : nullptr;
}

}  // namespace Kestrum
