#include "core/util/csv.h"
#include "core/log/log.h"
#include "engine/base/text.h"

// Where a field that begins with a quote ends: at a quote that is not doubled, else before the last doubled one. Quotes
// with nothing in between are plain text.
static std::size_t ClosingQuote(std::string_view line, std::size_t opening) {
    std::size_t last = line.npos;
    for (std::size_t i = opening + 1; i < line.size(); i++) {
        if (line[i] != '"') continue;
        bool isDoubled = i + 1 < line.size() && line[i + 1] == '"';
        if (i > opening + 1) last = i;
        if (!isDoubled) break;
        i++;
    }
    return last;
}

std::vector<std::string> CSVUtil::SplitCsvLine(std::string_view line) {
    std::vector<std::string> fields;
    // Each step goes past the comma, or past the line break, which ends an empty field of its own.
    for (std::size_t at = 0; at < line.size(); at++) {
        auto closing = line[at] == '"' ? ClosingQuote(line, at) : line.npos;
        bool isQuoted = closing != line.npos;
        auto from = isQuoted ? at + 1 : at;
        auto to = isQuoted ? closing : std::min(line.find_first_of(",\r\n", at), line.size());
        fields.emplace_back(line.substr(from, to - from));
        if (to == at) continue;
        at = isQuoted ? closing + 1 : to;
        if (at < line.size() && line[at] != ',') at--;
    }
    return fields;
}

CSVUtil::Grid CSVUtil::SplitCsvGrid(std::string_view text) {
    std::vector<std::vector<std::string>> lines;
    std::size_t width = 0;
    for (auto line : engine::Split(text, '\n')) width = std::max(width, lines.emplace_back(SplitCsvLine(line)).size());
    Grid grid(width + 1, std::vector<std::optional<std::string>>(lines.size() + 1));
    for (std::size_t y = 0; y < lines.size(); y++)
        for (std::size_t x = 0; x < lines[y].size(); x++) {
            auto& field = lines[y][x];
            for (auto at = field.find("\"\""); at != field.npos; at = field.find("\"\"", at + 1)) field.erase(at, 1);
            grid[x][y] = std::move(field);
        }
    return grid;
}

void CSVUtil::DebugOutputGrid(const Grid& grid) {
    std::string text;
    for (std::size_t y = 0; !grid.empty() && y + 1 < grid[0].size(); y++) {
        for (std::size_t x = 0; x + 1 < grid.size(); x++) text += grid[x][y].value_or("") + "|";
        text += '\n';
    }
    Log::Info("CSVUtil", text);
}
