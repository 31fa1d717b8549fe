/*
 * Shows promotions that the CRM client offers for triggers, either as a badge that stays on the
 * map or as a popup that holds the game up. CheckTrigger asks for an event, checkNextEvent takes
 * its next step, and displayEvent brings up the badge or the popup; a click may lead round again.
 * Only one of the two can stand at a time. Whoever asks may pass a callback: it runs at once if no
 * popup comes, otherwise when the popup is gone and nothing follows it.
 */
#include "hud/gs_customer_relationship_manager.h"
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "engine/base/clock.h"
#include "engine/input/input.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"
#include "engine/ui/ui_rect.h"
#include "gs/crm/v2/customer_relationship_event.h"
#include "gs/data/data.h"
#include "hud/promotion_links.h"
#include "hud/status_menu.h"
#include "services/device_manager.h"
#include "services/input_controller.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "story/flow/promotion_steps.h"
#include "ui/camera_manager.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"
#include "ui/menu_property.h"

static const Register<GSCustomerRelationshipManager> registered("GSCustomerRelationshipManager");
static const DefaultService<ICrm, GSCustomerRelationshipManager> usual("CRM");

using gs::data::Data, gs::data::Dictionary, gs::data::List;

void GSCustomerRelationshipManager::OnCreated() {
    GlobalEvent->MenuStateExited.Register(this, &GSCustomerRelationshipManager::OnMenuStateExited);
    GlobalEvent->TutorialPlayed.Register(this, &GSCustomerRelationshipManager::OnTutorialPlayed);
    MenuManager->MenuPushedEvent.Register(this, &GSCustomerRelationshipManager::OnMenuPushed);
}
void GSCustomerRelationshipManager::OnDestroyed() {
    GlobalEvent->MenuStateExited.UnRegister(this, &GSCustomerRelationshipManager::OnMenuStateExited);
    GlobalEvent->TutorialPlayed.UnRegister(this, &GSCustomerRelationshipManager::OnTutorialPlayed);
    MenuManager->MenuPushedEvent.UnRegister(this, &GSCustomerRelationshipManager::OnMenuPushed);
}

// ---------------------------------------------------------------------- Triggers

bool GSCustomerRelationshipManager::CheckTrigger(std::string_view trigger, const Callback& callback) {
    Log::Debug(this, "CRM Trigger: " + std::string(trigger));
    bool isAllowed = PlayerState::MaxLevelCompleted() >= GameConfig::instance().LevelToCRM &&
                     DeviceManager::IsDeviceConnectedToNetwork();
    // The trigger of the title screen is asked for at all levels and without a network. What may
    // not be asked becomes an empty event, so the callback runs on the usual way.
    bool isAsked = trigger == "play_screen" || isAllowed;
    return checkNextEvent(isAsked ? ServiceManager::QuboClient().CheckForCRMEvent(trigger) : nullptr, callback);
}
void GSCustomerRelationshipManager::CheckWonLevelTrigger(int level) {
    CheckTrigger("round_won_level_" + std::to_string(level), {});
}
void GSCustomerRelationshipManager::CheckLostLevelTrigger(int level) {
    CheckTrigger("round_lost_level_" + std::to_string(level), {});
}

// Answers whether there was an event, not whether it is on the screen. A badge counts as found,
// yet nobody waits for it, so the callback runs at once.
bool GSCustomerRelationshipManager::checkNextEvent(const Event& event, const Callback& callback) {
    bool isFound = false, isWaiting = false;
    try {
        isFound = event && event->hasNext();
        isWaiting = isFound && displayEvent(event, callback);
    } catch (const std::exception& error) {
        // Whoever waits for the promotion must go on.
        Log::Warning(this, std::string("This promotion can't be shown: ") + error.what());
    }
    if (!isWaiting && callback) callback();
    return isFound;
}

