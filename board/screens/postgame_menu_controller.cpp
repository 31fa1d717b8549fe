/*
 * Runs the win screen from the first show of the rewards to its removal. Init fills the slots,
 * brings the animal and starts a timer that acts like a tap. From there two paths lead on: a tap
 * or the timer collects the rewards and, through HandOver, lets the presents of events pass before
 * it asks what comes next, while a button collects and leaves directly. Collect and Leave each
 * take effect once, which lets these paths overlap in time. They end in OnClose and RemoveMenu,
 * which queue the transition and the removal on the game's action machine.
 */
#include "board/screens/postgame_menu_controller.h"
#include "app/config/game_config.h"
#include "app/config/quality_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/postgame_proceed_config.h"
#include "app/player/player_state.h"
#include "app/rewards/login_calendar.h"
#include "app/rewards/spirit_chest.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/screens/board_steps.h"
#include "board/screens/postgame/next_level_post.h"
#include "board/screens/postgame/post_game_leaf.h"
#include "board/screens/postgame/postgame_proceed_buttons.h"
#include "board/screens/pregame_menu_controller.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "services/analytics.h"
#include "services/assets/asset_loader.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/icon_and_label_object.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/transition_steps.h"
#include "ui/text_fixer.h"
#include "ui/transition_manager.h"

static const Register<PostgameMenuController> registered("PostgameMenuController");

void PostgameMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainCanvas, CanvasAnimator, TitleText, NumWinMessages, TitleEffects, LeafReward, LeafCount,
                  OutOfLevelsKeyReward, Rewards, GoldRewardFly, FlyRewardClone, AnimalPlace, ProceedButtons, Badges);
    fields("Tapped", &PostgameMenuController::Tapped);
    fields("ContinueButtonPressed", &PostgameMenuController::ContinueButtonPressed);
    fields("ReturnToThornvaleButtonPressed", &PostgameMenuController::ReturnToThornvaleButtonPressed);
    fields("NextLevelButtonPressed", &PostgameMenuController::NextLevelButtonPressed);
}

void PostgameMenuController::OnDestroyed() {
    MenuManager->MenuPoppedEvent.UnRegister(this, &PostgameMenuController::pregamePopped);
    MenuManager->MenuPushedEvent.UnRegister(this, &PostgameMenuController::presentsPushed);
    // Does nothing if RemoveMenu has given the camera back already. It matters when the screen is
    // destroyed in another way.
    GiveBack();
    // What still flies has arrived.
    ResourcesHUD::FakeLeafRemove(false, 0);
    ResourcesHUD::ResumeCoinUpdate();
}

// ---------------------------------------------------------------------- What was won

void PostgameMenuController::Init(std::shared_ptr<CurrentLevel> level) {
    constexpr float untilItGoesOn = 3;
    _curLevel = std::move(level);
    // Without a level the win counts as one of the main path, so the leaf is shown.
    _isMainLevel = !_curLevel || _curLevel->LevelLocation == LevelLocation::MAIN;
    if (MainCanvas) {
        MainCanvas->Viewer = CameraManager->GetUICamera();
        MainCanvas->Fit();
    }
    ShowRewards();
    Start(&PostgameMenuController::AwaitAnimal);
    ShowTitle();
    constexpr float belowTheCounters = 100;
    Badges.SlideIn(1.5f, belowTheCounters);
    CameraManager->Lock(true);
    CameraEffects->ShowWorld(false);
    // Set after the camera is locked and the world hidden, so that GiveBack undoes these two
    // exactly once, and not at all if Init never ran.
    _hasTaken = true;
    // The timer isn't cancelled by an earlier tap or button. Tapped itself turns it away then.
    After(untilItGoesOn, [this] { Tapped(); });
}

void PostgameMenuController::GiveBack() {
    // Both RemoveMenu and OnDestroyed come here. Clearing the flag while reading it keeps the
    // second call from unlocking a camera that someone else may have locked since.
    if (!std::exchange(_hasTaken, false)) return;
    CameraManager->Lock(false);
    CameraEffects->ShowWorld(true);
}

