/*
 * Surrounds each board test with an engine of its own: the constructor resets it, sets its
 * folders, log and random seed, and the destructor resets it again.
 */
#pragma once
#include "board/level/level_definition.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/board_model.h"
#include "board/rules/turn/match_finder.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "tests/support/source_dir.h"
#include <gtest/gtest.h>

// A test of the board: the shipped prototypes are loaded, chance begins at the same point, and what is logged is kept.
class BoardTest : public testing::Test, public engine::Owner {
protected:
    BoardTest() {
        engine::ResetEngine();
        engine::Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
        engine::Log->SetOutput(false);
        // Registered before the prototypes load, so messages from loading are kept as well.
        engine::Log->Listeners.Register(this, &BoardTest::Hear);
        GameResourceManager::Load();
        // Seeded after loading, so numbers drawn while loading cannot shift a test's sequence.
        engine::Random->Seed(1);
        *MatchFinder::ChecksCopies = true;
    }
    ~BoardTest() override { engine::ResetEngine(); }

    static std::string LevelText(const std::string& name) {
        return *engine::Files->Read(SourceDir("/tests/board/levels/") + name + ".json");
    }
    // Empties the store: a second call returns only what was logged since the first.
    std::string Logged() { return std::exchange(_logged, {}); }

private:
    void Hear(const engine::LogLine& line) { _logged += std::string(line.text) + "\n"; }
    std::string _logged;
};
