// Short shows over the board: words of praise, banners, and the dark behind boosters.
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/screens/fanfare_controller.h"
#include "board/screens/hud/hud_effects.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/in_game_root.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_mask_view.h"
#include "board/view/board_scene.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "effects/effect_controller.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/tweens.h"
#include "services/service_manager.h"
#include "services/social/chat_service.h"
#include "services/sound_manager.h"
#include "ui/foreground_manipulator.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"

// ---------------------------------------------------------------------- A word of praise

void InGameMenuController::PopulateCompText() {
    // A pool that still has words is left alone. Topping it up would bring back words that were
    // already used in this round.
    auto fill = [](std::vector<std::string>& pool, std::initializer_list<const char*> words) {
        if (pool.empty()) pool.assign(words.begin(), words.end());
    };
    using namespace SFXNames;
    fill(_midCascadeNames, {ASTONISHING, MARVELOUS, MIRACULOUS, PHENOMENAL, REMARKABLE, IMPRESSIVE, ASTOUNDING,
                            BREATHTAKING, EXCEPTIONAL, EXTRAORDINARY});
    fill(_highCascadeNames, {SPECTACULAR, STUNNING, WONDERFUL});
}

void InGameMenuController::AnimateWordPopup(int cascadeAmount) {
    // Cascades below the middle threshold get no word.
    if (cascadeAmount < BoardConfig::instance().CascadeThresholdMiddle) return;
    // What follows is asked when the callback runs and not now, because the move may still end the
    // level.
    After(0, [=, this] {
        auto* board = BoardUtil::BoardModel();
        bool isOver = board && board->TopState() == BoardModel::TopBoardState::GAMEOVER;
        // The last move may have been the great one. Behind that menu nobody would see the word.
        isOver |= bool(MenuManager->GetMenu(GameConst::Menu_OutOfMovesMenu));
        if (!ComplimentaryObject || _youWinFlag || isOver) return;
        engine::CancelTweens(ComplimentaryObject);
        // The old word is stopped before it is hidden. Otherwise its last step would switch the
        // object off under the new word.
        ComplimentaryObject->SetActive(false);
        AnimateCompText(GetComplimentaryText(cascadeAmount));
    });
}

// No word comes twice before all of its pool were there.
std::string InGameMenuController::GetComplimentaryText(int cascadeAmount) {
    // A reference, since the word has to leave the member's own pool. An amount equal to the high
    // threshold already draws from the high one.
    auto& pool = cascadeAmount < BoardConfig::instance().CascadeThresholdHigh ? _midCascadeNames : _highCascadeNames;
    std::string word;
    // A pool that was never filled gives no word this time, but is filled below for the next.
    if (!pool.empty()) {
        // This needs a range that leaves out its upper end, as begin() plus the size is no word.
        auto picked = pool.begin() + engine::Chance->Range(0, int(pool.size()));
        word = std::move(*picked);
        pool.erase(picked);
    }
    // Refilled as soon as the last word is drawn, so the word that ends one round may also open
    // the next.
    PopulateCompText();
    if (word.empty()) return word;
    SoundManager::PlaySFX(word);
    SoundManager::PlaySFX(SFXNames::COMP_TEXT_FLY);
    return word;
}

void InGameMenuController::AnimateCompText(std::string_view textComp) {
    auto word = ComplimentaryObject;
    if (textComp.empty() || !word) return;
    // The same string names the sound and the text, so a new word needs both.
    FixedText(ComplimentaryText, Localizer::Key(textComp));
    // Set to nothing before it is switched on, so that it doesn't flash up in full size.
    word->SetLocalScale({});
    word->SetActive(true);
    ShowHudEffect(EffectId::ComplimentaryTextEffect, *word);
    engine::Scale(word, 1, 0.5f).With(Ease::OutElastic);
    engine::Scale(word, 1.1f, 0.1f).Delay(1);
    // The word grows for half a second, swells to 1.1 after one second, shrinks from 1.1 seconds
    // on and is switched off at 1.4.
    engine::Scale(word, 0, 0.3f).Delay(1.1f).With(Ease::InQuad).Then(word, [word] { word->SetActive(false); });
}

// ---------------------------------------------------------------------- Won, or shuffled

void InGameMenuController::AnimateWinPopup() {
    constexpr float bannerStays = 2.4f;
    ShowLowMoves(false);
    // From here on no word of praise, no warning of low moves, no chat and no gift request comes
    // up, as their methods ask for this flag.
    _youWinFlag = true;
    if (ComplimentaryObject) {
        engine::CancelTweens(ComplimentaryObject);
        ComplimentaryObject->SetActive(false);
    }
    ServiceManager::ChatService().ShowInGameChat(false);
    if (PauseButton) PauseButton->SetInteractable(false);
    CGUtil::SetActive(ChatButton, false);
    SoundManager::PlaySFX(SFXNames::WIN_BANNER_FLY_IN);
    // The sound waits exactly as long as the banner stays, so a change to bannerStays moves both.
    SoundManager::PlaySFX(SFXNames::WIN_BANNER_FLY_OUT, bannerStays, &Object());
    SoundManager::PlaySting(SFXNames::STING_LEVEL_WIN_LOOP, true, 3, true);
    SoundManager::PlaySFX("objective_banner_in", 0.2f, &Object());
    if (auto banner = MenuManager->PushMenu(GameConst::Menu_GoalsCompleteBanner, true))
        engine::After(banner, bannerStays, [banner] { MenuManager->PopMenu(banner); });
    // The player may have had one of these open when the last move was decided.
    MenuManager->PopNow(GameConst::Menu_SettingsInGameMenu);
    MenuManager->PopNow(GameConst::Menu_QuitMenu);
    MenuManager->PopNow(GameConst::Menu_WarnEventInProgressPopup);
}

