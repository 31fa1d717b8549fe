/*
 * Shows how far the player is with the golden animal and offers what fits: play on, buy it or take
 * it. OnStart reads the event once and sets the buttons from the filled share. Play starts a level
 * marked as belonging to the event, while Collect and Purchase hand over to the event and then let
 * Welcome look at the outcome. Steps are chained first and go to the state machine together when
 * the menu closes. A small timer component shows the time left.
 */
#include "animals/animal_base.h"
#include "animals/collection/animal_profile_menu_controller.h"
#include "animals/load_animal_in_locator.h"
#include "app/config/animals/animal_config.h"
#include "app/game/current_level.h"
#include "app/store/redeemable_item.h"
#include "board/screens/board_steps.h"
#include "core/constants/menus.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/gold_guise_event.h"
#include "story/steps/animal_menu_steps.h"
#include "story/steps/animal_steps.h"
#include "ui/base_meter.h"
#include "ui/event_timer.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"

namespace {

// A golden animal, how much gold is found, and the way to it: play, buy or take.
class GoldGuiseMenu : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Meter, CollectButton, PlayButton, PurchaseButton, Price, Currency, Animal, Panel, Stage, Purse,
                      Land);
        fields("PlayPressed", &GoldGuiseMenu::Play);
        fields("CollectPressed", &GoldGuiseMenu::Collect);
        fields("PurchasePressed", &GoldGuiseMenu::Purchase);
        fields("AnimalPressed", &GoldGuiseMenu::ShowAnimalInfo);
        fields("ClosePressed", &GoldGuiseMenu::Close);
    }
    void OnStart() override {
        _event = GoldGuiseEvent::Get();
        if (!_event) return;
        // Done only when there is an event. Without one OnStart leaves early, and the button
        // handlers check _event for themselves.
        _event->SetIntroSeen(true);
        float share = _event->GetFillPercentage();
        if (Meter) Meter->SetFill(share, _event->Config().GoldGoal);
        CGUtil::SetActive(CollectButton, share >= 1);
        CGUtil::SetActive(PlayButton, share < 1);
        // At a goal of 100, 40 gold shows only Play, 60 shows Play and Purchase, and 100 shows
        // only Collect. This is where the rule of half the goal is kept, as the event's Purchase
        // does not ask for it.
        bool isForSale = share >= 0.5f && share < 1;
        auto currency = _event->Config().CostType;
        _hasPurse = isForSale && currency == ResourceType::Coins;
        CGUtil::SetActive(PurchaseButton, isForSale);
        CGUtil::SetActive(Purse, _hasPurse);
        CGUtil::SetText(Price, _event->Price());
        if (Currency) Currency->SetPicture(RedeemableItem::Create(engine::NameOf(currency), 1)->GetRewardSprite());
        if (!Animal) return;
        // Registered before Init, so that an animal which is loaded at once is not missed.
        Animal->AnimalLoadedEvent.Register(this, &GoldGuiseMenu::BringAnimal);
        Animal->Init(_event->Config().Animal, Animal->Rotation, Animal->Scale);
    }
    void Play() {
        // After its end what is found counts for nothing.
        if (!_event || !_event->IsOpen()) return Close();
        Object().Find<MenuBase>()->Close();
        // The location is what the event looks for in HandleLevelStart. With another one the toys
        // found would not count. CurrentLevel has to be set before the next line passes it on.
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>(_event->PickLevel(), 1, LevelLocation::GOLDGUISE);
        Chain<ActionPreGameMenu>(GameManager->CurrentLevel);
        GameManager->ActionFSM->PushChainLast();
    }
    void Collect() {
        if (_event) _event->Collect();
        Welcome();
    }
    void Purchase() {
        // The result is not needed here, because Welcome asks whether the rewards were received.
        // After a failed purchase the menu just closes.
        if (_event) _event->Purchase();
        Welcome();
    }

    // Its page has a window, behind which the animal stands.
    void ShowAnimalInfo() {
        // Each lookup depends on the one before, so a missing event, animal or page ends in the
        // single check below.
        auto* data = _event ? AnimalConfig::Find(_event->Config().Animal) : nullptr;
        auto menu = data ? MenuManager->PushMenu(GameConst::Menu_AnimalProfileMenu, true) : nullptr;
        auto page = menu ? menu->Find<AnimalProfileMenuController>() : nullptr;
        if (!page) return;
        page->InitAnimal(data);
        // The panel is hidden while the page is open, so closing the page has to bring it back.
        page->ClosePressedEvent.Register(this, [this] { StandInWindow(false); });
        StandInWindow(true);
    }
    void Close() {
        Chain<ActionSetHUDState>(HUDState::ALL);
        Chain<ActionShowResourcesHUD>(true);
        GameManager->ActionFSM->PushChainLast();
        Object().Find<MenuBase>()->Close();
    }

    Ref<BaseMeter> Meter;
    Ref<SceneObject> CollectButton, PlayButton, PurchaseButton;
    Ref<engine::Label> Price;
    Ref<engine::Image> Currency;
    Ref<LoadAnimalInLocator> Animal;

    // All but the animal, and what moves with it.
    Ref<SceneObject> Panel, Stage;

    // The player's coins, while some can be spent.
    Ref<SceneObject> Purse;

    // Covers the world while the animal stands in the window of its page.
    Ref<SceneObject> Land;

private:
    // It is loaded a little after the panel shows.
    void BringAnimal() {
        if (!Animal->Animal) return;
        auto& figure = Animal->Animal->Object();
        // Starts from nothing and grows to full size in a quarter of a second, going slightly
        // beyond it before it settles.
        figure.SetLocalScale(0);
        engine::Scale(&figure, Animal->Scale, 0.25f).With(Ease::OutBack);
    }

    // Whoever has got the animal meets it, and sees where in the world it stands.
    void Welcome() {
        if (_event && _event->RewardsReceived()) {
            Chain<ActionSaveAnimal>(_event->Config().Animal);
            Chain<ActionFollowAnimal>(_event->Config().Animal);
        }
        // Close pushes the chain, so the animal's steps have to be chained before it. They then
        // run ahead of the return of the HUD.
        Close();
    }
    void StandInWindow(bool stands) {
        CGUtil::SetActive(Panel, !stands);
        // The purse comes back only if OnStart had shown it, which is why _hasPurse is remembered.
        CGUtil::SetActive(Purse, !stands && _hasPurse);
        CGUtil::SetActive(Land, stands);
        // The stage rests at the origin of its parent, and leaving the window puts it back there.
        if (Stage) Stage->SetLocalPosition(stands ? Vector3(138, 92, 0) : Vector3());
    }
    Ref<GoldGuiseEvent> _event;
    bool _hasPurse = false;
};
const Register<GoldGuiseMenu> menu("GoldGuiseMenu");

class GoldGuiseEventTimer : public EventTimer {
    void onTick() override {
        // The event is looked up at each tick, so the timer holds no reference and stays still
        // when none is active.
        if (auto event = GoldGuiseEvent::Get()) ShowTimeLeft(TimerLabel, Object().Parent(), event->TimeLeft());
    }
};
const Register<GoldGuiseEventTimer> timer("GoldGuiseEventTimer");
}
