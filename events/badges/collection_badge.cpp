/*
 * Shows the active goal of the collection event as a picture and a meter. Overriding Event() is
 * enough for the base class to handle visibility, time left, taps and the map object; this class
 * adds the goal, read anew when the badge is enabled, and the notice that the event has changed.
 */
#include "events/badges/collection_badge.h"
#include "board/view/block_pictures.h"
#include "core/events/global_event.h"
#include "engine/ui/image.h"
#include "events/collection/collection_event.h"
#include "ui/base_meter.h"

static const Register<CollectionEventBadgeController> registered("CollectionEventBadgeController");

void CollectionEventBadgeController::Describe(Fields& fields) {
    EventBadgeController::Describe(fields);
    ENGINE_FIELDS(GoalImage, Meter);
}

ISocialEvent* CollectionEventBadgeController::Event() const { return CollectionEvent::Get().Get(); }

void CollectionEventBadgeController::registerForEvents() {
    GlobalEvent->CollectionEventChanged.Register(this, &CollectionEventBadgeController::onEventStatusChanged);
    EventBadgeController::registerForEvents();
}
void CollectionEventBadgeController::OnDestroyed() {
    GlobalEvent->CollectionEventChanged.UnRegister(this, &CollectionEventBadgeController::onEventStatusChanged);
    EventBadgeController::OnDestroyed();
}

void CollectionEventBadgeController::OnEnabled() {
    auto event = CollectionEvent::Get();
    auto* goal = event ? event->GetActiveGoal() : nullptr;
    // Without an event, a goal or a positive amount the picture and the meter stay as they were.
    // This also keeps the division below from a zero.
    if (!goal || goal->Amount <= 0) return;
    if (GoalImage) GoalImage->SetPicture(LevelEditorUtil::GetSpriteForBlockType(goal->Name));
    // The casts keep the fraction: 3 of 12 fills 0.25, where whole numbers would give 0.
    if (Meter) Meter->SetFill(float(goal->Progress) / float(goal->Amount), goal->Amount);
}
