/*
 * An update looks for a CommonStartup, instantiates its template if none exists, and then switches
 * off the object it stands on.
 */
#include "app/start/game_launch.h"
#include "app/start/common_startup.h"
#include "engine/scene/template.h"

static const engine::Register<GameLaunch> registered("GameLaunch");

void GameLaunch::OnUpdate() {
    if (!CommonStartup::instance())
        engine::Instantiate(engine::Resources->Load<engine::Template>("CommonStartup"), {}, "CommonStartup");
    // Its work is done.
    Object().SetActive(false);
}