void PostgameMenuController::ShowTitle() {
    // A count of 0 or less is treated as 1, so there is a message to draw in any case.
    std::string number = std::to_string(engine::Chance->Range(1, std::max(NumWinMessages, 1) + 1));
    // Numbers below 10 get a leading zero: 7 gives "pgwin_07" and 12 gives "pgwin_12". The same
    // key names the line of text and the sound that speaks it, so a new message needs both.
    std::string title = "pgwin_" + std::string(number.size() == 1 ? "0" : "") + number;
    FixedText(TitleText, Localizer::Key(title));
    if (QualityConfig::Current().UseLowModels) CGUtil::SetActive(TitleEffects, false);
    SoundManager::StopSting(SFXNames::STING_LEVEL_WIN_LOOP);
    SoundManager::PlaySFX(title, 1.5f, &Object());
}

void PostgameMenuController::ShowRewards() {
    _numCoins = GameManager->PostGameInfo.CoinsWon;
    // Holds the coin counter back until the coins have flown. Each way through Collect has to end
    // in ResumeCoinUpdate, and OnDestroyed calls it once more for a screen that goes early.
    ResourcesHUD::PauseCoinUpdate(_numCoins);
    if (auto slot = CoinSlot()) {
        CGUtil::SetText(slot->Label, std::to_string(_numCoins));
        slot->Object().SetActive(_numCoins > 0);
    }

    auto gains = ServiceManager::SocialEventsManager().GetLevelGains();
    // Gain i goes to slot i + 1, since slot 0 belongs to the coins. With three slots, two gains
    // are shown and a third is left out. The sum is compared, rather than the size less one,
    // because the size is unsigned and would wrap around with no slots.
    for (std::size_t i = 0; i < gains.size() && i + 1 < Rewards.size(); i++) {
        auto& slot = Rewards[i + 1];
        if (!slot) continue;
        if (slot->Icon) slot->Icon->SetPicture(gains[i].Sprite);
        CGUtil::SetText(slot->Label, std::to_string(gains[i].Amount));
        slot->Object().SetActive(true);
    }

    constexpr float untilTheLeaf = 0.3f, untilTheKey = 0.8f;
    if (LeafReward && _isMainLevel) {
        // Its counterpart is FakeLeafRemove(false, 0), called when the leaf lands in CollectLeaf,
        // or at the latest in OnDestroyed.
        ResourcesHUD::FakeLeafRemove(true, 1);
        if (PlayerState::MaxLevelCompleted() >= GameConfig::instance().LevelRequirementForSoft)
            SoundManager::PlaySFX(SFXNames::POST_GAME_LEAVES_EARNED, untilTheLeaf, &Object());
        After(untilTheLeaf, [this] {
            LeafReward->Object().SetActive(true);
            LeafReward->PlayIntro();
        });
    } else if (OutOfLevelsKeyReward && _curLevel && _curLevel->LevelLocation == LevelLocation::OUT_OF_LEVELS) {
        // The key is captured by itself, as its animation needs nothing else of this screen. It
        // starts at no size and is then switched on, so it doesn't flash up at full size before it
        // grows.
        After(untilTheKey, [key = OutOfLevelsKeyReward] {
            ParticleManager::CreateInterfaceEffect(EffectId::PostGameRewardIdleEffect, key->Position(), key);
            key->SetLocalScale({0, 0, 1});
            key->SetActive(true);
            engine::Scale(key, 1, 0.8f).With(Ease::OutBack);
            engine::MoveLocalY(key, key->LocalPosition().y + 5, 1).With(Ease::InOutQuad).PingPong(-1);
        });
    } else {
        // Neither a leaf nor a key was won, so the count beside the leaf has nothing to count.
        CGUtil::SetActive(LeafCount, false);
    }
}

// The cloth covers where it grows, and its tip would float beside the animal.
static void HideTail(SceneObject& animal) { CGUtil::SetActive(CGUtil::FindChildRecursive(&animal, "Tail"), false); }

