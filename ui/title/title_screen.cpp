/*
 * Puts the title screen or the black screen into the scene and removes them by object name. Spawn
 * names the instance after its template, which is what lets the later search find it.
 */
#include "ui/title_screen.h"
#include "core/constants/object_names.h"
#include "core/engine.h"

static void Spawn(const char* name) {
    // A title screen that is present holds back both kinds.
    if (TitleScreen::HasTitleScreen()) return;
    engine::Instantiate(engine::Resources->Load<Template>(std::string("Prefabs/") + name), {}, name);
}

bool TitleScreen::HasTitleScreen() { return bool(engine::FindObject(GameConst::TITLE_SCREEN)); }
void TitleScreen::SpawnTitleScreen() { Spawn(GameConst::TITLE_SCREEN); }
void TitleScreen::SpawnBlackScreen() { Spawn(GameConst::BLACK_SCREEN); }
void TitleScreen::KillTitleScreen() { engine::Destroy(engine::FindObject(GameConst::TITLE_SCREEN)); }
void TitleScreen::KillBlackScreen() { engine::Destroy(engine::FindObject(GameConst::BLACK_SCREEN)); }