void InGameMenuController::AnimateShufflePopup() {
    SoundManager::PlaySFX(SFXNames::GAMEBOARD_SHUFFLE);
    if (auto ring = MainCanvas ? ShowHudEffect(EffectId::NoMatchesEffect, MainCanvas->Object()) : nullptr) {
        // The board isn't in the middle of the screen, and the places of its cells are their middles.
        Vector2 middle = BoardScene::Middle - Vector2(0.5f, 0.5f);
        // With a Middle of 4.5, 4.5 the ring goes to 4, 4, the centre of the middle cell when nine
        // are counted from 0 to 8. Its depth stays as the effect set it.
        ring->Object().SetPosition({middle.x, middle.y, ring->Object().Position().z});
    }
    if (MainAnimator) MainAnimator->Play(GameConst::Menu_InGameNoMatches);
}

// ---------------------------------------------------------------------- The end of a won level

void InGameMenuController::ShowSkip() {
    auto& config = GameConfig::instance().SkipConfig;
    // With a MinLevel of 10 the button comes for players who have completed level 10, and not for
    // those who are at 9.
    if (!SkipButton || !config || !config->Enabled || PlayerState::MaxLevelCompleted() < config->MinLevel) return;
    // The wait belongs to the button and not to this menu, so that HideSkip() can call it off.
    engine::After(SkipButton, config->Delay, [this] { engine::FadeIn(SkipButton, 0.2f); });
}

void InGameMenuController::HideSkip() {
    if (!SkipButton) return;
    // It may be about to show.
    engine::CancelTweens(SkipButton);
    engine::FadeOut(SkipButton, 0.1f);
}

void InGameMenuController::SkipBonusCascade() {
    // The score model is marked first, so that whoever hears of the skip below finds it already
    // noted.
    if (auto* level = BoardUtil::InGameModel()) level->MyScoreModel->SkippedCascade = true;
    HideSkip();
    // They own all that is still to come.
    engine::CancelTweens(&Object());
    // These come after the cancelling. Whatever they start on this menu would otherwise be
    // cancelled with the rest.
    FanfareController::SkipCascade();
    GlobalEvent->SkipCascadeEvent.Invoke();
}

void InGameMenuController::ShowLowMoves(bool show) {
    constexpr int movesLayer = 1;
    // Moves that are celebrated are nothing to worry about.
    if (show && _youWinFlag) return;
    // A lesson has lifted the counter out of its place. The clip wouldn't find it, nor look again at the next move.
    auto lifted = Object().FindBelow<ForegroundManipulator>();
    if (show && lifted && lifted->IsOnForegroundLayer(ForegroundManipulator::MoveableTutorialItem::MovesPanel)) return;
    // The way back to normal is open even after a win or during a lesson, as both tests above
    // concern showing only.
    if (MainAnimator) MainAnimator->Play(show ? "LowMovesAnim" : "NormalMovesAnim", movesLayer);
}

// ---------------------------------------------------------------------- The dark behind boosters

void InGameMenuController::ShowPowerupBacker(bool show, bool foreground) {
    constexpr float seconds = 0.3f;
    // Each of the two ways uses just some of these, but all three must be there for either.
    if (!PowerupBackerCanvas || !PowerupBackerFade || !_backgroundObj) return;
    float tint = BoardConfig::instance().BackgroundTintValue;
    bool calls = show && foreground;
    // This isn't undone when the backer hides, so it stays in front while it fades out.
    if (calls) PowerupBackerCanvas->SortingLayer = "Foreground";
    bool isTaught = Tutorials::IsPlayingTutorial() && !Tutorials::IsPlayingHintTutorial();
    // A lesson other than a hint keeps the arrow from showing. Hiding it is allowed at any time.
    if (foreground && (!show || !isTaught)) CGUtil::SetActive(TapAnimalArrow, show);
    if (foreground) {
        auto& backer = PowerupBackerCanvas->Object();
        // An earlier fade-out would switch the backer off at its end, even if it was meant to show
        // again by then.
        engine::CancelTweens(PowerupBackerFade);
        backer.SetActive(true);
        // With a tint of 0.4 the backer gets an alpha of 0.6, while the other way brings the
        // background down to a brightness of 0.4. So a larger tint means less dark in both.
        auto fade = engine::Fade(PowerupBackerFade, show ? 1 - tint : 0, seconds);
        if (!show) fade.Then(this, [&backer] { backer.SetActive(false); });
    } else {
        engine::CancelTweens(_backgroundObj);
        // Starts from the tint reached so far, so that turning round halfway doesn't make the
        // background jump.
        engine::Schedule->Value(_backgroundObj, _backgroundTint, show ? tint : 1, seconds,
                                [this](float value) { BackgroundTintCallback(value); });
    }
}

void InGameMenuController::BackgroundTintCallback(float value) {
    // Kept at each step, as the next change begins from here.
    _backgroundTint = value;
    if (!_backgroundObj) return;
    // Parts may be partly transparent, so each keeps its own alpha and only its brightness
    // changes.
    for (auto& part : _backgroundObj->FindAllBelow<engine::Renderer>())
        part->SetTint(Color(value, value, value, part->Alpha()));
    // What hides the rest of a large board shows the same picture.
    if (auto mask = BoardScene::Frame().Mask) mask->SetTint({value, value, value, 1});
}
