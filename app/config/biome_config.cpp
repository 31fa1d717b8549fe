/*
 * Finds the look and music that belong to the player's place in the game. Chapters lead to biomes
 * and levels to backgrounds, both through the same search over ranges. A chapter outside all
 * ranges still gets a biome if one is listed, while such a level gets no background.
 */
#include "app/config/biome_config.h"
#include "app/player/player_state.h"
#include "app/player/story_progress.h"
#include "core/constants/sfx_names.h"

static const engine::Register<BiomeConfig> registered("BiomeConfig");

void BoardTintConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(InternalBorder, TileColor); }
void Biome::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, Type, ChapterRange, BoardTint, LocKey, Gradient, JournalSidebarImage, MusicName);
}
void LevelBackgroundConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, LevelBackgroundPrefab, LevelRange, MusicName);
}
void BiomeConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Biomes, DefaultBackground, LevelBackgrounds, UseUniversalTint, UniversalBoardTint);
}

engine::Ref<BiomeConfig> BiomeConfig::instance() { return Shipped<BiomeConfig>("BiomeConfig"); }

// The last element one of whose ranges holds a number, or null.
template <class T>
static const T* LastWith(const std::vector<T>& list, const std::vector<Vector2Int> T::*ranges, int number) {
    // The end is left out so that neighbours can share a number: with {1, 5} and {5, 9}, 5 belongs
    // to the second only. A range like {5, 5} holds nothing.
    auto holds = [number](Vector2Int range) { return range.x <= number && number < range.y; };
    const T* found = nullptr;
    // Runs to the end on purpose, since a later entry overrides an earlier one.
    for (auto& each : list)
        if (std::ranges::any_of(each.*ranges, holds)) found = &each;
    return found;
}

const Biome* BiomeConfig::GetCurrentBiome() const { return GetBiomeOfChapter(StoryUtil::GetPlayerChapter()); }
const Biome* BiomeConfig::GetBiomeOfChapter(int chapter) const {
    auto* found = LastWith(Biomes, &Biome::ChapterRange, chapter);
    // With an empty list found is null and is returned as it is, so Biomes[0] is read only when it
    // exists.
    return found || Biomes.empty() ? found : &Biomes[0];
}
const Biome* BiomeConfig::GetBiome(BiomeType type) const {
    auto found = std::ranges::find(Biomes, type, &Biome::Type);
    return found == Biomes.end() ? nullptr : &*found;
}
std::string BiomeConfig::GetWorldMusicName() {
    auto config = instance();
    auto* biome = config ? config->GetCurrentBiome() : nullptr;
    // The standard tune covers a missing config, an empty list of biomes and a biome without
    // music.
    return biome && !biome->MusicName.empty() ? biome->MusicName : SFXNames::BGM_STONYCHILLED;
}
const LevelBackgroundConfig* BiomeConfig::GetLevelBackground() {
    auto config = instance();
    if (!config) return nullptr;
    return LastWith(config->LevelBackgrounds, &LevelBackgroundConfig::LevelRange, PlayerState::CurrentLevel());
}
std::string LevelBackgroundConfig::GetPrefabName() const {
    if (!LevelBackgroundPrefab.empty()) return LevelBackgroundPrefab;
    auto config = BiomeConfig::instance();
    return config ? config->DefaultBackground : "";
}
