// Small pieces that no flow of the game needs yet: challenges of an animal, rewards out of a chest, a gift box, signs and
// toys. For the scene "Trinkets".
#include "animals/animal_challenge_node.h"
#include "animals/collection/safari_booster_info_controller.h"
#include "animals/collection/safari_favorite_controller.h"
#include "animals/collection/safari_gift_box_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/store/redeemable_item.h"
#include "engine/render/camera.h"
#include "services/live_events.h"
#include "social/social_event_panel_controller.h"
#include "ui/chest_reward_controller.h"

namespace {

// An event with fixed answers, enough to fill an item of the list. TimeLeft returns the number it
// was given and doesn't count down by itself.
struct MadeUpEvent : ISocialEvent {
    MadeUpEvent(std::string name, std::int64_t left) : name(std::move(name)), left(left) {}
    std::string Name() const override { return name; }
    bool IsActive() const override { return true; }
    std::int64_t TimeLeft() const override { return left; }
    bool CanShowIntro() const override { return false; }
    bool CanShowRewards() const override { return false; }
    void SetIntroSeen(bool) override {}
    std::string name;
    std::int64_t left;
};

// Plays once from start to end: Play sets everything up, waits, sets off the effects, waits again
// and then clears some of them away. It uses its references without checking them, so the scene
// has to fill them all.
class TrinketShow : public Component {
public:
    Ref<SceneObject> Dangly, Body, Chick, Challenges, Chest, Events;
    Ref<SafariGiftBoxController> Box;
    Ref<SafariFavoriteController> Favourite;
    Ref<SafariBoosterInfoController> Sign;
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Dangly, Body, Chick, Challenges, Chest, Events, Box, Favourite, Sign);
    }
    void OnStart() override { Start(&TrinketShow::Play); }

private:
    engine::Routine Play() {
        Dangly->Send("Init", std::string("Lion"));
        Favourite->SetAnimalBodyTransform(Body);
        Sign->Init({40, 0}, "3", "animal_lion", false);
        Box->Idle();
        for (auto& event :
             {std::make_shared<MadeUpEvent>("Progression", 187200), std::make_shared<MadeUpEvent>("Collection", 2160)})
            engine::Instantiate("Menus/SocialEvent", Events)->Find<SocialEventItem>()->Init(event);
        std::vector<Ref<AnimalChallengeNode>> nodes;
        for (int i = 0; i < 3; i++) {
            nodes.push_back(engine::Instantiate("Interface/ChallengeNode", Challenges)->Find<AnimalChallengeNode>());
            // Its studio stands aside in the world, each in another place, or they would photograph one another.
            auto& studio = nodes[i]->RTCam->Object();
            // The new parent comes first, because the scale is relative to it. The studios then
            // stand at heights of 100, 120 and 140.
            studio.SetParent(&Object());
            studio.SetLocalScale(1);
            studio.SetPosition({0, 100 + 20 * float(i), 0});
            nodes[i]->Init(i, AnimalConfig::Find("Lion"), 1, "pfLion.prefab", 0, {});
        }
        std::vector<Ref<ChestRewardController>> rewards;
        for (int i = 0; i < 3; i++) {
            rewards.push_back(
                engine::Instantiate("Interface/ChestReward", Chest->Parent())->Find<ChestRewardController>());
            // The three rewards hold 10, 20 and 30 coins.
            rewards[i]->Init(RedeemableItem::Create("Coins", 10 * (i + 1)), i);
            Vector3 from = Chest->Position();
            // The targets lie 2 above the chest, at -1.5, 0 and 1.5 to the side. The last argument
            // grows from 0 to 0.1 and 0.2.
            rewards[i]->AnimateReward(from, from + Vector3(float(i - 1) * 1.5f, 2, 0), 1, 0.1f * float(i));
        }
        engine::Instantiate("Menus/SafariDetail")->Send("InitFavorite", std::string("Lion"));
        // The routine gives control back here, so frames go on while it waits. `nodes` and
        // `rewards` live in the routine itself and are still there afterwards.
        co_await engine::Seconds(1.5f);
        Box->OpenBox();
        Chick->Send("CreateLandingEffect");
        // Node 0 gets no call, so it stays as Init left it, beside one that is done and one that
        // plays.
        nodes[1]->AnimateDone();
        nodes[2]->AnimatePlay();
        co_await engine::Seconds(2.5f);
        // Claiming and dismissing can be compared side by side; the third reward is left alone.
        rewards[0]->ClaimReward(0);
        rewards[1]->DismissReward();
        Box->HideBox();
        Favourite->StopSelectionEffect();
    }
};
const Register<TrinketShow> registered("TrinketShow");
}
