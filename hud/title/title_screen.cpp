#include "hud/title_screen.h"
#include "core/constants/object_names.h"
#include "core/engine.h"
#include "core/util/objects.h"

static void Spawn(const char* name) {
    if (TitleScreen::HasTitleScreen()) return;
    engine::Instantiate(engine::Resources->Load<Template>(std::string("Prefabs/") + name), {}, name);
}

bool TitleScreen::HasTitleScreen() { return bool(engine::FindObject(GameConst::TITLE_SCREEN)); }
void TitleScreen::SpawnTitleScreen() { Spawn(GameConst::TITLE_SCREEN); }
void TitleScreen::SpawnBlackScreen() { Spawn(GameConst::BLACK_SCREEN); }
void TitleScreen::KeepPressedButton() {
    CGUtil::SetActive(CGUtil::FindChildRecursive(engine::FindObject(GameConst::TITLE_SCREEN), "PressedPlay"), true);
}
void TitleScreen::KillTitleScreen() { engine::Destroy(engine::FindObject(GameConst::TITLE_SCREEN)); }
void TitleScreen::KillBlackScreen() { engine::Destroy(engine::FindObject(GameConst::BLACK_SCREEN)); }
