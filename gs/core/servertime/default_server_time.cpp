#include "gs/core/servertime/default_server_time.h"
#include "engine/base/global.h"
#include "gs/core/environment/environment.h"
#include "gs/data/data.h"

namespace gs::servertime {

using data::Data;

namespace {
const di::Register<DefaultServerTime, oob::OOBManager, environment::Environment, system::SystemServices>
    registered("gs.servertime.DefaultServerTime");
constinit engine::Global<engine::Ref<DefaultServerTime>> instance;

// From the beginning of year 1 to that of 1970, and from there to the end of 9999. Dates know no other years.
constexpr std::int64_t SecondsTo1970 = 62135596800, SecondsFrom1970 = 253402300800;
constexpr std::int64_t TicksPerSecond = 10000000;
}

DefaultServerTime::DefaultServerTime(oob::OOBManager& oob, environment::Environment& env, system::SystemServices& sys)
    : _oob(oob), _sys(sys), _hasServer(!Data::Opt<std::string>(env.StartupInfo(), "http.url").empty()),
      _timestampTolerance(
          Data::Opt<std::int64_t>(env.StartupInfo(), "serverTime.tolerance", DEFAULT_TIMESTAMP_TOLERANCE)),
      _checkIntervalInSeconds(
          Data::Opt<float>(env.StartupInfo(), "serverTime.checkIntervalInSeconds", DEFAULT_CHECK_INTERVAL_IN_SECONDS)),
      _secure(!_hasServer) {
    _oob.Register(OOB_TIMESTAMP_KEY, *this);
    if (_hasServer) {
        _sys.OnFixedUpdateDelegate.Register(this, &DefaultServerTime::OnFixedUpdate);
        _sys.OnForeground.Register(this, &DefaultServerTime::CheckLocally);
    }
    *instance = this;
}

void DefaultServerTime::Dispose() { _oob.Unregister(OOB_TIMESTAMP_KEY); }

DefaultServerTime* DefaultServerTime::Instance() { return instance->Get(); }

std::int64_t DefaultServerTime::Milliseconds() const {
    if (!_hasServer) return _sys.EpochMilliseconds();
    return _serverTime + _sys.RuntimeInMilliseconds() - _serverTimeReceivedAt;
}

data::DateTime DefaultServerTime::GetServerDate() const {
    return {(SecondsTo1970 + GetServerTime()) * TicksPerSecond, data::DateTime::Utc};
}

void DefaultServerTime::oobProcessResponse(const data::Value& part) {
    if (!part.IsDictionary() || !Data::Has<std::int64_t>(part, OOB_TIMESTAMP_KEY)) return;
    auto time = Data::Get<std::int64_t>(part, OOB_TIMESTAMP_KEY);
    if (time < -SecondsTo1970 * 1000 || time >= SecondsFrom1970 * 1000) return;
    _serverTime = time;
    _serverTimeReceivedAt = _sys.RuntimeInMilliseconds();
    engine::Ref<DefaultServerTime> self(this);
    CheckClock(time);
    if (self) OnServerTimeUpdate.Invoke({time});
}

void DefaultServerTime::CheckClock(std::int64_t serverTime) {
    std::int64_t now = _sys.EpochMilliseconds();
    bool isRight = serverTime - _timestampTolerance <= now && now <= serverTime + _timestampTolerance;
    if (std::exchange(_secure, isRight) != isRight) OnServerTimeSecurityChange.Invoke();
}

void DefaultServerTime::CheckLocally() {
    _currentTime = 0;
    // Before the server has told its time there is nothing to compare with.
    if (Initialized()) CheckClock(Milliseconds());
}

void DefaultServerTime::OnFixedUpdate(const system::FixedUpdateEventArgs& step) {
    _currentTime += step.FixedDeltaTime;
    if (_currentTime >= _checkIntervalInSeconds) CheckLocally();
}
}
