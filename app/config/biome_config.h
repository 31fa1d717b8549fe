#pragma once
#include "core/records/config.h"
#include "core/util/vector2_int.h"
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include "engine/render/picture.h"
#include <string>
#include <vector>

// The parts of the world. Numbers are stored: never change them.
ENGINE_ENUM(BiomeType, STONEY_FALLS, RAINFOREST, SAVANNAH, PINES, JUNGLE)

// How a board is coloured.
struct BoardTintConfig {
    engine::Color InternalBorder{1, 1, 1, 1}, TileColor{1, 1, 1, 1};
    void Describe(engine::Fields& fields);
};

struct Biome {
    std::string Name;
    BiomeType Type = BiomeType::STONEY_FALLS;
    std::vector<Vector2Int> ChapterRange;
    BoardTintConfig BoardTint;

    // The text that players read.
    std::string LocKey;

    // The colours behind the cards of its animals, evenly spaced.
    std::vector<engine::Color> Gradient;

    std::shared_ptr<engine::Picture> JournalSidebarImage;
    std::string MusicName;
    void Describe(engine::Fields& fields);
};

// What is seen behind the board of some levels.
struct LevelBackgroundConfig {
    std::string Name;

    // Without one it is the default background.
    std::string LevelBackgroundPrefab;

    std::vector<Vector2Int> LevelRange;

    // What is heard there. Without one it is the music of all boards.
    std::string MusicName;

    std::string GetPrefabName() const;
    void Describe(engine::Fields& fields);
};

// What the parts of the world look and sound like: content/BiomeConfig.record. Ranges of chapters and levels go from x
// up to y - 1.
class BiomeConfig : public CorvaneConfig {
public:
    static engine::Ref<BiomeConfig> instance();
    void Describe(engine::Fields& fields) override;

    // The one of the player's chapter. Of several the last one counts, and without any the first of the list. Null for an
    // empty list.
    const Biome* GetCurrentBiome() const;
    const Biome* GetBiomeOfChapter(int chapter) const;

    // Null for a type that isn't listed.
    const Biome* GetBiome(BiomeType type) const;

    static std::string GetWorldMusicName();

    // The background of the player's level. Null when no range holds it.
    static const LevelBackgroundConfig* GetLevelBackground();

    std::vector<Biome> Biomes;
    std::string DefaultBackground;
    std::vector<LevelBackgroundConfig> LevelBackgrounds;

    // The tint of boards whose biome has none. With UseUniversalTint all boards have it.
    BoardTintConfig UniversalBoardTint;
    bool UseUniversalTint = false;
};
