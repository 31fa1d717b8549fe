/*
 * Checks the making of blocks from names, types and level entries. NewBlock turns a name into a
 * block, which is cast to LayeredBlockModel where a test needs its count of hits. The names come
 * from lists written here and from the keys of the content files. The last test replaces the
 * loaded prototypes with a file of its own, so there the order of writing, setting folders and
 * loading matters.
 */
#include "board/obstacles/layered_blocks.h"
#include "engine/base/json.h"
#include "tests/support/allocations.h"
#include "tests/support/board_test.h"
#include "tests/support/source_dir.h"
#include <filesystem>
#include <fstream>

class PrototypesTest : public BoardTest {};

TEST_F(PrototypesTest, WhateverLevelsAndRulesNameIsThere) {
    std::vector<std::string> names{"any",  "random", "rainbow", "grass",
                                   "drop", "drop_2", "drop_3",  "any_stationary_color_block"};
    for (auto* type :
         {"row_breaker", "column_breaker", "x_breaker", "bomb_breaker", "rocket", "shoe", "mystery_box", "wildbox"})
        names.push_back(std::string("any_") + type);
    for (std::string color : {"blue", "red", "green", "orange", "purple", "yellow"})
        for (auto* form : {"", "_shoe", "_wildbox", "_stationary_color_block"}) names.push_back(color + form);
    for (auto* stem : {"ice", "waffle", "box", "rocks", "metal_rock", "statue", "flan", "mobile_metal_rock", "ice_cage",
                       "cage", "moving_cage", "cocoon", "vine"}) {
        // The number at the end becomes Breaks and is cut from the short name, while inner
        // underscores stay: "metal_rock_3" gives "metal_rock" and 3.
        auto block = std::dynamic_pointer_cast<LayeredBlockModel>(NewBlock(std::string(stem) + "_3"));
        ASSERT_TRUE(block) << stem;
        EXPECT_EQ(block->ShortName(), stem);
        EXPECT_EQ(block->Breaks, 3);
    }
    for (auto& name : names) EXPECT_TRUE(NewBlock(name)) << name;
    EXPECT_EQ(NewBlock("drop_3")->ToString(), "drop_3");

    // One of each class, but for the belts, which levels describe in full.
    std::set<std::string_view> made{"LayeredBlockModel", "ConveyorModel"};
    for (auto* file : {"pieces", "obstacles", "containers"})
        for (auto& name : engine::Json::Parse(
                              *engine::Files->Read(SourceDir("/content/Blocks/") + std::string(file) + ".json"), file)
                              .keys) {
            auto owned = NewBlock(name);
            // typeid looks up the class of the object itself only through a reference to it;
            // applied to the pointer it would name the pointer's type. The owner above keeps the
            // block alive meanwhile.
            BlockModel& block = *owned;
            made.insert(engine::ClassName(typeid(block)));
        }
    // Collects the registered kinds of BlockModel that no name has produced, so that a failure
    // lists the classes and not just a number.
    std::string missing;
    for (auto* type : engine::Type::All())
        if (type->Is(typeid(BlockModel)) && !made.contains(type->Name())) missing += std::string(type->Name()) + " ";
    EXPECT_EQ(missing, "");
}

TEST_F(PrototypesTest, ACopySharesNothing) {
    auto rock = std::static_pointer_cast<LayeredBlockModel>(NewBlock("rocks_3"));
    // Hits, color and modifier are changed on one block; the next of the same name must show none
    // of it, so NewBlock can't hand out a shared prototype.
    rock->Break(0, false);
    rock->Color = BlockColors::RED;
    rock->Set(BlockModel::BlockModifier::COIN);
    auto next = std::static_pointer_cast<LayeredBlockModel>(NewBlock("rocks_3"));
    EXPECT_EQ(next->Breaks, 3);
    EXPECT_EQ(next->Color, BlockColors::NONE);
    EXPECT_FALSE(next->HasModifier());

    BlockPtr red = NewBlock("red"), copy;
    // Both pointers exist before the count is taken, so only Copy and the assignment are measured:
    // one allocation at most.
    auto before = allocations::Count();
    copy = red->Copy();
    EXPECT_LE(allocations::Count() - before, 1) << "each turn makes some ten pieces";
}

