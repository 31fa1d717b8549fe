#pragma once
#include "engine/base/random.h"
#include "gs/core/system/system_services.h"
#include <map>

namespace gs::system {

// The part that is the same wherever the SDK runs: the events of the game, the clock and random numbers.
class AbstractSystemServices : public di::Service, public SystemServices {
public:
    AbstractSystemServices();

    void registerGSEventHandler(const std::string& id, engine::OwnerRef owner, GSEventHandler handler) override;
    void NotifyEvent(const std::string& id) override;

    std::int64_t EpochMilliseconds() const override;
    std::int64_t TimeZoneOffsetMs() const override;
    std::int64_t RuntimeInMilliseconds() const override;
    bool IsMainThread() const override;

    int randomInt(int start, int end) override { return _random.Range(start, end); }
    std::string randomString(int length) override;

    // Lets tests repeat a sequence of random numbers.
    void SeedRandom(std::uint64_t seed) { _random.Seed(seed); }

private:
    // The real time at which the instance started.
    const double _start;

    std::map<std::string, engine::Handlers<const GSEventArgs&>> _registeredEvents;

    // A source of its own, because the draws of the game's source decide how a level plays.
    engine::RandomSource _random;
};
}
