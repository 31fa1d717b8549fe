#include "board/level/board_util.h"
#include "board/level/files/level_json.h"
#include "board/level/level_player.h"
#include "board/level/spawner_model.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/spawners.h"
#include "core/util/json.h"
#include "engine/base/random.h"
#include <iostream>

// Shows a level, or plays it. From the project's folder:
//     level mt_1 --seed 7                   its board, goals and moves, and the next pieces of its spawners
//     level mt_1 --play hint --seed 7       every turn until it ends; "random" takes any moves

namespace {
struct Options {
    std::string name = "1_1", play;
    std::uint64_t seed = 1;
};

std::string NameOf(const Goal& goal) {
    return std::to_string(goal.Value) + " " + BlockModel::TypeStrFromTypeColor(goal.BlockType, goal.Color);
}

std::string TextOf(const BoardModel& board) {
    JsonWriter writer;
    board.ToJson(writer);
    return writer.Text();
}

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
    bool same = TextOf(*LevelDefinition::FromJson(level->ToJson())->BoardModel) == TextOf(board);
    BoardUtil::SetBoardModel(board);
    std::cout << board.ActiveBoardText() << "Written and read again "
              << (same ? "it is the same board.\n" : "the board differs.\n");
    InGameModel session;
    session.InitFromBoardModel(level->BoardModel, level);
    std::cout << "The next pieces:\n";
    PrintPieces(board);
}

void Play(std::shared_ptr<LevelDefinition> definition, LevelPlayer::Style style) {
    LevelPlayer player(std::move(definition), style);
    auto& level = player.Level();
    player.MovedEvent.Register(engine::Nobody, [](Vector2Int from, Vector2Int to) {
        std::cout << "\n(" << from.x << ", " << from.y << ") with (" << to.x << ", " << to.y << ")\n";
    });
    auto print = [&] {
        std::cout << player.Board().ActiveBoardText() << level.MyScoreModel->Score() << " points, "
                  << level.MyMovesModel->MovesLeft() << " moves left\n";
        for (auto& tracker : level.GoalTrackers)
            std::cout << "  " << std::max(tracker->GoalsRemaining(), 0) << " of " << NameOf(tracker->MyGoal)
                      << " left\n";
    };
    player.TurnEndedEvent.Register(engine::Nobody, print);
    bool goesOn = true;
    while (goesOn) goesOn = player.Playing() && engine::Schedule->JumpToNext();
    std::cout << "\n" << engine::NameOf(player.GetResult()) << "\n";
}

Options Read(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; i++) {
        std::string_view argument = arguments[i];
        bool isOption = (argument == "--seed" || argument == "--play") && i + 1 < count;
        if (!isOption) {
            options.name = argument;
            continue;
        }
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
    try {
        auto options = Read(count, arguments);
        std::string path = "JsonCompressed/" + options.name;
        auto text = JsonLoadingUtil::LoadJsonFromResources(path);
        if (!text) throw std::runtime_error("There is no level " + options.name);
        GameResourceManager::Load();
        engine::Random->Seed(options.seed);
        auto level = LevelDefinition::FromJson(*text, true, path + ".json");
        if (!level->BoardModel) throw std::runtime_error(path + ".json: there is no board in this level");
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
