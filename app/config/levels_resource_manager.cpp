/*
 * Lists levels, puts them in order, finds their neighbours, and takes a level's text back to an
 * older editor version. Lists come from the resources or, for editing, from the files on disk;
 * both sort orders rest on how LevelName takes a name apart. A downgrade compares the versions of
 * a level and a reference, then changes the parsed tree one version at a time and writes it as
 * text again.
 */
#include "app/config/levels_resource_manager.h"
#include "core/log/log.h"
#include "core/util/json.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

static const engine::Register<LevelsResourceManager> registeredLevelsResourceManager("LevelsResourceManager");

using namespace gs::data;

// ---------------------------------------------------------------------- Names

namespace {
// "1_12" and "mt_3": the world's number if it has one, and the level's.
struct LevelName {
    // Points into the name that was passed in, which has to live as long as this does.
    std::string_view world;
    std::optional<std::int64_t> worldNumber;
    // Stays 0 without an underscore, or when what follows the first one is no number.
    std::int64_t number = 0;

    explicit LevelName(std::string_view name) {
        auto line = name.find('_');
        world = name.substr(0, line);
        worldNumber = engine::ToInteger(world);
        if (line != name.npos) number = engine::ToInteger(name.substr(line + 1)).value_or(0);
    }
};

// Gives -1, 0 or 1. A difference of 64-bit numbers could overflow or not fit into an int.
template <class T> int Compare(const T& a, const T& b) { return int(a > b) - int(a < b); }
}

// Numbered worlds come first, by number, then the named ones by name. Levels go by number, not by
// letters: "2_5" stands before "10_1", and "mt_9" before "mt_10".
int LevelsResourceManager::sortTextAssets(std::string_view x, std::string_view y) {
    LevelName a(x), b(y);
    if (a.worldNumber.has_value() != b.worldNumber.has_value()) return a.worldNumber ? -1 : 1;
    int byWorld = a.worldNumber ? Compare(*a.worldNumber, *b.worldNumber) : Compare(a.world, b.world);
    return byWorld ? byWorld : Compare(a.number, b.number);
}

// Puts the named worlds first instead, so "mt_3" stands before "1_12". Within each group the order
// is that of sortTextAssets.
int LevelsResourceManager::sortCachedLevelNames(std::string_view x, std::string_view y) {
    bool isNumbered = LevelName(x).worldNumber.has_value(), isOtherNumbered = LevelName(y).worldNumber.has_value();
    if (isNumbered != isOtherNumbered) return isNumbered ? 1 : -1;
    return sortTextAssets(x, y);
}

// Cuts at the first dot after the last slash: "Json/mt_12.json" gives "mt_12". A path without a
// slash gives an empty name.
std::string LevelsResourceManager::GetLevelNameFromPath(std::string_view path) {
    auto slash = path.rfind('/');
    if (slash == path.npos) return {};
    auto name = path.substr(slash + 1);
    return std::string(name.substr(0, name.find('.')));
}

// ---------------------------------------------------------------------- Lists

LevelsResourceManager::Texts LevelsResourceManager::GetLevelsJsonCompressed() {
    // Not sorted here. Neighbor steps through the levels in just this order.
    return engine::Resources->LoadFolder<engine::Text>("JsonCompressed");
}

LevelsResourceManager::Texts LevelsResourceManager::GetLevelsJson() {
    auto levels = engine::Resources->LoadFolder<engine::Text>("Json");
    std::ranges::stable_sort(levels, [](auto& a, auto& b) { return sortTextAssets(a->FileName(), b->FileName()) < 0; });
    return levels;
}

std::vector<CachedLevel> LevelsResourceManager::GetLevelsJsonCompressedAsCached() {
    std::string folder = engine::Files->Content() + "/JsonCompressed/";
    if (!engine::Files->IsFolder(folder)) {
        Log::Warning(typeid(LevelsResourceManager), "There is no folder of levels to edit");
        return {};
    }
    std::vector<CachedLevel> levels;
    for (auto& file : engine::Files->List(folder)) {
        // The slash is put in front because GetLevelNameFromPath finds no name without one.
        std::string name = GetLevelNameFromPath("/" + file);
        auto parts = engine::Split(name, '_');
        // Comparing with the full file name turns away other endings and second dots: "mt_12.json"
        // is a level, "mt_12.old.json" and "mt_boss.json" are not.
        bool isLevel = file == name + ".json" && parts.size() == 2 && engine::ToInteger(parts[1]);
        if (!isLevel) continue;
        // A file that can't be read is left out, and the others are still listed.
        if (auto text = engine::Files->Read(folder + file)) levels.emplace_back(name, std::move(*text));
    }
    std::ranges::stable_sort(levels, [](auto& a, auto& b) { return sortCachedLevelNames(a.Name(), b.Name()) < 0; });
    return levels;
}

