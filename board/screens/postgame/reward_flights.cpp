#include "board/screens/postgame/reward_flights.h"
#include "core/util/objects.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"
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
        .Then(this, [reward = way.reward] {
            if (!reward) return;
            for (auto& part : reward->FindAllBelow<engine::Renderer>()) part->SetEnabled(false);
        });
    engine::After(this, flyDuration, std::move(landed));
    int flights = std::min(rewards, mostFlights);
    auto shared = std::make_shared<const Way>(way);
    for (int i = 0; i < flights; i++)
        engine::After(this, totalDuration / float(flights) * float(i),
                      [this, shared, flyDuration] { Fly(*shared, flyDuration); });
}

// In a bow to the left.
void RewardFlights::Fly(const Way& way, float duration) {
    auto flyer = engine::Copy(way.flyer, way.flyer ? way.flyer->Parent() : nullptr);
    if (!flyer) return;
    flyer->SetActive(true);
    _generatedObjects.push_back(flyer);
    engine::Scale(flyer, 0.8f, duration).With(Ease::OutSine);
    engine::Schedule
        ->Value(flyer, 0.f, 1.f, duration,
                [flyer, start = way.start, end = way.end](float share) {
                    auto place = Lerp(start, end, std::clamp(share, 0.f, 1.f));
                    place.x -= 2 * std::sin(share * std::numbers::pi_v<float>);
                    flyer->SetPosition(place);
                })
        .Then(this, [this, flyer] {
            if (auto trail = flyer->FindBelow<engine::Emitter>(Self::Skip)) {
                trail->Object().SetParent(nullptr);
                _generatedObjects.push_back(&trail->Object());
                engine::DestroyAfter(&trail->Object(), 2);
            }
            SoundManager::PlaySFX("postgame_coin_counter");
            engine::Destroy(flyer);
        });
}
