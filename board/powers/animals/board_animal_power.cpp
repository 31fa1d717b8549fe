// The animal fires its own power. Some run across the board for it, and come back.
#include "app/config/animals/animal_config.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "engine/scene/tweens.h"
#include "engine/ui/ui_rect.h"

// The places where they stop belong to the buttons around the board. Without them the power plays on the spot.
static Ref<SceneObject> Stop(const char* name) { return engine::FindObject(name, Hidden::Include); }

// Beside the last cell of the lowest row, but at the height of the other stops.
static Ref<SceneObject> LastStop() {
    constexpr float besideTheCell = 0.5f, height = 2;
    auto stop = Stop("CrocLocBite");
    auto* board = BoardScene::BoardView();
    auto cell = stop && board ? board->GetBottomRightTile() : nullptr;
    if (!cell) return stop;
    stop->SetPosition(cell->Object().Position() + Vector3(besideTheCell, 0, 0));
    if (auto rect = stop->Find<engine::UIRect>()) rect->SetPosition({rect->Position().x, height});
    return stop;
}

void BoardAnimalAnimations::handleRoarburstTriggered() {
    // The power that all animals share has a throw of its own.
    if (GetBool("UsingAdditive")) return;
    SetBool("RoarburstReady", false);
    SetBool("UsingRoarburst", true);
    auto* data = Animal() ? Animal()->Data() : nullptr;
    if (!data) return;
    if (data->Name == AnimalConfig::ZEBRA) {
        CrossBoard();
        PlayAnim("GB_Roarburst_Left_L2R_01");
    } else if (data->Name == AnimalConfig::RAM || data->Name == AnimalConfig::AARDVARK) {
        PlayAnim("GB_Roarburst_Intro_Left_01");
    } else {
        if (data->Name == AnimalConfig::CROCODILE) HopAcrossBoard();
        PlayAnim("GB_Roarburst_Left_01");
    }
}

void BoardAnimalAnimations::CrossBoard() {
    auto last = LastStop();
    if (!last) return;
    Vector3 home = Object().Position();
    engine::Move(&Object(), last->Position(), 0.85f).Delay(2.15f);
    engine::Move(&Object(), home, 1).Delay(8.1333f).With(Ease::OutQuad);
}

void BoardAnimalAnimations::HopAcrossBoard() {
    auto hop = Stop("CrocLocHop"), wall = Stop("CrocLocWall"), last = hop && wall ? LastStop() : nullptr;
    if (!last) return;
    Vector3 home = Object().Position();
    engine::Move(&Object(), hop->Position(), 0.14f).Delay(0.133f);
    engine::Move(&Object(), wall->Position(), 0.2f).Delay(0.393f);
    engine::Move(&Object(), last->Position(), 0.7f).Delay(0.593f);
    engine::Move(&Object(), home, 0.375f).Delay(4.693f);
}