// True means that a popup holds the callback and will call it later. In all other cases
// checkNextEvent calls it.
bool GSCustomerRelationshipManager::displayEvent(const Event& event, const Callback& callback) {
    std::string type = event->type();
    Log::Debug(this, "Display Event: " + type);
    auto popup = event->popup();
    if (!popup) return false;
    bool canShow =
        popup->hasDisplayObject() && popup->width() > 0 && popup->height() > 0 && !event->data().Has("package");
    if (_badge)
        Log::Warning(this, "reentered CRM state without cleaning up the previous badge");
    else if (canShow && _isPopupShown)
        Log::Warning(this, "reentered CRM state without cleaning up the previous full screen popup");
    // A refused popup gets no later chance to be disposed, so it happens here.
    if (!canShow || _badge || _isPopupShown) {
        popup->Dispose();
        return false;
    }
    if (type == "map_badge") {
        popup->PopupLoadFailed.Register(this, [this](const gs::popup::PopupEventArgs&) { HideBadge(); });
        popup->onButtonClick.Register(
            this, [this, event](const gs::popup::ButtonClickArgs& click) { OnBadgeClick(event, click.id); });
        showBadge(popup);
        return false;
    }
    if (type != "deep_link" && type != "more_games" && type != "sale")
        Log::Warning(this, "Unhandled CRM popop, type: " + type);
    popup->PopupLoadFailed.Register(this, [this](const gs::popup::PopupEventArgs&) { GiveUpPopup(); });
    popup->onButtonClick.Register(this, [this, event, callback](const gs::popup::ButtonClickArgs& click) {
        OnPopupClick(event, callback, click.id);
    });
    // A click brings its own copy of the callback; a failure or a closed popup uses this one.
    // dismissFullPagePopup empties it, so only one of the two ways calls back.
    _dismissCallback = callback;
    showFullPagePopup(popup, event->data().Has("price"));
    return true;
}

// ---------------------------------------------------------------------- The badge

void GSCustomerRelationshipManager::showBadge(const Popup& popup) {
    constexpr double scale = 0.75;
    _badge = popup;
    _badgeHeight = popup->height();
    popup->SetScale(scale);
    PlaceBadge();
    popup->show();
    GuiEvent.Invoke(CrmEventArgs::MapBadgeShown);
    Log::Debug(this, "CRM: Map Badge Shown");
}

// The badges of live events, from above. After a menu they may come back a little later.
static std::vector<Ref<engine::UIRect>> EventBadges() {
    auto buttons = StatusMenu::instance();
    auto events = buttons ? buttons->EventBadgesRightAligned : nullptr;
    std::vector<Ref<engine::UIRect>> badges;
    if (events)
        for (auto& badge : events->Children())
            if (badge->Active()) badges.push_back(badge->Find<engine::UIRect>());
    return badges;
}

// A corner in pixels, y up. They are counted from the lower left one, clockwise.
static engine::Vector3 Corner(const engine::UIRect& rect, int which) {
    // The corners are 0 lower left, 1 upper left, 2 upper right, 3 lower right. The canvas needs a
    // camera, which PlaceBadge checks for the event badges before it asks.
    engine::Vector3 corners[4];
    rect.WorldCorners(corners);
    return rect.GetCanvas()->SeenBy()->WorldToScreen(corners[which]);
}

// Badges of live events come and go, so the place is found anew in each frame.
void GSCustomerRelationshipManager::PlaceBadge() {
    int screenHeight = engine::Screen->Height();
    if (MenuManager->GetMenu(GameConst::Menu_MainMenu)) {
        constexpr int margin = 20;
        _badge->SetX(margin);
        // Popups count y from the top. With a screen 1080 high and a badge of 200 the main menu
        // gets 1080 - 200 - 20 = 860, near the lower left corner.
        return _badge->SetY(screenHeight - _badgeHeight - margin);
    }
    _badge->SetX(45);
    _badge->SetY(screenHeight / 2);
    auto events = EventBadges();
    auto canvas = events.empty() ? nullptr : events.back()->GetCanvas();
    if (!canvas || !canvas->SeenBy()) return;
    // Below each badge stands the time that is left.
    float room = 34 * canvas->ScaleFactor();
    // With a scale of 2 the room is 68: below a corner at 700 the place is 632, which is 1080 -
    // 632 = 448 from the top.
    auto place = Corner(*events.back(), 0) - engine::Vector3(0, room, 0);
    // With many of them the buttons of the places come next. Above those hangs the album's hint, now and then.
    float hint = 95 * canvas->ScaleFactor();
    // There are event badges here, and EventBadges finds them only through StatusMenu, so the
    // instance exists.
    auto journal = StatusMenu::instance()->AdventureButton->Find<engine::UIRect>();
    // With a height of 200 the badge would reach from 632 down to 432. If the button's upper edge
    // is at 300, the hint ends at 490, so the badge moves to the right of the first event badge.
    if (place.y - float(_badge->height()) < Corner(*journal, 1).y + hint)
        place = Corner(*events.front(), 2) + engine::Vector3(room, 0, 0);
    _badge->SetX(int(place.x));
    _badge->SetY(screenHeight - int(place.y));
}

