/*
 * Makes copies of a model fly along a curve to a counter, and ties sounds, numbers and badges to
 * their course. Dispense spreads a sum over several copies, FlyMedal sends a single one, and both
 * go through MakeFlyer and Fly. The copies are kept in a list, so that the destructor can remove
 * what is still under way.
 */
#include "board/screens/postgame/reward_flights.h"
#include "core/util/objects.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include <cmath>
#include <numbers>

RewardFlights::~RewardFlights() {
    for (auto& made : _generatedObjects) engine::Destroy(made);
}

void RewardFlights::Dispense(int rewards, float flyDuration, float totalDuration, int mostFlights, const Way& way,
                             std::function<void()> landed) {
    engine::Schedule
        ->Value(
            this, float(rewards), 0.f, totalDuration,
            [counter = way.counter](float left) { CGUtil::SetText(counter, std::to_string(int(std::floor(left)))); })
        .Then(this, [reward = way.reward] { engine::Scale(reward, 0, 0.15f).With(Ease::InBack); });
    // Called once, when the first flyer arrives, and not after the last. It is also called when
    // nothing flies.
    engine::After(this, flyDuration, std::move(landed));
    // With 50 rewards, at most 6 flights and 0.6 seconds in total, one starts every 0.1 seconds,
    // the last at 0.5. With no rewards the loop below doesn't run, so nothing is divided by zero.
    int flights = std::min(rewards, mostFlights);
    auto shared = std::make_shared<const Way>(way);
    for (int i = 0; i < flights; i++)
        engine::After(this, totalDuration / float(flights) * float(i), [this, shared, flyDuration] {
            Fly(MakeFlyer(shared->flyer), shared->start, shared->end, flyDuration,
                [] { SoundManager::PlaySFX("postgame_coin_counter"); });
        });
}

Ref<SceneObject> RewardFlights::MakeFlyer(const Ref<SceneObject>& model) {
    auto flyer = engine::Copy(model, model ? model->Parent() : nullptr);
    if (!flyer) return {};
    flyer->SetActive(true);
    _generatedObjects.push_back(flyer);
    return flyer;
}

void RewardFlights::FlyMedal(const Ref<SceneObject>& model, std::shared_ptr<engine::Picture> medal, Vector3 start,
                             const Ref<MedalBadge>& badge) {
    constexpr float duration = 0.3f;
    auto flyer = MakeFlyer(model);
    if (auto image = flyer ? flyer->Find<engine::Image>() : nullptr) image->SetPicture(std::move(medal));
    Fly(flyer, start, badge->MedalPlace(), duration, [badge] {
        if (badge) badge->AnimateMeter();
    });
}

// In a bow to the left.
void RewardFlights::Fly(const Ref<SceneObject>& flyer, Vector3 start, Vector3 end, float duration,
                        std::function<void()> landed) {
    // Without a flyer, landed is never called, so nothing vital may hang on it.
    if (!flyer) return;
    engine::Scale(flyer, 0.8f, duration).With(Ease::OutSine);
    auto fly = [=](float share) {
        auto place = Lerp(start, end, std::clamp(share, 0.f, 1.f));
        // The sine is 0 at both ends and 1 halfway, so the path starts and ends exactly on its
        // points and strays 2 units in the middle.
        place.x -= 2 * std::sin(share * std::numbers::pi_v<float>);
        if (flyer) flyer->SetPosition(place);
    };
    engine::Schedule->Value(this, 0.f, 1.f, duration, fly).Then(this, [this, flyer, landed = std::move(landed)] {
        // The trail is cut loose before its flyer is destroyed, so that its particles can fade for
        // 2 seconds. It joins the list because it no longer goes with the flyer.
        if (auto trail = flyer ? flyer->FindBelow<engine::Emitter>(Self::Skip) : nullptr) {
            trail->Object().SetParent(nullptr);
            _generatedObjects.push_back(&trail->Object());
            engine::DestroyAfter(&trail->Object(), 2);
        }
        landed();
        if (flyer) engine::Destroy(flyer);
    });
}
