#include "animals/stage_animations.h"
#include "core/events/global_event.h"

static const Register<PregameAnimalAnimations> pregame("PregameAnimalAnimations");
static const Register<PostgameAnimalAnimations> postgame("PostgameAnimalAnimations");
static const Register<OnAnimationExitEvent> exitEvent("OnAnimationExitEvent");

void OnAnimationExitEvent::Describe(Fields& fields) {
    fields("AnimName", AnimName);
    fields("ExitOffset", ExitOffset);
}
void OnAnimationExitEvent::OnUpdated(engine::Animator&, int) {
    if (StatePosition() * StateLength() >= StateLength() - ExitOffset) Report();
}
void OnAnimationExitEvent::Report() {
    if (!std::exchange(_exited, true)) GlobalEvent->AnimalAnimationEndedEvent.Invoke(AnimName);
}
