#include "app/start/game_launch.h"
#include "engine/scene/template.h"

static const engine::Register<GameLaunch> registered("GameLaunch");

void GameLaunch::OnUpdate() {
    if (!engine::FindObject("CommonStartup", engine::Hidden::Include))
        if (auto common =
                engine::Instantiate(engine::Resources->Load<engine::Template>("CommonStartup"), {}, "CommonStartup"))
            common->SetPersistent(true);
    // Its work is done.
    Object().SetActive(false);
}