// A new menu isn't drawn at once, and whoever stands in it would be gone until then.
Routine PostgameMenuController::AwaitAnimal() {
    // Without a canvas there is nothing to wait for, and the animal comes at once.
    co_await engine::Until([this] { return !MainCanvas || MainCanvas->Shows(); });
    BringAnimal();
}
void PostgameMenuController::BringAnimal() {
    if (!AnimalPlace) return;
    constexpr float seconds = 0.45f;
    // With a hat on it needs more room.
    auto sizeOf = [](const AnimalHiRes& animal) { return AnimalBase::IsAccessoryEquipped(animal.Data()) ? 0.78f : 1; };
    // The animal that played on the board is taken over rather than a new one made. It becomes a
    // child of AnimalPlace and glides to the middle of it, so from now on it belongs to this
    // screen.
    if (auto* animal = AnimalHiRes::OnBoard()) {
        _animal = animal;
        // What lies around its feet comes along.
        for (auto& trace : animal->Object().FindAllBelow<engine::Emitter>()) {
            // The particles are started afresh in local space. In world space those already out
            // would stay behind on the board while the animal glides away.
            trace->Stop(true);
            trace->WorldSpace = false;
            trace->Play();
        }
        HideTail(animal->Object());
        animal->Object().SetParent(AnimalPlace);
        engine::MoveLocal(&animal->Object(), {}, seconds).With(Ease::InOutQuad);
        engine::Scale(&animal->Object(), sizeOf(*animal), seconds).With(Ease::InOutQuad);
        return;
    }
    // There is none in the first level.
    AssetLoader::SpawnCurrentAnimal<AssetLoader>(&Object(), false, [this, sizeOf](Ref<SceneObject> animal) {
        // The spawned object may be missing or may lack the component. In both cases the screen
        // goes on without an animal, which is why later uses of _animal check it.
        _animal = animal ? animal->Find<AnimalHiRes>() : nullptr;
        if (!_animal) return;
        animal->SetParent(AnimalPlace, Keep::LocalValues);
        HideTail(*animal);
        // The reset has to come before the turn and the scale, since it would wipe them out. The
        // half turn makes the animal face the other way from its model's own pose.
        CGUtil::ResetTransformLocal(animal);
        animal->SetLocalAngles({0, 180, 0});
        CGUtil::SetLayerAll(animal, "AnimalUI");
        _animal->PlayAnim("GB_VictoryDance_Left_Intro_01", 0);
        // Starts at nothing and pops up to its size, as this one has no place on the board from
        // which it could glide.
        animal->SetLocalScale({0, 0, 0});
        engine::Scale(animal, sizeOf(*_animal), seconds).With(Ease::OutBack);
    });
}
void PostgameMenuController::ShowAnimal(bool show) {
    constexpr float seconds = 0.2f;
    if (CanvasAnimator) CanvasAnimator->CrossFadeSeconds(show ? "Bare" : "Hidden", seconds);
}

// ---------------------------------------------------------------------- The rewards go to their counters

void PostgameMenuController::Tapped() {
    // After a button was pressed or the rewards were collected, neither a late tap nor the timer
    // of Init may start a second HandOver.
    if (_isLeaving || _isCollected) return;
    // The buttons are due after 2.5 seconds and the timer after 3. A tap after 1 second thus keeps
    // them away for good, whereas on the timer they are up already and HandOver has to sink them.
    if (ProceedButtons) ProceedButtons->StayAway();
    Collect();
    HandOver();
}

void PostgameMenuController::Collect() {
    constexpr float untilTheLeafGoes = 0.15f, untilTheCoinsGo = 0.45f;
    // A button may be pressed after a tap has begun to collect, and Return and
    // NextLevelButtonPressed call this regardless. The second call must not send the rewards off
    // again.
    if (std::exchange(_isCollected, true)) return;
    Badges.SlideOut();
    if (CanvasAnimator) CanvasAnimator->SetTrigger("Collected");
    animateFirstWinMedal();
    After(untilTheLeafGoes, [this] { CollectLeaf(); });
    // With no coins to send, or nothing to send them with, the counter is released right away, or
    // it would stay held back.
    if (_numCoins <= 0 || !CoinSlot() || !GoldRewardFly) return ResourcesHUD::ResumeCoinUpdate();
    // Their counter comes with the balance from before the win.
    ResourcesHUD::ShowAll(true);
    After(untilTheCoinsGo, [this] { CollectCoins(); });
}

