/*
 * Finds out from the live scene what a pointer could touch and where, and puts a move into the
 * words of an input step. Places are pixels that the cameras work out, reach is judged by what the
 * pointer finds at a place, and swaps come from the board's hints or from a lesson. Nothing is
 * remembered between calls, so a place is good until something moves. Ask IsAwaitingMove before
 * BestSwap, then give the swap to DragOf.
 */
#pragma once
#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hints.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/util/board_cameras.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "story/tutorials/ftue_coaching.h"
#include "tests/support/game_test.h"
#include "ui/camera_manager.h"
#include "world/petting/petting_drip_location.h"

// Tests that play the game with a mouse alone: where things are on the screen, and which pieces to swap.
class MouseTest : public GameTest {
protected:
    // As the steps of an input script name it.
    static std::string Text(Vector2 place) { return std::to_string(int(place.x)) + " " + std::to_string(int(place.y)); }
    // The control must lie below a canvas. If no camera sees that canvas, the position is taken
    // for pixels as it stands.
    static Vector2 PlaceOf(const engine::Control& control) {
        auto camera = control.Object().FindAbove<engine::Canvas>()->SeenBy();
        Vector3 place = control.Object().Position();
        if (camera) place = camera->WorldToScreen(place);
        return {place.x, place.y};
    }
    // Needs a board view with a tile in that cell, which is why IsAwaitingMove and ShownSwap look
    // for the view.
    static Vector2 PlaceOf(Vector2Int cell) {
        auto tile = engine::FindComponent<BoardView>()->GetTile(cell.x, cell.y, true);
        Vector3 place = BoardCameras::Board()->WorldToScreen(tile->Object().Position());
        return {place.x, place.y};
    }

    // Those on which a finger lands that touches their middle.
    static std::vector<Ref<engine::Control>> ButtonsInReach() {
        std::vector<Ref<engine::Control>> found;
        for (auto& control : engine::FindComponents<engine::Control>()) {
            // PlaceOf relies on a canvas above the control, so those without one drop out first.
            if (!control->Interactable() || !control->Object().FindAbove<engine::Canvas>()) continue;
            auto touched = engine::Pointer->ElementsAt(PlaceOf(*control));
            // Some are still on their way onto the screen.
            if (touched.empty() || PlaceOf(*control).y > float(engine::Device->ScreenHeight)) continue;
            // The front element may be the control itself or a part below it, such as a label. If
            // anything else is in front, it covers the control, which is then left out.
            bool isHit = touched.front() == &control->Object() || touched.front()->IsBelow(&control->Object());
            if (isHit) found.push_back(control);
        }
        return found;
    }

    // Coins that wait at places in the world.
    static std::vector<Vector2> CoinsInReach() {
        std::vector<Vector2> found;
        if (GameManager->State() != GameState::WORLD) return found;
        for (auto& place : engine::FindComponents<PettingDripLocation>()) {
            if (!place->Coin) continue;
            Vector3 pixel = CameraManager->GetCamera()->WorldToScreen(place->Coin->Position());
            // Whatever the pointer finds there would take the touch instead of the coin.
            bool isFree = engine::Pointer->ElementsAt(pixel.XY()).empty();
            if (isFree && pixel.x > 0 && pixel.y > 0 && pixel.x < 1280 && pixel.y < 720) found.push_back(pixel.XY());
        }
        return found;
    }

    // What there is to be seen when somebody is stuck.
    static std::string Scene() {
        std::string text = std::string(engine::NameOf(GameManager->State())) + ", buttons " +
                           std::string(engine::NameOf(GameManager->HUDState())) + "\n";
        auto list = [&](const char* title, const std::vector<std::string>& names) {
            text += title;
            for (auto& name : names) text += " " + name;
            text += "\n";
        };
        list("world:", GameManager->WorldFSM->ListStackStates());
        list("actions:", GameManager->ActionFSM->ListStackStates());
        list("story:", GameManager->StoryFSM->ListStackStates());
        std::vector<std::string> menus;
        for (auto& menu : MenuManager->GetMenuStack()) menus.push_back(menu.MenuName);
        list("menus:", menus);
        std::vector<std::string> buttons;
        for (auto& button : ButtonsInReach()) buttons.push_back(button->Object().Name());
        list("in reach:", buttons);
        return text;
    }

    // A number that whoever runs a test by chance can give it.
    static int Setting(const char* name, int fallback) {
        // Without the variable the fallback counts. A text that doesn't begin with a number gives
        // 0, not the fallback.
        const char* value = std::getenv(name);
        return value ? std::atoi(value) : fallback;
    }

    // The board comes first, since its states can't be asked without one. Both states must agree
    // before a swap makes sense.
    static bool IsAwaitingMove() {
        auto* board = BoardUtil::BoardModel();
        return board && engine::FindComponent<BoardView>() &&
               board->TopState() == BoardModel::TopBoardState::PLAYABLE &&
               board->MyState() == BoardModel::BoardState::AWAITING_MOVE;
    }
    using Swap = std::pair<Vector2Int, Vector2Int>;
    // Takes the first hint listed, so there must be a board with at least one.
    static Swap BestSwap() {
        auto& hint = BoardUtil::BoardModel()->Hints.FindAllActiveHints().at(0);
        return {{hint->SourceX, hint->SourceY}, {hint->DestinationX, hint->DestinationY}};
    }
    // The move that a lesson asks for.
    static std::optional<Swap> ShownSwap() {
        auto hint = engine::FindComponent<FTUEHintDisplay>();
        // The display may be there without both cells. The view is needed because DragOf looks up
        // their tiles.
        if (!hint || !hint->Enabled() || !engine::FindComponent<BoardView>() || !hint->SourceCoordinate ||
            !hint->DestinationCoordinate)
            return {};
        return Swap{*hint->SourceCoordinate, *hint->DestinationCoordinate};
    }
    // Fractions of pixels are cut off: from 100.7, 200.2 to 150, 200 becomes "drag 100 200 150 200
    // 0.2".
    static std::string DragOf(const Swap& swap) {
        return "drag " + Text(PlaceOf(swap.first)) + " " + Text(PlaceOf(swap.second)) + " 0.2";
    }
};
