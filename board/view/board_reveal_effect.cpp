/*
 * Slides a single cover on and off the board. The component registers itself when it is created,
 * and the static calls act on that one, or do without if there is none. Each call first cancels
 * the slide before it, so that the latest wish wins.
 */
#include "board/view/board_reveal_effect.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/shows/level_tutorial.h"
#include "engine/scene/tweens.h"

static const Register<BoardRevealEffect> registered("BoardRevealEffect");
static constinit Global<Ref<BoardRevealEffect>> current;

static constexpr Vector3 covers{0, 0, 1}, isAway{-25, 25, 1};
static constexpr float seconds = 0.5f;

void BoardRevealEffect::OnCreated() {
    *current = this;
    // The slides move the local position only, so this rotation and the scale hold for both
    // places.
    Object().SetRotation(engine::AngleAxis(-90, {1, 0, 0}) * engine::AngleAxis(45, {0, 1, 0}));
    Object().SetLocalPosition(covers);
    Object().SetLocalScale({2, 1, 2});
}

void BoardRevealEffect::DoReveal() {
    if (!*current) return;
    auto& cover = (*current)->Object();
    engine::CancelTweens(&cover);
    auto* board = BoardScene::BoardView();
    if (board && board->LevelTutorial.HasTutorial()) return cover.SetLocalPosition(isAway);
    engine::MoveLocal(&cover, isAway, seconds).Then(&cover, [&cover] { cover.SetActive(false); });
}

void BoardRevealEffect::DoCover(std::function<void()> callback) {
    if (!*current) {
        if (callback) callback();
        return;
    }
    auto& cover = (*current)->Object();
    // It may still be sliding away, and would hide at the end of that.
    engine::CancelTweens(&cover);
    // An earlier reveal has switched it off at its end, and it has to be seen while it slides
    // back.
    cover.SetActive(true);
    engine::MoveLocal(&cover, covers, seconds).Then(&cover, [callback] {
        if (callback) callback();
    });
}
