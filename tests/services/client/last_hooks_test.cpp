#include "app/player/device/device_state.h"
#include "core/flow/fsm_manager.h"
#include "services/client/qubo_client.h"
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

class LastHooksTest : public PlayerTestWith<QuboClient> {
protected:
    void Speak() { engine::SceneObject::Make("Last words")->Add<LastWords>(); }
    // Nothing more is written, as when the system kills an app.
    void KillHard() {
        std::filesystem::rename(folder + "/kept", folder + "/killed");
        std::filesystem::copy(folder + "/killed", folder + "/saved", std::filesystem::copy_options::recursive);
        BeginAnew();
        std::filesystem::remove_all(folder + "/kept");
        std::filesystem::rename(folder + "/saved", folder + "/kept");
        Begin();
    }
    // The notes that have outlived a restart.
    static std::string Notes() {
        std::string notes;
        for (std::string what : {"paused", "listener", "quit", "state", "disabled", "destroyed"}) {
            bool ofPlayer = PlayerState::GetBool("notes." + what, false);
            EXPECT_EQ(DeviceState::GetValue<bool>("notes." + what), ofPlayer) << what;
            if (ofPlayer) notes += what + " ";
        }
        return notes;
    }
};

TEST_F(LastHooksTest, WhatIsWrittenInTheLastHooksIsThereAtTheNextStart) {
    Speak();
    engine::App->PauseChanged.Register(engine::Nobody, [](bool) { Note("listener"); });
    engine::App->SetPaused(true);
    KillHard();
    EXPECT_EQ(Notes(), "paused listener ");

    // One speaks before the client goes, the other after it.
    for (bool first : {true, false}) {
        SCOPED_TRACE(first);
        BeginAnew();
        std::filesystem::remove_all(folder + "/kept");
        if (first) Speak();
        Begin();
        if (!first) Speak();
        auto machine = FSMManager::CreateFSM(std::make_shared<LastWordsState>());
        Restart();
        EXPECT_EQ(Notes(), "quit state disabled destroyed ");
    }
}
}
