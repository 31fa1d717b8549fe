/*
 * Puts up and takes down two full objects, the title screen and a black cover, and leads back to
 * the main menu. No pointers are kept: each call finds its object again by its constant name.
 */
#include "hud/title_screen.h"
#include "app/game/game_manager.h"
#include "core/constants/menus.h"
#include "core/constants/object_names.h"
#include "core/engine.h"
#include "core/util/objects.h"
#include "engine/ui/image.h"
#include "ui/menu_manager.h"

namespace {

// The black cover comes softly.
class BlackScreenFader : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(image); }
    void OnStart() override {
        engine::Schedule->Value(&Object(), 0, 1, 0.25f, [this](float alpha) {
            // An unset image just skips the step; the colour stays black and only the opacity
            // moves.
            if (image) image->SetTint({0, 0, 0, alpha});
        });
    }
    Ref<engine::Image> image;
};
const Register<BlackScreenFader> fader("BlackScreenFader");
}

static void Spawn(const char* name) {
    // Whichever prefab is wanted, the question is about the title screen.
    if (TitleScreen::HasTitleScreen()) return;
    // One name picks the prefab and names the new object, so the lookups by the same constant find
    // it later.
    engine::Instantiate(engine::Resources->Load<Template>(std::string("Prefabs/") + name), {}, name);
}

bool TitleScreen::HasTitleScreen() { return bool(engine::FindObject(GameConst::TITLE_SCREEN)); }
void TitleScreen::ReturnToMainMenu() {
    GameManager->SetState(GameState::TITLE);
    GameManager->SetHUDState(HUDState::NONE);
    MenuManager->PushMenu(GameConst::Menu_MainMenu, true);
}
void TitleScreen::SpawnTitleScreen() { Spawn(GameConst::TITLE_SCREEN); }
void TitleScreen::SpawnBlackScreen() { Spawn(GameConst::BLACK_SCREEN); }
void TitleScreen::KeepPressedButton() {
    CGUtil::SetActive(CGUtil::FindChildRecursive(engine::FindObject(GameConst::TITLE_SCREEN), "PressedPlay"), true);
}
void TitleScreen::KillTitleScreen() { engine::Destroy(engine::FindObject(GameConst::TITLE_SCREEN)); }
void TitleScreen::KillBlackScreen() { engine::Destroy(engine::FindObject(GameConst::BLACK_SCREEN)); }