void PostgameMenuController::CollectLeaf() {
    if (LeafCount) LeafCount->SetActive(false);
    // Outside the main path there is no leaf on its way, so the key merely shrinks where it is.
    if (!_isMainLevel) {
        if (OutOfLevelsKeyReward) engine::Scale(OutOfLevelsKeyReward, 0, 0.8f).With(Ease::InBack);
        return;
    }
    // Even without a leaf to fly, the counter has to be set right here, because no landing will do
    // it.
    if (!LeafReward) return ResourcesHUD::FakeLeafRemove(false, 0);
    LeafReward->PlayOutro(ResourcesHUD::GetLeavesPosition(), [this] {
        ResourcesHUD::FakeLeafRemove(false, 0);
        SoundManager::PlaySFX("postgame_leaf_counter");
        CGUtil::SetActive(LeafReward, false);
    });
}

void PostgameMenuController::CollectCoins() {
    constexpr float flyDuration = 0.3f, totalDuration = 0.6f;
    constexpr int mostFlights = 6;
    // Used unchecked, since Collect schedules this call after it has made sure of the slot and of
    // GoldRewardFly.
    auto coins = CoinSlot();
    auto& icon = coins->Icon ? coins->Icon->Object() : coins->Object();
    GoldRewardFly->SetPosition(icon.Position());
    auto shown = ResourcesHUD::GetActiveTypes();
    // Asked now and not in Collect, because the counters on view may have changed in between:
    // NextLevelButtonPressed leaves just the leaves, and the coins then burst in place.
    if (std::ranges::find(shown, ResourceType::Coins) != shown.end() && coins->Label) {
        RewardFlights::Way way{icon.Position(), ResourcesHUD::GetGoldPosition(), coins->Label, &coins->Object(),
                               GoldRewardFly};
        // The coin counter is released when the first coin lands, 0.3 seconds after the start.
        // With six or more coins the last one sets out at 0.5 and lands at 0.8.
        return _flights.Dispense(_numCoins, flyDuration, totalDuration, mostFlights, way,
                                 &ResourcesHUD::ResumeCoinUpdate);
    }
    coins->Object().SetActive(false);
    GoldRewardFly->SetActive(true);
    // GoldRewardFly itself is used up here instead of a copy. The counter is released at the end
    // of the burst, although it isn't on view.
    engine::Scale(GoldRewardFly, 0.1f, flyDuration).With(Ease::InBack).Then(this, [this] {
        GoldRewardFly->SetActive(false);
        ParticleManager::Play(EffectId::PostGameRewardCollectEffect, GoldRewardFly->Position(), {}, -1,
                              GoldRewardFly->Parent());
        SoundManager::PlaySFX("postgame_coin_counter");
        ResourcesHUD::ResumeCoinUpdate();
    });
}

// The slots beside the coins show what events gave. Each of their badges gets its own, or else the last one.
void PostgameMenuController::animateFirstWinMedal() {
    std::vector<Ref<IconAndLabelObject>> won;
    // A slot counts as won when it is switched on, which ShowRewards does for gains. A slot left
    // active in the scene would count, too.
    for (auto& slot : Rewards)
        if (slot && slot != CoinSlot() && slot->Icon && slot->Object().Active()) won.push_back(slot);
    if (won.empty() || !Badges.EventBadgeHolder) return;
    std::size_t next = 0;
    for (auto& badge : Badges.EventBadgeHolder->FindAllBelow<MedalBadge>(Self::Skip)) {
        // With two slots and three badges, the badges get slots 0, 1 and 1.
        auto& slot = won[std::min(next++, won.size() - 1)];
        _flights.FlyMedal(FlyRewardClone, slot->Icon->GetPicture(), slot->Object().Position(), badge);
        // Just the drawing is turned off. The slot and its picture stay, since a further badge may
        // take the same one.
        slot->Icon->SetEnabled(false);
        CGUtil::SetActive(slot->Label, false);
    }
}

// ---------------------------------------------------------------------- What comes next

