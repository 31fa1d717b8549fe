// What no flow of the game shows yet, one after the other: the stages before and after a level, the bubble over a sleeping
// rival, and a star that is won. For the scene "Stages".
#include "board/screens/race/rival_sleep_bubble.h"
#include "board/screens/stages/post_game_scene_controller.h"
#include "board/screens/stages/pregame_scene_controller.h"
#include "effects/flights/star_reward_sequence.h"

namespace {
class StageShow : public Component {
public:
    Ref<PregameSceneController> Before;
    Ref<PostGameSceneController> After;
    Ref<RivalSleepBubble> Bubble;
    Ref<StarRewardSequenceController> Star;
    Ref<SceneObject> Goal;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Before, After, Bubble, Star, Goal); }
    void OnStart() override { Start(&StageShow::Play); }

private:
    engine::Routine Play() {
        Before->InitScene({"Lion", "Zebra"}, 2);
        After->InitScene();
        Star->Init(Goal->Position(), 1);
        for (int swaps = 3; swaps > 0; swaps--) {
            Bubble->SetSwap(swaps, false);
            if (Bubble->State() == RivalSleepBubble::RivalBubbleState::Popped)
                Bubble->ShowBubble(Bubble->Object().Position());
            else
                Bubble->UpdateBubbleText();
            co_await engine::Seconds(1);
        }
        if (After->IsSceneLoaded()) After->RevealScene();
        Bubble->PopBubble(true);
        Before->SwapAnimal(false);
        co_await engine::Seconds(2);
        After->AnimateExit();
    }
};
const Register<StageShow> registered("StageShow");
}
