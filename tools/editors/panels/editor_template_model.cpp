/*
 * Builds the lists of names from which the level editor offers pieces, goals, spawnable pieces,
 * colours and spawners. The constructor runs the Define methods once; each assigns members of its
 * own and reads none of the others', so their order is free. Names are plain strings here, and
 * nothing checks that a piece can be made from them. A misspelt one would show up when somebody
 * chooses it.
 */
#include "tools/editors/panels/editor_template_model.h"
#include "board/level/spawner_model.h"

using Names = EditorTemplateModel::Names;

// The colour goes in front, with "any" first: "shoe" gives "any_shoe", "red_shoe" and so on to
// "purple_shoe".
static Names InSevenColors(const std::string& kind) {
    Names names;
    for (auto color : {"any", "red", "orange", "yellow", "green", "blue", "purple"})
        names.push_back(std::string(color) + "_" + kind);
    return names;
}

// Counts from 0 up to BlockColorCount, so a name's place in the list is also its number in the
// enum. A colour added below that bound appears without an edit here, unlike in the lists written
// out by hand.
static Names ColorNames() {
    Names names;
    for (int color = 0; color < BlockColorCount; color++) names.emplace_back(engine::NameOf(BlockColors(color)));
    return names;
}

EditorTemplateModel::EditorTemplateModel() {
    DefineBasicBlockTypes();
    DefineBlockColorGoals();
    DefineBlockTypeGoals();
    DefineColorVarianceTypes();
    DefineDefaultSpawners();
}

void EditorTemplateModel::DefineBasicBlockTypes() {
    Names colors{"any", "red", "orange", "yellow", "green", "blue", "purple"};
    Names specials{"any_row_breaker", "any_column_breaker", "any_bomb_breaker", "any_rocket", "rainbow"};
    Names drops{"drop", "drop_2", "drop_3"};
    // Each list is assigned first and appended to afterwards, so a second run would replace the
    // columns and not double them.
    BasicBlockTypes = {colors,
                       {"random_1", "random_2", "random_3", "random_4", "random_5", "random_6"},
                       specials,
                       {"rocks_1", "rocks_2", "rocks_3", "rocks_4", "rocks_5", "flower_showing"},
                       {"box_1", "box_2", "box_3", "box_4", "box_5"},
                       {"waffle_1", "waffle_2", "waffle_3", "magic_hat"},
                       {"statue_1", "statue_2", "statue_3"},
                       {"flan_1", "flan_2", "cage_1", "fruit_basket", "grass", "drop", "drop_2", "drop_3"},
                       {"hippospawner_hippo_down"},
                       {"invisible_brick", "empty_brick", "conveyor_blocker", "no_shuffle", "no_replace"}};
    OtherBlockTypes = {{"ice_1", "ice_2", "ice_3", "popsicle", "ice_cage_1", "ice_cage_2", "moving_cage", "vine"},
                       {"waypoint_up", "waypoint_down", "waypoint_left", "waypoint_right", "waypoint_up_loop",
                        "waypoint_down_loop", "waypoint_left_loop", "waypoint_right_loop"},
                       {"cocoon_1", "cocoon_2", "cocoon_3", "web_builder_1", "adjacent_builder", "zoomcloud"},
                       {"metal_rock_1", "metal_rock_2", "metal_rock_3", "metal_rock_4", "metal_rock_5",
                        "mobile_metal_rock_1", "any_x_breaker"},
                       {"generator_line_breaker", "generator_x_breaker", "generator_bomb_breaker", "generator_rocket",
                        "generator_rainbow", "generator_shoe"},
                       {"covercannon_up", "covercannon_down", "covercannon_left", "covercannon_right", "colored_pie",
                        "large_amulet", "block_hider"}};
    // These five kinds each add a column of seven, after the six columns above.
    for (auto kind : {"shoe", "wildbox", "mystery_box", "mini_amulet", "stationary_color_block"})
        OtherBlockTypes.push_back(InSevenColors(kind));
    // The plain colours skip their first entry, "any", so such a goal has to name a colour from
    // red to purple. Amulets and wildboxes keep their "any_" form.
    GoalTypes = {{"flower_showing", "gold_showing", "waffle_1", "popsicle", "hippo", "cage_1", "fruit_basket", "grass"},
                 {"statue_1", "box_1", "rocks_1", "metal_rock_1", "flan_1", "block_hider", "colored_pie",
                  "large_amulet", "magic_hat"},
                 Names(colors.begin() + 1, colors.end()),
                 InSevenColors("mini_amulet"),
                 InSevenColors("wildbox"),
                 drops};
    // Eleven columns in the end: two here, six from the loop and three after it.
    SpawnableTypes = {colors, specials};
    for (auto kind : {"wildbox", "plus2", "coin", "meter", "stun", "shoe"})
        SpawnableTypes.push_back(InSevenColors(kind));
    SpawnableTypes.push_back({"rainbow"});
    SpawnableTypes.push_back({"flan_1", "flan_2", "block_hider"});
    SpawnableTypes.push_back(drops);
}

void EditorTemplateModel::DefineBlockColorGoals() { BlockColorGoals = ColorNames(); }
// Upper-case names, unlike the pieces above. They are written out by hand, so a further kind has
// to be added here.
void EditorTemplateModel::DefineBlockTypeGoals() {
    BlockTypeGoals = {"MATCH", "ROW_BREAKER", "COLUMN_BREAKER", "X_BREAKER", "BOMB_BREAKER", "RAINBOW", "WAFFLE"};
}
void EditorTemplateModel::DefineColorVarianceTypes() { ColorVarianceTypes = ColorNames(); }
// The name offered is also the key of its pair in SpawnerDict, so change both together.
// SpawnerDict is a vector, which wouldn't refuse a second entry of the same name.
void EditorTemplateModel::DefineDefaultSpawners() {
    DefaultSpawners = {"default"};
    SpawnerDict = {{"default", std::make_shared<SpawnerModel>()}};
}
