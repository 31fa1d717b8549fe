/*
 * Loads one level by name from its JSON and either prints it or has a LevelPlayer play it to the
 * end. Printing goes through strings: the board's own text gets row and column numbers, and a
 * second grid shows up to three marks for each tile, with a legend of the marks in use. In play,
 * the output comes from handlers on the player's and the board's events, while a loop moves the
 * engine's schedule on. The resources are loaded and the random generator is seeded before the
 * level is built. Exceptions derived from std::exception end as one line on the error stream and
 * exit code 1.
 */
#include "board/level/board_util.h"
#include "board/level/files/level_json.h"
#include "board/level/level_player.h"
#include "board/level/spawner_model.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/companion/companion_and_rival.h"
#include "core/util/json.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "gs/data/format.h"
#include "programs/usage.h"
#include <iostream>
#include <map>
#include <set>

// Shows a level, or plays it. From the project's folder:
//     level mt_1 --seed 7                   its board, goals and moves, and the next pieces of its spawners
//     level ob_3 --play hint --seed 7       every turn until it ends, and what acted by itself in between; "random"
//                                           takes any moves

namespace {
struct Options {
    std::string name = "1_1", play;
    std::uint64_t seed = 1;
};

std::string NameOf(const Goal& goal) {
    return std::to_string(goal.Value) + " " + BlockModel::TypeStrFromTypeColor(goal.BlockType, goal.Color);
}

// Show compares two boards by this text, so a difference counts only if ToJson writes it.
std::string TextOf(const BoardModel& board) {
    JsonWriter writer;
    board.ToJson(writer);
    return writer.Text();
}

// ---------------------------------------------------------------------- What lies around, under and over the pieces

struct Mark {
    BlockTypes type;
    char letter;
    const char* name;
};
using enum BlockTypes;
// The order is a priority: MarksOf goes through the table from the top and has room for three
// characters, so an entry further down is the first to be left out. Each letter should stand for
// one type, because the legend is all that explains it.
constexpr Mark Marks[] = {{OBSTACLE_BUILDER, 'W', "cloud that walks"},
                          {ADJACENT_BUILDER, 'A', "cloud that darkens"},
                          {ZOOMCLOUD, 'Z', "cloud that dashes"},
                          {OBSTACLE_CARRIER, 'S', "snail"},
                          {COMPANION, 'T', "tortoise"},
                          {RIVAL, 'H', "hare"},
                          {CAGE, 'c', "cage"},
                          {ICE_CAGE, 'k', "cage of ice"},
                          {MOVING_CAGE, 'j', "cage with wings"},
                          {SPREADABLE, 's', "snow"},
                          {VINE, 'v', "vine"},
                          {GATEWAY, 'g', "arch"},
                          {ROW_BREAKER, '-', "clears its row"},
                          {COLUMN_BREAKER, '!', "clears its column"},
                          {X_BREAKER, 'x', "clears its diagonals"},
                          {BOMB_BREAKER, 'b', "bomb"},
                          {ROCKET, 'r', "rocket"},
                          {RAINBOW, '%', "prism"},
                          {MYSTERY_BOX, '?', "gift"},
                          {WILDBOX, 'B', "chest"},
                          {BLOCK_HIDER, 'h', "basket"},
                          {SHOE, '=', "shoe"},
                          {ICE, 'i', "ice"},
                          {WAFFLE, 'w', "mat"},
                          {POPSICLE, 'p', "toy"},
                          {GRASS, '"', "grass"},
                          {CONVEYOR_LILY, 'l', "lily pad"},
                          {WAYPOINT, '.', "way point"}};

// How many hits a block still takes, or moves it still waits. Of one hit nobody needs to be told.
int CountOf(const BlockModel& block) {
    // A timed block gives its steps even if only one is left. A layered block with one break gives
    // 0, which callers take as nothing to print.
    if (auto* timed = dynamic_cast<const TimedBlockModel*>(&block)) return timed->StepsToTrigger;
    auto* layered = dynamic_cast<const LayeredBlockModel*>(&block);
    return layered && layered->Breaks > 1 ? layered->Breaks : 0;
}

// Up to three marks, the uppermost first. Each that was needed is noted with its name.
std::string MarksOf(const TileModel& tile, std::map<std::string, std::set<char>>& names) {
    std::string marks;
    auto add = [&](const std::string& text, const char* name) {
        // A text that doesn't fit is left out whole, because half of a number would mislead. After
        // "Wk", a count of 12 is dropped and its name isn't noted, but a single letter that comes
        // later still fits.
        if (marks.size() + text.size() > 3) return;
        marks += text;
        // Characters are noted one by one, so the counts 12 and 3 appear in the legend as "123
        // hits or moves left".
        names[name].insert(text.begin(), text.end());
    };
    auto mark = [&](char letter, const char* name) { add(std::string(1, letter), name); };
    auto count = [&](const BlockModel& block) {
        if (int left = CountOf(block)) add(std::to_string(left), "hits or moves left");
    };
    if (tile.GetBlanket()) mark('#', "blanket");
    // The table is the outer loop and the layers the inner one, so the marks follow the order of
    // the table and not that of the layers.
    for (auto& [type, letter, name] : Marks)
        for (int layer = 0; layer < TileModel::LAYERS; layer++)
            if (auto* block = tile.GetBlockFromLayer(layer); block && block->Type() == type) {
                mark(letter, name);
                // The count follows its letter at once, so that "k2" reads as one block with two
                // hits left.
                count(*block);
            }
    if (auto* block = tile.GetStationaryBlock()) count(*block);
    auto& walkers = tile.MyBoardModel->Walkers;
    if (walkers.CompanionModeActive && tile.BoardPos == walkers.GetCompanionTrophyLocation()) mark('F', "flag");
    if (tile.HasGold()) mark('o', "egg");
    if (tile.HasFlower()) mark('*', "flower");
    if (tile.MyPitFall()) mark('u', "pit");
    // The number of the direction picks the character, from 0 for ^ to 4 for ~, so this string has
    // to keep the order of that enum.
    if (auto* belt = dynamic_cast<ConveyorModel*>(tile.GetBlockFromLayer(TileModel::CONVEYOR_LAYER)))
        mark("^V<>~"[int(belt->Direction())], "brook");
    // This only fills up with spaces, since add never lets the text grow beyond three. The equal
    // width keeps the columns in line.
    marks.resize(3, ' ');
    return marks;
}

// Each row with its number before it, and the numbers of the columns below.
std::string Numbered(const BoardModel& board, const std::string& rows) {
    // Gives four characters for 0 to 99, such as "  7 " and " 12 ". That is the width of a cell in
    // TextAround, a bar and three marks, so the numbers below stand under their columns.
    auto number = [](int value) { return (value < 10 ? "  " : " ") + std::to_string(value) + " "; };
    std::string text;
    // Counted down before use, as ActiveMaxY lies just past the top row: with 9, the first row
    // gets 8. Only lines that begin with a bar count as rows; others are indented by the same
    // width, and empty ones are dropped.
    int y = board.ActiveMaxY;
    for (auto& row : engine::Split(rows, '\n'))
        if (!row.empty()) text += (row[0] == '|' ? number(--y) : "    ") + std::string(row) + "\n";
    text += "    ";
    for (int x = board.ActiveMinX; x < board.ActiveMaxX; x++) text += number(x);
    return text + "\n";
}

// It is empty where there are only plain pieces.
std::string TextAround(const BoardModel& board) {
    // The marks that were needed, by their names.
    std::map<std::string, std::set<char>> names;
    std::string text;
    // From the top row down, because Numbered gives out its numbers in that order.
    for (int y = board.ActiveMaxY - 1; y >= board.ActiveMinY; y--) {
        for (int x = board.ActiveMinX; x < board.ActiveMaxX; x++) text += "|" + MarksOf(*board.GetTile(x, y), names);
        text += "|\n";
    }
    // Without this return, a plain board would be followed by a grid of blanks. It also means that
    // the legend below has at least one entry, so the two characters cut off at its end are a
    // comma and a space.
    if (names.empty()) return {};
    text = Numbered(board, text);
    for (auto& [name, letters] : names) text += std::string(letters.begin(), letters.end()) + " " + name + ", ";
    text.resize(text.size() - 2);
    return text + "\n";
}

// Show calls this last, after the board has been compared and printed, so whatever spawning
// changes can't appear in either.
void PrintPieces(BoardModel& board) {
    for (auto& spawner : board.Spawners.GetActiveSpawners()) {
        std::cout << "  " << spawner->Name << ":";
        for (int i = 0; i < 10; i++) std::cout << " " << spawner->SpawnBlock(0, 0)->ToString();
        std::cout << "\n";
    }
}

void Show(std::shared_ptr<LevelDefinition> level) {
    std::cout << level->FileName << ", " << level->GetLevelType() << ", " << level->Moves << " moves";
    if (!level->Signature.empty()) std::cout << ", " << level->Signature;
    std::cout << "\n";
    for (auto& goal : level->Goals) std::cout << "  " << NameOf(goal) << "\n";
    auto& board = *level->BoardModel;
    // Writes the whole level, reads it back and compares the texts of both boards. Goals and moves
    // aren't compared. It happens before the session below gets hold of the board.
    bool same = TextOf(*LevelDefinition::FromJson(level->ToJson())->BoardModel) == TextOf(board);
    BoardUtil::SetBoardModel(board);
    std::cout << Numbered(board, board.ActiveBoardText()) << TextAround(board) << "Written and read again "
              << (same ? "it is the same board.\n" : "the board differs.\n");
    InGameModel session;
    session.InitFromBoardModel(level->BoardModel, level);
    std::cout << "The next pieces:\n";
    PrintPieces(board);
}

void Play(std::shared_ptr<LevelDefinition> definition, LevelPlayer::Style style) {
    LevelPlayer player(std::move(definition), style);
    auto& level = player.Level();
    // Runs once before the first move and then after each turn. A goal that was exceeded counts as
    // 0 left, not as a negative number.
    auto print = [&] {
        auto& board = player.Board();
        std::cout << Numbered(board, board.ActiveBoardText()) << TextAround(board) << level.MyScoreModel->Score()
                  << " points, " << level.MyMovesModel->MovesLeft() << " moves left\n";
        for (auto& tracker : level.GoalTrackers)
            std::cout << "  " << std::max(tracker->GoalsRemaining(), 0) << " of " << NameOf(tracker->MyGoal)
                      << " left\n";
        if (board.Walkers.CompanionModeActive)
            std::cout << "  " << board.Walkers.PathStepsRemaining() << " steps left for the tortoise\n";
        if (board.Walkers.RivalModeActive)
            std::cout << "  " << board.Walkers.GetRivalTilesFromGoal() << " steps left for the hare\n";
    };
    double moved = 0;
    bool begun = false;
    player.MovedEvent.Register(engine::Nobody, [&](Vector2Int from, Vector2Int to) {
        // The exchange returns the old value, so only the first move prints the board as it was at
        // the start. Later moves find it printed by the end of the turn before.
        if (!std::exchange(begun, true)) print();
        std::cout << "\n(" << from.x << ", " << from.y << ") with (" << to.x << ", " << to.y << ")\n";
        // The actions reported by ActedEvent are timed from here, so each move starts again at
        // 0.00 s.
        moved = engine::Time->GameTime();
    });
    player.Board().ActedEvent.Register(engine::Nobody, [&](std::string_view who, float shows) {
        std::cout << gs::data::Format("{0:0.00} s: {1}, for {2:0.00} s\n", engine::Time->GameTime() - moved, who,
                                      shows);
    });
    player.TurnEndedEvent.Register(engine::Nobody, print);
    // Playing is asked first, so the schedule isn't moved on once the level has ended. The loop
    // also stops when JumpToNext returns false.
    bool goesOn = true;
    while (goesOn) goesOn = player.Playing() && engine::Schedule->JumpToNext();
    std::cout << "\n" << engine::NameOf(player.GetResult()) << "\n";
}

// A word that isn't an option with a value behind it becomes the name, and the last such word
// wins. With none, the name stays 1_1.
Options Read(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; i++) {
        std::string_view argument = arguments[i];
        bool isOption = (argument == "--seed" || argument == "--play") && i + 1 < count;
        if (!isOption) {
            options.name = argument;
            continue;
        }
        // Steps onto the value, so that the loop goes on behind it. In "--seed 7 ob_3", i goes
        // from 1 to 2 for the 7, and the next round reads ob_3. A seed without leading digits
        // becomes 0.
        i++;
        if (argument == "--seed")
            options.seed = std::strtoull(arguments[i], nullptr, 10);
        else
            options.play = arguments[i];
    }
    return options;
}
}

int main(int count, char** arguments) {
    if (AsksForHelp(count, arguments))
        return ShowUsage(count, arguments, "level [NAME] [--play hint|random] [--seed N]");
    try {
        auto options = Read(count, arguments);
        std::string path = "JsonCompressed/" + options.name;
        auto text = JsonLoadingUtil::LoadJsonFromResources(path);
        if (!text) throw std::runtime_error("There is no level " + options.name);
        GameResourceManager::Load();
        // Has to come before FromJson, so that random draws made while the level is built depend
        // on the seed, too.
        engine::Random->Seed(options.seed);
        auto level = LevelDefinition::FromJson(*text, true, path + ".json");
        if (!level->BoardModel) throw std::runtime_error(path + ".json: there is no board in this level");
        // Without --play this text is empty, so the branch below tests for that before it looks at
        // the style.
        auto style = engine::EnumOf<LevelPlayer::Style>(options.play, engine::Case::Ignored);
        if (options.play.empty())
            Show(level);
        else if (style)
            Play(level, *style);
        else
            throw std::runtime_error("A level is played by hint or by random");
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