void GSCustomerRelationshipManager::HideBadge() {
    if (_badge) hideBadgeInternal();
}

void GSCustomerRelationshipManager::hideBadgeInternal() {
    // Emptied before anything else, so a listener that hides the badge again finds none, and it is
    // disposed once.
    auto badge = std::exchange(_badge, nullptr);
    badge->hide();
    badge->Dispose();
    GuiEvent.Invoke(CrmEventArgs::MapBadgeHidden);
    Log::Debug(this, "CRM: Map Badge Hidden");
}

void GSCustomerRelationshipManager::OnBadgeClick(const Event& event, const std::string& button) {
    InputController::BlockForFrame();
    // The badge goes first, because displayEvent refuses a popup while a badge stands. Other
    // buttons than "click" just close it.
    HideBadge();
    if (button != "click") return;
    event->complete();
    // A badge of type "sale" asks for "map_badge_click_sale". The callback goes on with the game's
    // own offers when that popup is gone or none has come.
    if (auto data = event->data())
        CheckTrigger("map_badge_click_" + Data::Opt<std::string>(data, "type"), [this] { handlePopupFromBadge(); });
}

static void AskForOffers() {
    auto& machine = *GameManager->ActionFSM;
    machine.Chain(std::make_shared<ActionMapSale>());
    machine.Chain(std::make_shared<ActionMapReady>());
    machine.PushChain();
}

void GSCustomerRelationshipManager::handlePopupFromBadge() {
    auto state = GameManager->State();
    if (state == GameState::TITLE)
        CheckTrigger("play_screen", {});
    else if ((state == GameState::WORLD || state == GameState::SOCIALPANEL) && GameManager->ActionFSM->IsEmpty())
        AskForOffers();
}

// ---------------------------------------------------------------------- The popup

static void PutInTheMiddle(gs::popup::Popup& popup) {
    // A popup of 800 on a screen of 1920 stands at 560. One that is wider than the screen gets a
    // negative place and sticks out evenly on both sides.
    popup.SetX((engine::Screen->Width() - popup.width()) / 2);
    popup.SetY((engine::Screen->Height() - popup.height()) / 2);
}

void GSCustomerRelationshipManager::showFullPagePopup(const Popup& popup, bool hasPrice) {
    _dismissablePopup = popup;
    _isPopupShown = true;
    _shownInFrame = engine::Time->Frame();
    _blocker = MenuManager->PushMenu(GameConst::Menu_InputBlocker, true);
    // Remembers whether the menu came up at all. Only then does an empty _blocker mean that it has
    // been taken away, which ends the popup.
    _isBlocking = bool(_blocker);
    if (_blocker)
        if (auto base = _blocker->Find<MenuBase>()) {
            // Who is to pay sees the coins, which lie over all that the same camera draws.
            base->Gold = hasPrice;
            base->IgnoreResources = !hasPrice;
            base->CameraType = hasPrice ? MenuBase::CamType::UI : MenuBase::CamType::NONE;
        }
    // Undone in dismissFullPagePopup, so each way out must go through there.
    CameraManager->Lock(true);
    PutInTheMiddle(*popup);
    popup->show();
    GuiEvent.Invoke(CrmEventArgs::PopupShown);
    Log::Debug(this, "CRM: Popup Shown");
}

void GSCustomerRelationshipManager::dismissFullPagePopup() {
    // What the player gets for the press comes meanwhile, so the screen stays dark.
    constexpr float fadeTime = 0.25f;
    if (auto popup = std::exchange(_dismissablePopup, nullptr)) {
        popup->hide();
        popup->Dispose();
    }
    // Callers that still need the callback have copied it before. The flag is reset before
    // PopupDismissed is sent, so its listeners find no popup.
    _dismissCallback = {};
    _isPopupShown = false;
    MenuManager->PopMenu(GameConst::Menu_InputBlocker, fadeTime);
    CameraManager->Lock(false);
    GuiEvent.Invoke(CrmEventArgs::PopupDismissed);
    Log::Debug(this, "CRM: Popup Dismissed");
}

void GSCustomerRelationshipManager::GiveUpPopup() {
    if (!_isPopupShown) return;
    // Copied because the dismissal empties the member. It runs last, since it may bring the next
    // popup, which displayEvent refuses while this one stands.
    auto callback = _dismissCallback;
    dismissFullPagePopup();
    if (callback) callback();
}