TEST_F(PrototypesTest, NamesWithHits) {
    for (auto [name, hits] : {std::pair("rocks_1", 1),
                              {"rocks_x", 1},
                              {"rocks_12", 2},
                              {"metal_rock_3", 3},
                              {"rocks_2_1", 0},
                              {"rocks__2", 0},
                              {"_rocks_2", 0},
                              {"blue_2", 0}}) {
        auto block = std::dynamic_pointer_cast<LayeredBlockModel>(NewBlock(name));
        // A 0 means that the name gave no layered block, because nothing was made or because the
        // block is of another class. "rocks_12" counts 2, not 12, and a suffix that is no digit
        // counts 1.
        EXPECT_EQ(block ? block->Breaks : 0, hits) << name;
    }
    std::string endless = "rocks";
    // Makes a name of 2,000,005 characters. Refusing it must not take a nested call for each
    // suffix, which could exhaust the stack.
    for (int i = 0; i < 1'000'000; i++) endless += "_1";
    EXPECT_FALSE(NewBlock(endless)) << "names come from servers";
    // The base name loses its direction as well as its number: "covercannon_up_2" leads to
    // "covercannon_left".
    for (auto [name, base] : {std::pair("covercannon_up_2", "covercannon_left"),
                              {"ice_cage_3", "ice_cage"},
                              {"blue", "blue"},
                              {"colored_pie", "colored_pie"}})
        EXPECT_EQ(LayeredBlockModel::TypeFromStringName(name), base);
}

TEST_F(PrototypesTest, GeneralPiecesByType) {
    using enum BlockTypes;
    for (auto type : {MATCH, ROW_BREAKER, COLUMN_BREAKER, X_BREAKER, BOMB_BREAKER, RAINBOW, ROCKET, SHOE, MYSTERY_BOX})
        EXPECT_EQ(GameResourceManager::instance()->GetBlockModel(type)->Type(), type);
    // Looked at before the miss below, so a message from the loop can't be taken for the one that
    // ICE causes.
    EXPECT_EQ(Logged(), "");
    EXPECT_FALSE(GameResourceManager::instance()->GetBlockModel(ICE));
    EXPECT_EQ(Logged(), "GetBlockModel by type - could not find BlockModel for type\n");
}

TEST_F(PrototypesTest, AnEntryOfALevelClearsSomeOfWhatItsPrototypeCarries) {
    engine::ResetEngine();
    auto folder = testing::TempDir() + "prototypes";
    std::filesystem::create_directories(folder + "/Blocks");
    std::ofstream(folder + "/Blocks/All.json")
        << R"({"red": {"class": "BlockModel", "Color": "RED", "PlusTwo": true, "Stun": true, "Coin": true, "Gem": true,
                                                              "Meter": true, "BahBah": true, "Points": 70}})";
    // The file has to be written before this, since Load reads it from the folders set here. After
    // Load the folder can go, as the prototypes are in memory.
    engine::Files->SetFolders(folder, "", "");
    GameResourceManager::Load();
    std::filesystem::remove_all(folder);

    auto carried = [](const char* text) {
        auto entry = engine::Json::Parse(text, "an entry");
        auto block = BlockModel::FromJsonData(&entry);
        std::string names;
        // Walks the modifiers 0 to 6 by value, which fixes the order of the names in the expected
        // texts.
        for (int i = 0; i < 7; i++)
            if (block->Has(BlockModel::BlockModifier(i)))
                names += std::string(engine::NameOf(BlockModel::BlockModifier(i))) + " ";
        return names;
    };
    // A bare name keeps all that the prototype carries. An object drops COIN, METER and BAHBAH,
    // and its own "c": 1 brings the coin back; PLUS2, STUN and GEM stay either way.
    EXPECT_EQ(carried(R"("red")"), "PLUS2 STUN COIN GEM METER BAHBAH ");
    EXPECT_EQ(carried(R"({"name": "red"})"), "PLUS2 STUN GEM ");
    EXPECT_EQ(carried(R"({"name": "red", "c": 1})"), "PLUS2 STUN COIN GEM ");
    EXPECT_EQ(NewBlock("red")->Points(), 70);
}