void PostgameMenuController::HandOver() {
    // Long enough for the coins: they leave 0.45 seconds after the tap, and the last of six lands
    // 0.8 seconds later, which makes 1.25.
    constexpr float untilItHides = 1.25f, hiding = 0.5f;
    After(untilItHides, [this] {
        // If a button was pressed during the wait, that way has been taken, and this one ends
        // here.
        if (!Leave()) return;
        if (ProceedButtons) ProceedButtons->AnimateOut();
        if (CanvasAnimator) CanvasAnimator->Play("PostGameHide");
        After(hiding, [this] {
            auto machine = GameManager->ActionFSM;
            if (!machine) return;
            // Registered before the presents are chained, so that the first of them is noticed as
            // well. handleProceedOptions takes it back.
            MenuManager->MenuPushedEvent.Register(this, &PostgameMenuController::presentsPushed);
            ServiceManager::SocialEventsManager().ChainEventRewards();
            // Chained behind the rewards of events, so that the question comes after them. The
            // screen may be gone by the time the machine gets here, hence the reference that is
            // checked instead of a plain this.
            machine->Chain(std::make_shared<ActionFunction>([self = Ref<PostgameMenuController>(this)] {
                if (self) self->handleProceedOptions();
            }));
            machine->PushChain();
        });
    });
}

// They are see-through at their edges, and the animal would stand behind them.
void PostgameMenuController::presentsPushed(const std::string&) {
    if (MenuManager->HasModal()) ShowAnimal(false);
}

// True for the first caller alone. The flag is never cleared, so whoever gets true has to see the
// screen through to its end.
bool PostgameMenuController::Leave() { return !std::exchange(_isLeaving, true); }

void PostgameMenuController::handleProceedOptions() {
    // The menus that open from here on are this screen's own and must not be taken for presents.
    MenuManager->MenuPushedEvent.UnRegister(this, &PostgameMenuController::presentsPushed);
    auto& info = GameManager->PostGameInfo;
    auto& config = GameConfig::instance();
    auto& proceed = config.PostgameProceedConfig;
    int next = info.level + 1;
    // These are the cases in which GetProceedOption returns Continue or MustReturn, so there is no
    // choice to offer. They are checked again because the presents have run in the meantime. A
    // change to the rules there belongs here, too.
    if (!proceed || !proceed->Offers(info) || CalendarDayReward::IsWaiting() || next > GameConfig::MaxPlayableLevel() ||
        info.level == config.RateAppLevel || SpiritChestConfig::IsFirstLevel(next) ||
        ServiceManager::SocialEventsManager().IsPendingPostGameRewards())
        return OnClose();
    AskWhatComesNext();
}

void PostgameMenuController::AskWhatComesNext() {
    auto menu = MenuManager->PushMenu(GameConst::Menu_NextLevelPost, true);
    _whatsNextMenu = menu ? menu->Find<NextLevelPost>() : nullptr;
    // Without the menu nobody could answer, and the screen would stay for good, since Leave has
    // already been used up.
    if (!_whatsNextMenu) return OnClose();
    // Presents have hidden it.
    ShowAnimal(true);
    _whatsNextMenu->NextLevelEvent.Register(this, [this] {
        _whatsNextMenu->Close();
        ResourcesHUD::ShowAll(false);
        OpenNextLevel();
    });
    _whatsNextMenu->BackToThornvaleEvent.Register(this, [this] {
        // The cloth below would show its old line again.
        CGUtil::SetText(TitleText, _whatsNextMenu->LevelNumber->Text());
        _whatsNextMenu->Close();
        OnClose();
    });
    // Comes last, so that both answers have their listeners before the menu starts.
    _whatsNextMenu->Init();
}

void PostgameMenuController::Return(std::string_view click) {
    if (!Leave()) return;
    auto& analytics = ServiceManager::Analytics();
    analytics.AppPopupClicked("postgamescreen", click);
    if (ProceedButtons) ProceedButtons->AnimateOut();
    // The rewards set out, but OnClose below doesn't wait for them. What is still in the air when
    // the screen goes is settled by OnDestroyed.
    Collect();
    analytics.AppPopupClicked(GameConst::Menu_PostgameMenu, "next");
    if (_animal) _animal->PlayAnim("INT_Pregame_Exit_01");
    OnClose();
}

