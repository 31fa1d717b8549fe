/*
 * Holds the tables that turn a kind of level, or a piece of text from its file, into words one can
 * search for. LevelTagData is looked up by kind through WordsOf, while the keys of BlockTagData
 * are meant to be searched for in the level's text. Both tables are built at the first call and
 * live until the program ends, so the spans handed out stay valid.
 */
#include "tools/editors/playtest/level_tags.h"
#include <algorithm>

std::span<const LevelTags::Entry> LevelTags::LevelTagData() {
    static const std::vector<LevelTags::Entry> table = {
        {"focal", {"focal points", "long level", "multiple area"}},
        {"path", {"path", "skippy", "companion", "creature", "shoes"}},
        {"race", {"race", "rival", "sal", "skippy", "shoes"}},
    };
    return table;
}

// A quote stands for where a text of the level begins or ends: "box_2" is a crate, "wildbox" is none.
std::span<const LevelTags::Entry> LevelTags::BlockTagData() {
    // A key matches any text that contains it, so short keys reach far. Quotes narrow this: with
    // one on both sides, as for "pf", only that whole string matches, while "box with just the
    // opening quote also takes longer names that begin so.
    static const std::vector<LevelTags::Entry> table = {
        {"row_breaker", {"row", "line", "powerup", "breaker"}},
        {"column_breaker", {"column", "line", "powerup", "breaker"}},
        {"x_breaker", {"x_breaker", "xbreaker"}},
        {"bomb_breaker", {"bomb"}},
        {"rocket", {"butterfly"}},
        {"p2", {"plus", "extra"}},
        {"stun", {"stun", "extra"}},
        {"stationary_color_block", {"rock candy"}},
        {"mini_amulet", {"mini"}},
        {"shoe", {"token", "shoe"}},
        {"rainbow", {"rainbow"}},
        {"large_amulet", {"amulet"}},
        {"generator", {"well", "wishing"}},
        {"covercannon", {"cannon", "covercannon"}},
        {"ice", {"cover"}},
        {"waffle", {"bamboo", "stone"}},
        {R"("box)", {"box", "crate"}},
        {"magic_hat", {"birdhouse", "bird"}},
        {R"("Blankets")", {"blanket"}},
        {"fruit_basket", {"can", "soda", "cans"}},
        {"grass", {"grass", "leaves", "carpet"}},
        {"statue", {"statue"}},
        {"cage", {"cage", "ice cage", "container", "lock", "gate"}},
        {"vine", {"vine"}},
        {"conveyor", {"conveyor", "river", "belt"}},
        {"cocoon", {"ice", "spread", "spreadable"}},
        {"rocks", {"flower", "goo", "slime"}},
        {"metal_rock", {"stone"}},
        {"flan", {"coconut"}},
        {"colored_pie", {"pie"}},
        {"block_hider", {"mystery"}},
        {"web_builder", {"cloud1"}},
        {"adjacent_builder", {"cloud2"}},
        {"zoomcloud", {"cloud3"}},
        {"HippoModeMgr", {"hippo", "croc", "frog"}},
        {R"("pf")", {"pit", "pitfall"}},
    };
    return table;
}

// The result points into the table, which must outlive it. The key has to belong to the given
// table: "cage" is an entry of BlockTagData, so looking for it in LevelTagData gives an empty
// span.
std::span<const std::string_view> LevelTags::WordsOf(std::span<const Entry> table, std::string_view key) {
    auto found = std::ranges::find(table, key, &Entry::key);
    return found == table.end() ? std::span<const std::string_view>() : found->words;
}
