/*
 * Drives a badge from its event, lays the badges out in rows, and links a badge to its thing on
 * the map. A badge registers in OnCreated and then sets its visibility; after that, ticks and
 * status notices keep it in step with Event(). The panel makes the badges in OnStart and in each
 * late update sorts them into rows by which of them are active. A touch on the map object ends in
 * the same virtual OnClick as the button, so a kind of badge needs to override only that.
 */
#include "events/badges/event_badge_controller.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "core/constants/layers.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "services/live_events.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "ui/event_timer.h"
#include "ui/world_buttons.h"

static const Register<EventBadgeController> badge("EventBadgeController");
static const Register<EventBadgePanelManager> panel("EventBadgePanelManager");
static const Register<EventMapObject> mapObjects("EventMapObject");

void EventBadgeController::Describe(Fields& fields) {
    ENGINE_FIELDS(TimerLabel, Clock, Notification, MapObjectName);
    fields("OnClick", &EventBadgeController::OnClick);
}

void EventBadgeController::registerForEvents() { GlobalEvent->Tick.Register(this, &EventBadgeController::onTick); }
void EventBadgeController::OnCreated() {
    // Virtual, so a kind adds its own notices here and then calls the base for the tick. What it
    // adds it has to take back in its OnDestroyed, which must call the base as well.
    registerForEvents();
    setVisible();
}
void EventBadgeController::OnDestroyed() {
    GlobalEvent->Tick.UnRegister(this, &EventBadgeController::onTick);
    // It was made without the badge as its parent, so it has to be destroyed by hand.
    if (mapObject) engine::Destroy(mapObject);
}

std::string EventBadgeController::GetMapObjectLabel() const {
    auto* event = Event();
    return event ? event->Name() : "";
}

void EventBadgeController::setVisible() {
    auto* event = Event();
    bool isVisible = event && event->IsActive();
    // The label is written before the badge appears, so that no old time shows until the next
    // tick.
    if (isVisible) ShowTimeLeft(TimerLabel, Clock, event->TimeLeft());
    Object().SetActive(isVisible);
    setMapObjectVisible(isVisible);
}

void EventBadgeController::setMapObjectVisible(bool visible) {
    // Hiding never makes the object. It is made when first needed, kept while hidden, and shown
    // again later. A badge with an empty MapObjectName gets none.
    if (!visible) return CGUtil::SetActive(mapObject, false);
    if (!mapObject && !MapObjectName.empty()) {
        mapObject = engine::Instantiate(GameConst::MENU_RESOURCE_PATH + ("EventBadges/" + MapObjectName));
        if (auto thing = mapObject ? mapObject->Find<EventMapObject>() : nullptr) thing->Init(this, MapObjectName);
    }
    CGUtil::SetActive(mapObject, true);
}

void EventBadgeController::onTick() {
    auto* event = Event();
    bool isActive = event && event->IsActive();
    if (isActive) ShowTimeLeft(TimerLabel, Clock, event->TimeLeft());
    // It may have begun unheard: the clock wasn't trusted before.
    if (isActive != Object().Active()) setVisible();
}

void EventBadgeController::OnClick() {
    auto hud = WorldButtons::instance();
    if (!hud || hud->EventBadgePressed()) return;
    // Set before the event opens its information, so that a second tap finds it set and stops
    // above.
    hud->SetEventBadgePressed(true);
    if (auto* event = Event()) event->ShowEventInfo();
}

void EventBadgePanelManager::OnStart() {
    _row = Object().Find<engine::LineLayout>();
    // Remembered from the template, since OnLateUpdate overwrites the row's spacing.
    if (_row) _spacing = _row->Spacing;
    for (auto& badge : Badges) {
        auto made = badge ? engine::Instantiate(badge, &Object()) : nullptr;
        // An empty template, or one that can't be made, leaves no gap: _made holds only real
        // badges, in the order of the templates.
        if (!made) continue;
        CGUtil::ResetTransformLocal(made);
        _made.push_back(made);
        if (auto controller = made->Find<EventBadgeController>()) controller->BadgeManager = this;
    }
    // They are away during stories, and come back in one piece. What a badge shows of its event stands in no template.
    std::vector<std::shared_ptr<engine::Asset>> soon{Badges.begin(), Badges.end()};
    for (auto& badge : _made)
        for (auto& image : badge->FindAllBelow<engine::Image>(Self::Include, Hidden::Include))
            soon.push_back(image->GetPicture());
    _drawn = engine::DrawAhead(soon);
}

void EventBadgePanelManager::ShareOut() {
    // One more, and nobody could tell whose the time between two of them is.
    constexpr int most = 4;
    int shown = 0;
    std::pair<Ref<SceneObject>, int> here(&Object(), 0), there(MoreBadges, 0);
    for (auto& badge : _made) {
        if (!badge) continue;
        // Counts this badge as well, so the fifth active one is the first to move. With six badges
        // of which the second is hidden, the count runs 1, 1, 2, 3, 4, 5, and the sixth goes to
        // the other row at index 0. Hidden badges always belong to this row.
        shown += badge->Active();
        auto& [row, count] = badge->Active() && shown > most ? there : here;
        // Only a badge that changes rows is touched. Its index is the number of badges placed in
        // that row before it, which keeps the order of the templates when it comes back.
        if (badge->Parent() != row) {
            badge->SetParent(row);
            CGUtil::ResetTransformLocal(badge);
            badge->SetSiblingIndex(count);
        }
        count++;
    }
}

void EventBadgePanelManager::OnLateUpdate() {
    // Below them there may be the tag of an offer, and then come the buttons of the places.
    constexpr int mostApart = 3;
    constexpr float closer = 8;
    if (MoreBadges) ShareOut();
    if (!_row) return;
    // Counts the active badges of both rows. Up to three keep the template's spacing; from the
    // fourth on this row draws closer.
    auto shown = std::ranges::count_if(_made, [](auto& badge) { return badge && badge->Active(); });
    _row->Spacing = shown <= mostApart ? _spacing : closer;
}

void EventMapObject::Describe(Fields& fields) {
    ENGINE_FIELDS(WorldPos);
    fields("OnTouchDown", &EventMapObject::OnTouchDown);
}
void EventMapObject::Init(const Ref<EventBadgeController>& badgeController, const std::string& name) {
    _badgeController = badgeController;
    Object().SetPosition(WorldPos);
    CGUtil::SetLayerAll(&Object(), GameConst::UL_WORLD);
    Object().SetName(name);
}
void EventMapObject::OnTouchDown() {
    if (!_badgeController || !ServiceManager::WorldTouch().IsInteractive()) return;
    // Pending actions are dropped before the badge opens anything.
    GameManager->ClearActions();
    _badgeController->OnClick();
}

namespace {

// What is left of the event in which players collect pieces.
class CollectionEventTimer : public EventTimer {
protected:
    void onTick() override {
        // The first active event that is a collection event sets the label, and the search ends
        // there. If there is none, the label keeps its text.
        for (auto& event : ServiceManager::SocialEventsManager().GetActiveEvents())
            if (dynamic_cast<ICollectionEvent*>(event.get())) return setTimerLabel(double(event->TimeLeft()));
    }
};
const Register<CollectionEventTimer> collectionEventTimer("CollectionEventTimer");
}
