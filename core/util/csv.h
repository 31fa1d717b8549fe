#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Tables as comma-separated text.
struct CSVUtil {
    // By column, then row. The last column and the last row are empty, and so are cells that a short line lacks.
    using Grid = std::vector<std::vector<std::optional<std::string>>>;

    // Quotes around a field go. Doubled quotes in it stay doubled.
    static std::vector<std::string> SplitCsvLine(std::string_view line);

    // Here doubled quotes become single ones.
    static Grid SplitCsvGrid(std::string_view text);

    // Writes the table into the log.
    static void DebugOutputGrid(const Grid& grid);
};