void PostgameMenuController::NextLevelButtonPressed() {
    constexpr float untilItOpens = 0.15f, untilTheLeafHasLanded = 1.05f;
    if (!Leave()) return;
    ServiceManager::Analytics().AppPopupClicked("postgamescreen", "nextlevel");
    if (ProceedButtons) ProceedButtons->AnimateOut();
    Collect();
    // The panel of the next level will cover the place where coins are counted.
    ResourcesHUD::ShowTypes({ResourceType::Leaves});
    After(untilTheLeafHasLanded, [] { ResourcesHUD::ShowAll(false); });
    if (_animal) _animal->PlayAnim("INT_Pregame_Exit_01");
    if (CanvasAnimator) CanvasAnimator->Play("PostGameHide");
    After(untilItOpens, [this] { OpenNextLevel(); });
}

void PostgameMenuController::OpenNextLevel() {
    // The next menu opens over this one, and the animal would stand in its way.
    ShowAnimal(false);
    // Taken from the player's progress and not from the level just won, so a replayed level leads
    // on to the furthest one. The result is clamped to the levels that exist.
    int next = GameConfig::ClampLevel(PlayerState::MaxLevelCompleted() + 1);
    // Replaces the game's current level. The finished one lives on in _curLevel, which CollectLeaf
    // no longer needs, as it goes by _isMainLevel.
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("", next, LevelLocation::MAIN);
    auto menu = MenuManager->PushMenu(GameConst::Menu_PregameMenu, true);
    auto pregame = menu ? menu->Find<PregameMenuController>() : nullptr;
    if (!pregame) return OnClose();
    pregame->Init(GameManager->CurrentLevel, false);
    pregame->NoDim();
    // Pressing play just sets a flag. The closing of the menu then leads through pregamePopped to
    // RemoveMenu, which reads the flag to choose between the next level and the world. The flag
    // therefore has to be set before the menu is popped.
    pregame->PlayPressedEvent.Register(this, &PostgameMenuController::playPressed);
    MenuManager->MenuPoppedEvent.Register(this, &PostgameMenuController::pregamePopped);
}

void PostgameMenuController::pregamePopped(const std::string& menu) {
    // Menus that open above the pregame menu, such as the booster store, are popped, too, and must
    // not end this screen.
    if (menu == GameConst::Menu_PregameMenu) OnClose();
}

void PostgameMenuController::OnClose() {
    // Taken back first, so that a later pop of that menu can't close this screen a second time.
    MenuManager->MenuPoppedEvent.UnRegister(this, &PostgameMenuController::pregamePopped);
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    RemoveMenu();
}

// When the next level is on its way, the leaves have closed already, and it loads as soon as this screen is gone.
void PostgameMenuController::RemoveMenu() {
    auto machine = GameManager->ActionFSM;
    if (!machine) return;
    GiveBack();
    if (_playPressed) {
        // A quick player may be here before the leaf has landed, and its counter would stay over the next level.
        ResourcesHUD::ShowAll(false);
        GameManager->ClearOtherActions();
    }
    auto* transition = TransitionManager::GetTransitionInfo();
    // A transition that is still closing or closed hides the screen already, so a second one isn't
    // started. One that is ending is about to reveal it and doesn't count.
    bool isCovered = transition && !transition->isEnding;
    if (!isCovered) {
        // After level 1 the cover is plain white, later it is made of leaves.
        bool isFirstLevel = GameManager->PostGameInfo.level == 1;
        machine->Chain(isFirstLevel ? std::make_shared<ActionTransitionIntro>(Color(1, 1, 1, 1))
                                    : std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    }
    // Chained after the cover, if there is one, so that the player doesn't see the screen vanish.
    machine->Chain(std::make_shared<ActionRemoveMenu>(GameConst::Menu_PostgameMenu));
    if (_playPressed) machine->PushNext(std::make_shared<ActionLoadBoardLevel>());
    machine->PushChain();
}
