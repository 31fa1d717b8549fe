/*
 * Turns the timeline's calls into one start and one end per pass through a clip, with clipPlayed
 * flipped before either action runs.
 */
#include "story/cutscenes/base_timeline_behaviour.h"
#include "story/cutscene_manager.h"

void BaseTimelineBehaviour::OnFrame(float weight, Ref<SceneObject>) {
    if (weight > 0 && !std::exchange(clipPlayed, true)) StartClipAction();
}
void BaseTimelineBehaviour::OnPaused(double time, double frame) {
    if (time + frame >= ClipLength() && std::exchange(clipPlayed, false)) EndClipAction();
}
Ref<CutsceneManager> BaseTimelineBehaviour::Cutscene() const { return Player().Object().Find<CutsceneManager>(); }
