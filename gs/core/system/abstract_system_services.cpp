#include "gs/core/system/abstract_system_services.h"
#include "engine/base/clock.h"
#include "engine/base/work.h"
#include "gs/core/time_zone_utils.h"
#include <random>

namespace gs::system {

AbstractSystemServices::AbstractSystemServices() : _start(engine::Time->RealTime()) {
    std::random_device system;
    SeedRandom(std::uint64_t(system()) << 32 | system());
}

void AbstractSystemServices::registerGSEventHandler(const std::string& id, engine::OwnerRef owner,
                                                    GSEventHandler handler) {
    if (handler) _registeredEvents[id].Register(owner, std::move(handler));
}

void AbstractSystemServices::NotifyEvent(const std::string& id) {
    if (auto found = _registeredEvents.find(id); found != _registeredEvents.end()) found->second.Invoke({id});
}

std::int64_t AbstractSystemServices::EpochMilliseconds() const { return engine::Time->WallTime(); }
std::int64_t AbstractSystemServices::TimeZoneOffsetMs() const { return TimeZoneUtils::getTimeZoneOffsetMs(); }
std::int64_t AbstractSystemServices::RuntimeInMilliseconds() const {
    return std::int64_t((engine::Time->RealTime() - _start) * 1000);
}
bool AbstractSystemServices::IsMainThread() const { return engine::OnMainThread(); }

std::string AbstractSystemServices::randomString(int length) {
    constexpr std::string_view characters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
    std::string text;
    while (int(text.size()) < length) text += characters[std::size_t(randomInt(0, int(characters.size())))];
    return text;
}
}
