#pragma once
#include "app/game/level_selection.h"
#include "core/constants/piece_kinds.h"
#include "core/engine.h"
#include "gs/data/value.h"
#include <vector>

namespace engine {
class Text;
}

// The levels that ship, as a list, and level files in the form of older editors. Levels are named by world and number:
// "1_12", or "mt_3" where the world has a name.
struct LevelsResourceManager {
    using Texts = std::vector<std::shared_ptr<engine::Text>>;

    // In the order of the resources; those of the old form by world and number.
    static Texts GetLevelsJsonCompressed();
    static Texts GetLevelsJson();

    // For the level editor, from the project's own folder. On a device there is none.
    static std::vector<CachedLevel> GetLevelsJsonCompressedAsCached();

    // "1_2" from "JsonCompressed/1_2.json". Empty without a folder.
    static std::string GetLevelNameFromPath(std::string_view path);

    // The neighbours in GetLevelsJsonCompressed. Empty at its ends and for an unknown name.
    static std::string GetNextLevelName(std::string_view levelName);
    static std::string GetPreviousLevelName(std::string_view levelName);

    // Writes a level as the editor of another level wrote it, so that the two can be compared. Only older forms are
    // possible. False, with an error in the log: the result isn't that level.
    static bool DowngradeToReferenceLevel(const std::string& levelJson, const std::string& referenceJson,
                                          std::string& result);
    static bool downgradeFromLevelTo(const std::string& levelJson, int from, int to, std::string& result);
    static int GetEditorVersion(const std::string& levelJson);

    // Hands the weight of a colour to the first colour that has none, and answers that one. NONE: all have weights, and
    // the colour's own is lost.
    static BlockColors ReplaceColorInRatio(const gs::data::Dictionary& weights, BlockColors color);

    // These compare names: below 0, 0 or above 0. Levels without a numbered world come last, or first for the editor.
    static int sortTextAssets(std::string_view x, std::string_view y);
    static int sortCachedLevelNames(std::string_view x, std::string_view y);
};
