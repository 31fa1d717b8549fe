/*
 * Builds the surroundings of a scene in OnCreated: a persistent root, the templates below it, then
 * the GameManager and its state. Empty entries are passed over, as are names that an object
 * already bears, so nothing is brought in twice.
 */
#include "app/start/test_scene_startup.h"
#include "core/constants/object_names.h"
#include "core/util/objects.h"

static const Register<TestSceneStartup> registered("TestSceneStartup");

void TestSceneStartup::Describe(Fields& fields) {
    fields("GamePrefabs", _gamePrefabs);
    fields("CheatPrefabs", _cheatPrefabs);
    fields("State", _state);
}

void TestSceneStartup::OnCreated() {
    auto root = CGUtil::FindOrCreateObject(GameConst::UO_COMMONROOT);
    root->SetPersistent(true);
    for (auto* prefabs : {&_gamePrefabs, &_cheatPrefabs})
        for (auto& prefab : *prefabs)
            if (prefab && !engine::FindObject(prefab->Name())) engine::Instantiate(prefab, root, prefab->Name());
    // The machines of its flows are among them.
    GameManager->Init();
    // TITLE is the default and leaves the state as Init made it.
    if (_state != GameState::TITLE) GameManager->SetState(_state);
}
