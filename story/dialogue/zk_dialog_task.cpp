/*
 * Fills a task card from the task's data, then plays its way in and its way out, each after a
 * delay counted from the call.
 */
#include "story/dialogue/zk_dialog_task.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

static const Register<ZkDialogTask> registered("ZkDialogTask");

void ZkDialogTask::Describe(Fields& fields) { ENGINE_FIELDS(Title, Icon, Anim); }

bool ZkDialogTask::Exists(std::string_view taskId) { return StoryUtil::GetTask(taskId); }

void ZkDialogTask::Init(std::string_view taskId) {
    auto* task = StoryUtil::GetTask(taskId);
    // An unknown id leaves the card as it was; Exists tells beforehand.
    if (!task) return;
    if (Icon && task->TaskIcon) Icon->SetPicture(task->TaskIcon);
    if (Title) FixedText(Title, Localizer::Key(task->LocKey));
    Object().SetActive(true);
}

void ZkDialogTask::Play(const char* state) {
    Object().SetActive(true);
    if (Anim) Anim->Play(state);
}

void ZkDialogTask::ShowIn(float seconds) {
    constexpr float soundDelay = 0.1f;
    After(seconds, [this] {
        Play("TaskCardIntro");
        SoundManager::PlaySFX("new_task_banner_in", soundDelay, &Object());
    });
    // Told at once, without waiting for the delay, and only if the buttons exist.
    if (auto hud = WorldButtons::instance()) hud->ShowNewTask();
}
void ZkDialogTask::HideIn(float seconds) {
    // Set before the delay starts, so a second call is ignored even while the first still waits.
    if (std::exchange(_isHidden, true)) return;
    After(seconds, [this] { Play("TaskCardOutro"); });
}