static std::string Neighbor(std::string_view levelName, int step) {
    auto levels = LevelsResourceManager::GetLevelsJsonCompressed();
    auto found = std::ranges::find(levels, levelName, [](auto& level) { return level->FileName(); });
    auto place = found - levels.begin() + step;
    // An unknown name has no neighbour, nor has an end of the list: of three levels the last has
    // place 2, and a step of 1 leads to 3, which gives an empty name.
    if (found == levels.end() || place < 0 || place >= std::ssize(levels)) return {};
    return std::string(levels[std::size_t(place)]->FileName());
}
std::string LevelsResourceManager::GetNextLevelName(std::string_view levelName) { return Neighbor(levelName, 1); }
std::string LevelsResourceManager::GetPreviousLevelName(std::string_view levelName) { return Neighbor(levelName, -1); }

// ---------------------------------------------------------------------- Older forms

// Today a map of colour weights has entries such as {"SWITCH": "0.5", "DICT": {"RED": 1}}; it used to have "0.5": {…}.
static void ReplaceV1ColorRatioMapWithNewFormat(const Dictionary& node, std::string_view key) {
    auto* map = node.Find(key);
    if (!map) return;
    // Filled apart from the map that is being walked through, and put in its place at the end.
    auto old = Dictionary::New();
    for (auto [name, entry] : map->AsDictionary())
        old.Set(Data::Get<std::string>(entry, "SWITCH"), Data::Get<Value>(entry, "DICT"));
    node.Set(key, old);
}

static void downgrade_v2_to_v1(const Dictionary& level) {
    auto* spawners = level.Find("LevelSpawners");
    if (!spawners) return;
    for (auto [name, spawner] : spawners->AsDictionary())
        ReplaceV1ColorRatioMapWithNewFormat(spawner.AsDictionary(), "DColorRatioMap");
}

static void downgrade_v3_to_v2(const Dictionary& level) {
    if (auto* board = level.Find("BoardModel"))
        ReplaceV1ColorRatioMapWithNewFormat(board->AsDictionary(), "ColorRatioMap");
}

// Most levels have comments, which the SDK refuses.
static Dictionary Read(const std::string& levelJson) {
    return CGUtil::ToTree(engine::Json::Parse(levelJson, "a level")).AsDictionary();
}

int LevelsResourceManager::GetEditorVersion(const std::string& levelJson) {
    // A level that doesn't name its version counts as version 1.
    return Data::Opt<int>(Read(levelJson), "EditorVersion", 1);
}

// The result must be another string than levelJson, which is still read after the result is
// cleared. When this fails, the result is empty.
bool LevelsResourceManager::DowngradeToReferenceLevel(const std::string& levelJson, const std::string& referenceJson,
                                                      std::string& result) {
    int from = GetEditorVersion(levelJson), to = GetEditorVersion(referenceJson);
    if (from == to) {
        // With equal versions the text is taken over as it is, comments included.
        result = levelJson;
        return true;
    }
    result.clear();
    if (to > from) {
        Log::Error(typeid(LevelsResourceManager), "You cannot upgrade a level, only downgrade, version {0} to {1}",
                   from, to);
        return false;
    }
    if (!downgradeFromLevelTo(levelJson, from, to, result)) return false;
    Log::Debug(typeid(LevelsResourceManager), "Downgraded level, version {0} to {1}", from, to);
    return true;
}

bool LevelsResourceManager::downgradeFromLevelTo(const std::string& levelJson, int from, int to, std::string& result) {
    // The first leads to version 1.
    constexpr void (*options[])(const Dictionary& level) = {downgrade_v2_to_v1, downgrade_v3_to_v2};
    auto level = Read(levelJson);
    result = levelJson;
    // The version is the one that a step leads to. From 3 to 1, the first round runs options[1]
    // and the second options[0]. From 4, the first would need options[2], which doesn't exist, so
    // it fails.
    for (int version = from - 1; version >= to; version--) {
        if (version < 1 || version > int(std::size(options))) {
            Log::Error(typeid(LevelsResourceManager),
                       "Level could not be downgraded to {0}.  The downgrade option doesn't exist.", version);
            result.clear();
            return false;
        }
        // Each step works on the tree that the one before has left, so their order matters.
        level.Set("EditorVersion", version);
        options[version - 1](level);
        result = JSON::Stringify(level);
    }
    return true;
}

BlockColors LevelsResourceManager::ReplaceColorInRatio(const Dictionary& weights, BlockColors color) {
    using enum BlockColors;
    std::string name(engine::NameOf(color));
    // Has to be read before the entry is set to 0.
    auto weight = Data::Get<double>(weights, name);
    weights.Set(name, 0);
    for (auto other : {RED, ORANGE, YELLOW, GREEN, BLUE, PURPLE}) {
        std::string otherName(engine::NameOf(other));
        // A colour that already has a weight keeps it.
        if (Data::Get<double>(weights, otherName) != 0) continue;
        weights.Set(otherName, weight);
        return other;
    }
    return NONE;
}
