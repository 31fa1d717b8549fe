/*
 * Sends the animal leaping along a list of places, then breaks the pieces there one after another
 * and brings them back together. PlayJumping plans all leaps in advance and returns their total
 * time, from which the breaking is reckoned. Trails from the previous show are cleared before the
 * new leaps are planned.
 */
#include "board/powers/banners/rainbow_power_up_banner.h"
#include "board/powers/banners/purchase_menu_game_piece.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"

static const Register<RainbowPowerUpBannerController> registered("RainbowPowerUpBannerController");

void RainbowPowerupBannerJumpData::Describe(Fields& fields) {
    ENGINE_FIELDS(jumpDuration, jumpHeight, startLocator, startScale, gamePiece, trailWidth);
}

void RainbowPowerUpBannerController::Describe(Fields& fields) {
    PowerUpBannerController::Describe(fields);
    ENGINE_FIELDS(JumpDataList, LeftRotation, RightRotation);
}

float RainbowPowerUpBannerController::PlaySequence() {
    constexpr float untilThePiecesAreBack = 0.5f;
    DestroyTrailEffects();
    CGUtil::SetActive(_animal, true);
    Color background = BackgroundNow();
    TintBackground(background, BackgroundTint, 0);
    // With two leaps of 0.6 s and three pieces, the pieces break at 1.2, 1.5 and 1.8 s, the
    // background starts to blend back at 2.1 s and the pieces return at 2.6 s.
    float time = PlayJumping();
    time += BreakGamePieces(time);
    TintBackground(BackgroundTint, background, time);
    time += untilThePiecesAreBack;
    After(time, [this] { SpawnGamePieces(); });
    return time;
}

float RainbowPowerUpBannerController::PlayJumping() {
    if (!_animal || !_thisAnimation || !AnimalRoot) return 0;
    float time = 0;
    if (!JumpDataList.empty() && JumpDataList[0].startLocator) {
        AnimalRoot->SetPosition(JumpDataList[0].startLocator->Position());
        _animal->SetLocalPosition({});
        _animal->SetLocalAngles(LeftRotation);
        _animal->SetLocalScale(JumpDataList[0].startScale);
    }
    Vector3 facing = LeftRotation;
    // Each leap joins two neighbouring entries, so three entries make two leaps. Adding to i,
    // rather than subtracting from the unsigned size, keeps an empty list from wrapping round.
    for (std::size_t i = 0; i + 1 < JumpDataList.size(); i++) {
        auto &from = JumpDataList[i], &to = JumpDataList[i + 1];
        // A leap that lacks either end is left out and takes no time.
        if (!from.startLocator || !to.startLocator) continue;
        float seconds = from.jumpDuration;
        Vector3 start = from.startLocator->Position(), end = to.startLocator->Position();
        Vector3 wanted = start.x < end.x ? RightRotation : LeftRotation;
        // It begins as it stands.
        if (i > 0 && wanted != facing) engine::TurnLocal(_animal, wanted, 2 * ShareOnTheGround() * seconds).Delay(time);
        // Duration and height come from the entry that the animal leaves, trail width and new size
        // from the one it reaches.
        JumpAnimal(end, seconds, from.jumpHeight, time, true, to.trailWidth);
        engine::Scale(_animal, to.startScale, seconds).Delay(time);
        if (from.gamePiece) from.gamePiece->ActivateGamePiece(time);
        time += seconds;
        facing = wanted;
    }
    After(time, [this] { CGUtil::SetActive(_animal, false); });
    return time;
}

// Places without a piece take no time. The result includes the 0.3 s after the last piece, and is
// 0 if there are none.
float RainbowPowerUpBannerController::BreakGamePieces(float delay) const {
    constexpr float apart = 0.3f;
    float time = 0;
    for (auto& place : JumpDataList)
        if (place.gamePiece) {
            place.gamePiece->BreakGamePiece(delay + time);
            time += apart;
        }
    return time;
}

void RainbowPowerUpBannerController::SpawnGamePieces() const {
    for (auto& place : JumpDataList)
        if (place.gamePiece) place.gamePiece->SpawnGamePiece(0);
}