void GSCustomerRelationshipManager::OnPopupClick(const Event& event, const Callback& callback,
                                                 const std::string& button) {
    if (!_isPopupShown) return;
    dismissFullPagePopup();
    auto type = event->type();
    if (type == "deep_link" && (button == "ok" || button == "click")) return OnDeepLink(event, callback);
    const gs::data::Value* offered = type == "more_games" ? event->data().Find(button) : nullptr;
    auto game = offered ? offered->AsDictionary() : nullptr;
    // Other buttons, as in a "sale", leave the event uncompleted here and go on to its next step
    // with the same callback.
    if (!game || !game.Has("link")) return (void)checkNextEvent(event, callback);
    event->complete();
    PromotionLinks::Open(game);
    if (callback) callback();
}

void GSCustomerRelationshipManager::OnDeepLink(const Event& event, const Callback& callback) {
    std::string next;
    try {
        auto data = event->data();
        // It counts before anybody can ask for the next promotion.
        if (PromotionLinks::Follow(data)) event->complete();
        if (data && Data::Opt<std::string>(data, "type") == "fire_trigger")
            next = Data::Opt<std::string>(data, "trigger");
    } catch (const std::exception& error) {
        Log::Warning(this, std::string("A promotion can't be followed: ") + error.what());
    }
    // The callback either goes on to the next trigger or runs here. An error before `next` is read
    // leaves it empty, so whoever waits isn't left behind.
    if (!next.empty())
        CheckTrigger(next, callback);
    else if (callback)
        callback();
}

void GSCustomerRelationshipManager::OnLateUpdate() {
    if (_badge) PlaceBadge();
    if (!_isPopupShown) return;
    // The same key may just have closed a menu, which has brought the popup.
    bool isClosed = engine::Input->WasReleased(engine::Key::Escape) && engine::Time->Frame() != _shownInFrame;
    // The popup also goes when the SDK ends, and its menu when the game begins again, as for another profile.
    bool isAlone = !_dismissablePopup || (_isBlocking && !_blocker);
    bool isOver = isClosed || !DeviceManager::IsDeviceConnectedToNetwork() || isAlone;
    // Returns before the last line, which needs a popup: an empty one counts as alone and ends
    // here.
    if (isOver) return GiveUpPopup();
    // The window may have another size by now.
    PutInTheMiddle(*_dismissablePopup);
}

// ---------------------------------------------------------------------- Menus

void GSCustomerRelationshipManager::OnMenuPushed(const std::string& name) {
    auto menu = MenuManager->GetMenu(name);
    auto property = menu ? menu->Find<OzmMenuProperty>() : nullptr;
    if (!property || !property->Passive) HideBadge();
}

// A menu that was closed may have hidden the badge. The steps of menus also end when the game begins anew.
void GSCustomerRelationshipManager::OnMenuStateExited() {
    // Initialized comes first, because the steps behind ActionFSM are read only after that. While
    // a badge still stands, no new offers are asked for.
    bool isFree = GameManager->Initialized() && GameManager->ActionFSM->IsEmpty() &&
                  GameManager->State() == GameState::WORLD && !_badge && !WorldButtons::IsLooksOpen() &&
                  !GameManager->IdleEventRequested() && !MenuManager->HasModal();
    if (isFree) AskForOffers();
}

// ---------------------------------------------------------------------- Gifts with a purchase

static std::string BonusKey(std::string_view requestId) {
    std::string key = GameConst::CRM_BONUS + std::string(".");
    // Dots separate the parts of a key. The id "12.34" becomes "12_34" and so stays one part.
    for (char c : requestId) key += c == '.' ? '_' : c;
    return key;
}

std::vector<std::shared_ptr<RedeemableItem>>
GSCustomerRelationshipManager::GetPendingBonus(std::string_view requestId) const {
    if (requestId.empty()) return {};
    auto key = BonusKey(requestId);
    if (auto items = PlayerState::GetValue(key).AsList()) return PromotionLinks::getGifts(items);
    Log::Warning(this, "Missing items list for request id: " + key.substr(key.find('.') + 1));
    return {};
}

void GSCustomerRelationshipManager::ClearPendingBonus(std::string_view requestId) {
    // GetPendingBonus leaves the gifts in place. Until this is called, the same id gives them
    // again.
    PlayerState::Remove(BonusKey(requestId));
}
