/*
 * Checks that LocalClient keeps progress on disk through pauses, kills, restarts, failed writes
 * and damaged files. Two helper classes write notes through Note when their hooks are called, and
 * Notes reads them back after a new start. A note goes both to the player and to the device, so a
 * loss in just one of the two files shows up.
 */
#include "app/player/device_state.h"
#include "core/flow/fsm_manager.h"
#include "tests/support/player_test.h"

namespace {

// Notes in the player's progress and on the device what has happened.
void Note(const std::string& what) {
    PlayerState::SetValue("notes." + what, true);
    DeviceState::SetValue("notes." + what, true);
}

class LastWordsState : public FSMBase {
    void OnExit() override { Note("state"); }
};
const engine::Register<LastWordsState> lastWordsState("LastWordsState");

// Writes progress in each of its last hooks.
class LastWords : public engine::Component {
public:
    void OnPaused(bool paused) override { Note(paused ? "paused" : "resumed"); }
    void OnQuit() override { Note("quit"); }
    void OnDisabled() override { Note("disabled"); }
    void OnDestroyed() override { Note("destroyed"); }
};
const engine::Register<LastWords> lastWords("LastWords");

class LocalClientTest : public PlayerTest {
protected:
    void Speak() { engine::SceneObject::Make("Last words")->Add<LastWords>(); }
    // The notes that have outlived a restart.
    static std::string Notes() {
        std::string notes;
        // The text follows the order of this list, not the order in which the hooks ran.
        for (std::string what : {"paused", "listener", "quit", "state", "disabled", "destroyed"}) {
            bool ofPlayer = PlayerState::GetBool("notes." + what, false);
            // Both stores must agree, since Note writes to both.
            EXPECT_EQ(DeviceState::GetValue<bool>("notes." + what), ofPlayer) << what;
            if (ofPlayer) notes += what + " ";
        }
        return notes;
    }
    std::string StateFile() { return folder + "/kept/PlayerState.json"; }
};

TEST_F(LocalClientTest, WhatIsWrittenInTheLastHooksIsThereAtTheNextStart) {
    Speak();
    engine::App->PauseChanged.Register(engine::Nobody, [](bool) { Note("listener"); });
    engine::App->SetPaused(true);
    // The pause has to have saved already, as the notes of quitting are not expected after this.
    Kill();
    EXPECT_EQ(Notes(), "paused listener ");

    // One speaks before the client goes, the other after it.
    for (bool first : {true, false}) {
        SCOPED_TRACE(first);
        BeginAnew();
        // Removed between the two starts, so that notes of the earlier part can't pass for new
        // ones.
        std::filesystem::remove_all(folder + "/kept");
        if (first) Speak();
        Begin();
        if (!first) Speak();
        // The variable holds the machine while Restart ends the run, when the state's OnExit is
        // expected to write its note.
        auto machine = FSMManager::CreateFSM(std::make_shared<LastWordsState>());
        Restart();
        EXPECT_EQ(Notes(), "quit state disabled destroyed ");
    }
}

TEST_F(LocalClientTest, AFailedWriteIsTriedAgain) {
    // Gives earlier writes time to finish before folders take the places of the files.
    engine::RunSeconds(2);
    LogLines log;
    // Nothing can take the place of a folder that isn't empty.
    for (std::string name : {"/kept/PlayerState.json", "/kept/DeviceState.json"}) {
        std::filesystem::remove(folder + name);
        std::filesystem::create_directories(folder + name + "/full");
    }
    Note("once");
    // Ten seconds are twice the retry delay of 5, so the first write and at least one retry meet
    // the folders.
    engine::RunSeconds(10);
    EXPECT_FALSE(log.Take().empty());
    for (std::string name : {"/kept/PlayerState.json", "/kept/DeviceState.json"})
        std::filesystem::remove_all(folder + name);
    // With the folders gone, the next retry is at most about 5 seconds away.
    engine::RunSeconds(10);
    // Starts again, so that the checks read from the disk and not from memory.
    Kill();
    EXPECT_TRUE(PlayerState::GetBool("notes.once", false));
    EXPECT_TRUE(DeviceState::GetValue<bool>("notes.once"));
}

TEST_F(LocalClientTest, EveryUnreadableFileIsKept) {
    // Both texts break off inside a string and can't be parsed. The second start finds
    // ".unreadable" taken and has to use ".unreadable2".
    for (std::string text : {"{\"first", "{\"second"}) {
        BeginAnew();
        // Written after the old run has ended and before the new one reads it.
        engine::Files->Write(StateFile(), text);
        Begin();
    }
    EXPECT_EQ(engine::Files->Read(StateFile() + ".unreadable"), "{\"first");
    EXPECT_EQ(engine::Files->Read(StateFile() + ".unreadable2"), "{\"second");
}
}
