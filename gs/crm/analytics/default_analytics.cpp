/*
 * Collects events into a list, posts them in batches and keeps posts in a numbered queue until the
 * service answers. TrackEvent fills the list, InnerTrackEvent turns it into fields named after the
 * session, and SendTrack queues and sends these, while purchases go to the platform helper
 * instead. A failed post is marked, and CheckPendings sends it again before a new post, after a
 * later answer or when the connection returns. Init must come before StartSession, which needs the
 * platform helper. List, queue and counter are stored together and come back through recover.
 */
#include "gs/crm/analytics/default_analytics.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/work.h"
#include "gs/config/configuration/configuration.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/connection/connection_checker.h"
#include "gs/core/device_info.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/network.h"
#include "gs/core/services/client_information.h"
#include "gs/core/system/system_services.h"
#include "gs/core/util/path_utils.h"
#include "gs/crm/analytics/analytics_inner_tracker.h"
#include "gs/crm/analytics/platform_helper.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include <algorithm>
#include <charconv>
#include <cmath>

namespace gs::analytics {

using data::Data, data::Format;

namespace {

const di::Register<DefaultAnalytics, environment::Environment, system::SystemServices, net::Network,
                   persist::DeviceOnlyPersistence, state::StateManager, services::ClientInformation,
                   configuration::Configuration, configurationv2::ConfigurationV2,
                   connection::checker::ConnectionChecker>
    registered("gs.analytics.DefaultAnalytics");

// These keys are also in the stored record. With other names, InnerTrackEvent would skip the
// events that were stored under the old ones.
constexpr const char *KeyEventId = "eventId", *KeyEventData = "eventData";

// Accepts what fits the counter's type and nothing else: "17" passes, while an empty key, "17a",
// "-1" and "4294967296" fail, since parsing must succeed and reach the last character.
bool IsNumber(std::string_view key) {
    std::uint32_t number = 0;
    auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), number);
    return error == std::errc() && end == key.data() + key.size();
}

// The difference from UTC in hours, as it is without daylight saving.
double StandardZoneOffset() {
    // In milliseconds, 182 days are 15,724,800,000, which is more than 32 bits hold, so the
    // product starts with a long long. Half a year away from a summer date the zone is back to its
    // standard time.
    constexpr std::int64_t halfAYear = 182ll * 86'400'000;
    auto zone = engine::Time->ZoneName();
    auto now = engine::AtZone(engine::Time->WallTime(), zone);
    if (now.daylightSaving) now = engine::AtZone(engine::Time->WallTime() + halfAYear, zone);
    return now.offset / 3600.0;
}

// Answers none for values that can't be added up.
data::Value Sum(const data::Value& a, const data::Value& b) {
    if (a.Is<std::int32_t>() && b.Is<std::int32_t>()) return a.As<std::int32_t>() + b.As<std::int32_t>();
    if (a.Is<std::int64_t>() && b.Is<std::int64_t>()) return a.As<std::int64_t>() + b.As<std::int64_t>();
    if (a.Is<float>() && b.Is<float>()) return a.As<float>() + b.As<float>();
    return {};
}
}

DefaultAnalytics::DefaultAnalytics(environment::Environment& env, system::SystemServices& system, net::Network& network,
                                   persist::DeviceOnlyPersistence& persistence, state::StateManager& stateMgr,
                                   services::ClientInformation& info, configuration::Configuration& configuration,
                                   configurationv2::ConfigurationV2& configurationV2,
                                   connection::checker::ConnectionChecker& checker)
    : _env(env), _system(system), _network(network), _persistence(persistence), _stateMgr(stateMgr), _info(info),
      _configuration(configuration), _configurationV2(configurationV2), _checker(checker) {}
// Stands here because the unique_ptr to PlatformHelper needs the full type to delete it, and the
// header just declares the class.
DefaultAnalytics::~DefaultAnalytics() = default;

void DefaultAnalytics::Init() {
    auto startup = _env.StartupInfo();
    _appId = Data::Get<std::string>(startup, "appId");
    // Address and helper must be there before ReadConfiguration, which may replace the one and
    // writes into the other.
    _serverUrl = AnalyticsServerUrl(Data::Opt<std::string>(startup, "analytics.url") + Folder);
    _appVersion = _system.AppVersion().empty() ? "1.0" : _system.AppVersion();
    _tavik = _system.DeviceInfo().Tavik();
    _platformHelper =
        PlatformHelperFactory::CreatePlatformHelper({_env, _system, _stateMgr, _network, _info, _persistence});
    engine::Guard("the settings of analytics in the configuration", [this] { ReadConfiguration(); });
    // Registered after the settings are read, because recover limits the queue by
    // _maxOfflineRequests.
    _handle = _persistence.Register(*this);

    _system.OnForeground.Register(this, &DefaultAnalytics::OnForeground);
    _system.OnBackground.Register(this, &DefaultAnalytics::OnBackground);
    // The verdict may have been told before anybody listened here.
    _connectionAvailable = _system.DeviceInfo().Platform() == system::Platform::Web || _checker.hasConnectivity();
    _checker.OnConnectionStatusChange.Register(this,
                                               [this](const connection::checker::ConnectionStatusEventArgs& status) {
                                                   ConnectionStatusChanged(status.ConnectionAvailable);
                                               });
    _configurationV2.ConfigChanged.Register(this, [this](const configuration::ConfigChangedArgs&) {
        ReadConfiguration();
        if (_trackABV2) trackABGroups(_configurationV2.Labels());
    });
    _configuration.OnLabelsChange.Register(this, [this] {
        if (_trackAB) trackABGroups(_configuration.Labels());
    });
}

void DefaultAnalytics::ReadConfiguration() {
    auto settings = _configurationV2.GsRoot();
    if (!settings) settings = data::Dictionary::New();
    // Settings that are missing here go back to their defaults rather than keep the value of an
    // earlier reading.
    _maxEvents = Data::Opt<int>(settings, "analytics.batchSize", DefaultMaxEvents);
    _maxOfflineRequests = Data::Opt<int>(settings, "analytics.maxOfflineRequests", DefaultMaxOfflineRequests);
    _sessionTimeOut = Data::Opt<double>(settings, "analytics.sessionTimeOut", DefaultSessionTimeOut);
    _sampling = Data::Opt<data::Dictionary>(settings, "analytics.sampling", data::Dictionary::New());
    _trackAB = Data::Opt<bool>(settings, "analytics.trackAB", true);
    _trackABV2 = Data::Opt<bool>(settings, "analytics.trackABV2", true);
    _ignoreConnectivityStatus = Data::Opt<bool>(settings, "analytics.ignoreConnectivityStatus");
    _compressRequests = Data::Opt<bool>(settings, "analytics.compressRequests");
    _platformHelper->CompressRequests = _compressRequests;
    // An endpoint replaces the whole address with the Folder in it, so it must carry its own path.
    if (auto endpoint = Data::GetProperty<std::string>(settings, "analytics.endpoint")) _serverUrl.ChangeUrl(*endpoint);
}

double DefaultAnalytics::Now() const { return std::floor(double(_system.EpochMilliseconds()) / 1000); }
std::string DefaultAnalytics::NowText() const { return Format("{0}", Now()); }
std::string DefaultAnalytics::GetAdvertisingId() const { return _platformHelper->GetAdvertisingId(); }

// ---------------------------------------------------------------------- Sessions

void DefaultAnalytics::StartSession() {
    try {
        _logger.Debug("StartSession()");
        // Set before anything is sent: the session's field and the names of events are built from
        // it, and from now on the events that waited may be posted.
        _startSessionDate = NowText();
        auto user = _platformHelper->GetAllAtributes();
        Data::AddAll(user, _platformHelper->GetAllUserId());
        // A copy, because TrackEvent below writes the time and version into user, and the
        // session's attributes hold entries that USER_DATA doesn't carry.
        auto attributes = user.Copy();
        attributes.Set("orig_id", _platformHelper->GetRealUserId());
        attributes.Set("appVersion", _appVersion);
        attributes.Set("library_cd", ANLTCS_LIB_VERSION);
        if (auto bundle = _system.BundleId(); !bundle.empty()) attributes.Set("bundle_id", bundle);
        attributes.Set("timezone", StandardZoneOffset());
        if (auto source = _platformHelper->GetSource(); !source.empty()) attributes.Set("source", source);
        SendTrack(Data::Obj("sessions[" + _startSessionDate + "]", Data::Obj("json_val", attributes)));
        TrackEvent("USER_DATA", user);
        if (_logger.IsDebugEnabled())
            _logger.Debug("DefaultAnalytics has been initialized. Session: {0}, json_value: {1}", _startSessionDate,
                          log::Discreet(attributes));
        if (_trackAB) trackABGroups(_configuration.Labels());
        if (_trackABV2) trackABGroups(_configurationV2.Labels());
    } catch (...) {
        _logger.Error("Error during DefaultAnalytics.startSession", std::current_exception());
    }
}

void DefaultAnalytics::EndSession() {
    try {
        _logger.Debug("EndSession()");
        if (_startSessionDate.empty()) return;
        auto end = Data::Obj("event_unix_tm", NowText(), "sessionType", "end", "appVersion", _appVersion);
        // The session keeps its name, for a short pause doesn't end it.
        auto session = data::Dictionary::New();
        session.Set(NowText(), "");
        session.Set("json_val", end);
        auto fields = data::Dictionary::New();
        fields.Set("sessions[" + _startSessionDate + "]", session);
        SendTrack(fields);
    } catch (...) {
        _logger.Error("Error during DefaultAnalytics.endSession", std::current_exception());
    }
}

void DefaultAnalytics::OnBackground() {
    _onBackgroundTime = Now();
    Flush();
    EndSession();
    // There may be no further frame.
    Keep();
}

void DefaultAnalytics::OnForeground() {
    // With the default of 60, a pause of 60 seconds continues the session and one of 61 starts
    // another. The first check keeps a foreground call without an earlier background from counting
    // as a pause.
    if (_onBackgroundTime >= 0 && Now() - _onBackgroundTime > _sessionTimeOut) StartSession();
}

void DefaultAnalytics::trackABGroups(const std::vector<std::string>& labels) {
    for (auto& label : labels) {
        // A label "prices:b" becomes test "prices" and group "b". One with a second colon has
        // three parts and is skipped.
        auto parts = engine::Split(label, ':');
        if (parts.size() == 2)
            TrackEvent(AnalyticsEvent::ABTEST_GROUP, Data::Obj(LegacyAnalyticsInnerTracker::TEST_ID_KEY, parts[0],
                                                               LegacyAnalyticsInnerTracker::GROUP_ID_KEY, parts[1]));
        else
            _logger.Debug("Not a valid AB group: {0}", label);
    }
}

// ---------------------------------------------------------------------- Events

void DefaultAnalytics::TrackEvent(const std::string& eventId, const data::Dictionary& given) {
    try {
        if (_logger.IsDebugEnabled()) _logger.Debug("TrackEvent() id={0} val={1}", eventId, log::Discreet(given));
        if (!CanTrack(eventId)) return;
        auto values = given ? given : data::Dictionary::New();
        values.Set("event_unix_tm", NowText());
        values.Set("appVersion", _appVersion);
        if (eventId == "MTX_TXT" || eventId == "MTX_TXN") return TrackPurchase(values);
        AddToBatch(eventId, values);
        PostFullBatch();
    } catch (...) {
        _logger.Error("Error during DefaultAnalytics.trackEvent", std::current_exception());
    }
}

// Draws at random for events with a share, so ask once for each event: a second call would thin
// them out again.
bool DefaultAnalytics::CanTrack(const std::string& eventId) const {
    if (eventId.empty()) {
        _logger.Error("Event name is empty");
        return false;
    }
    if (IsSampledOut(eventId)) {
        _logger.Error("Denied hook: " + eventId);
        return false;
    }
    return true;
}

bool DefaultAnalytics::IsSampledOut(const std::string& eventId) const {
    auto* share = _sampling.Find(eventId);
    if (!share || !share->IsNumber()) return false;
    auto value = data::TryConvert<float>(*share).value_or(1);
    // Written as a negated range so that a NaN, for which both comparisons are false, is caught as
    // well. A wrong share keeps the event.
    if (!(value >= 0 && value <= 1)) {
        _logger.Error("Wrong sampling configuration for {0} ({1}), value must be between 0 and 1", eventId, value);
        return false;
    }
    // The share is the part that is kept. With 0.25 a draw of 10 stays, as 25 is above it, and a
    // draw of 25 or more is dropped.
    return value * 100 <= float(_system.randomInt(0, 100));
}

void DefaultAnalytics::AddToBatch(const std::string& eventId, const data::Dictionary& values) {
    if (_startSessionDate.empty()) {
        _logger.Debug("Session has not been initalized, the event will be sent after creating the session");
        // The session may never come.
        if (_eventsTracked.Count() >= std::size_t(std::max(_maxEvents * _maxOfflineRequests, 0))) return;
    }
    // Cloned, since TrackCumulativeEvent later adds to the waiting values and must not change the
    // caller's dictionary.
    _eventsTracked.Add(Data::Obj(KeyEventId, eventId, KeyEventData, Data::Clone(values)));
    MarkChanged();
}

void DefaultAnalytics::PostFullBatch() {
    // The lower bound of 1 covers settings of 0 or less: then an event is posted as soon as it
    // comes, while a negative number cast to size_t would be a size that no batch reaches.
    if (!_startSessionDate.empty() && _eventsTracked.Count() >= std::size_t(std::max(_maxEvents, 1))) InnerTrackEvent();
}
void DefaultAnalytics::Flush() {
    if (!_startSessionDate.empty() && _eventsTracked.Count() > 0) InnerTrackEvent();
}

void DefaultAnalytics::InnerTrackEvent() {
    auto fields = data::Dictionary::New(_eventsTracked.Count());
    // The list is swapped for an empty one before the posting, so an event goes into one post, and
    // damaged entries leave with it.
    for (const data::Value& event : std::exchange(_eventsTracked, data::List::New())) {
        // A damaged file can hold anything.
        auto entry = event.AsDictionary();
        if (!entry || !entry.Has(KeyEventId) || !entry.Has(KeyEventData)) continue;
        // Gives names such as events[1700000000][7]. The session is the present one, so events
        // from an earlier run or from before the session count as part of it. Skipped entries use
        // up no number.
        fields.Set(Format("events[{0}][{1}]", _startSessionDate, _eventCount++),
                   Data::Obj("event_cd", *entry.Find(KeyEventId), "json_val", *entry.Find(KeyEventData)));
    }
    if (fields.Count() == 0) return _logger.Error("InnerTrackEvent was called but there are no events");
    SendTrack(fields);
}

void DefaultAnalytics::TrackCumulativeEvent(const std::string& eventId, const data::Dictionary& values,
                                            std::span<const std::string> keysToValidate,
                                            std::span<const std::string> keysToAccumulate) {
    try {
        if (_logger.IsDebugEnabled())
            _logger.Debug("TrackCumulativeEvent() id={0} val={1}", eventId, log::Discreet(values));
        data::Dictionary waiting;
        // Takes the first waiting event with this name. If its values differ, later ones aren't
        // tried.
        for (const data::Value& event : _eventsTracked)
            if (Data::Opt<std::string>(event, KeyEventId) == eventId) {
                waiting = Data::Get<data::Dictionary>(event, KeyEventData);
                break;
            }
        bool isSame = waiting && values && std::ranges::all_of(keysToValidate, [&](const std::string& key) {
                          auto *before = waiting.Find(key), *now = values.Find(key);
                          return before && now && Data::ValuesEqual(*before, *now);
                      });
        // Leaves before CanTrack, as TrackEvent asks it itself and the sampling must be drawn
        // once.
        if (!isSame) return TrackEvent(eventId, values);
        if (!CanTrack(eventId)) return;
        for (auto& key : keysToAccumulate) {
            auto *before = waiting.Find(key), *now = values.Find(key);
            // With 3 waiting and 2 coming, both of the same type, the value becomes 5. A key that
            // is missing on either side or has two types keeps its old value.
            auto sum = before && now ? Sum(*before, *now) : data::Value();
            if (sum.IsNull())
                _logger.Warn("Type to accumulate for key={0} not supported. Ignored", key);
            else
                waiting.Set(key, sum);
        }
        // The sums were written into the waiting event directly, past AddToBatch, so the change
        // has to be marked here.
        MarkChanged();
        PostFullBatch();
    } catch (...) {
        _logger.Error("Error during DefaultAnalytics.TrackCumulativeEvent", std::current_exception());
    }
}

// ---------------------------------------------------------------------- Purchases

void DefaultAnalytics::TrackPurchase(const data::Dictionary& values) {
    int quantity = std::max(Data::Opt<int>(values, "quantity"), 1);
    values.Set("quantity", std::to_string(quantity));
    MTXTrackingData purchase(Data::Get<std::string>(values, "product_id"));
    values.Remove("product_id");
    purchase.AddExtraValues(values);
    purchase.SetQuantity(quantity);
    TrackMTX(purchase, {});
}

void DefaultAnalytics::TrackMTX(const MTXTrackingData& given, engine::Callback<void(bool)> done) {
    // A purchase carries the session's name and isn't held back like an event, so it can't be told
    // before the first session.
    if (_startSessionDate.empty())
        return _logger.Warn("The purchase can't be told, for there is no session: {0}", given.ProductId());
    if (!given.IsValid() || !CanTrack(given.ProductId())) return;
    auto purchase = given;
    purchase.AppId = _appId;
    purchase.SessionId = _startSessionDate;
    purchase.UserDttm = Now();
    if (!_tavik.empty()) purchase.Tavik = _tavik;
    if (auto id = GetAdvertisingId(); !id.empty()) purchase.AddExtraValues(Data::Obj("advertising_id", id));
    _platformHelper->RecordTransaction(_serverCallsCounter++, purchase, std::move(done));
}

// ---------------------------------------------------------------------- Posts

void DefaultAnalytics::SendTrack(const data::Dictionary& postParams) {
    // Failed posts get their turn before the new one. During a silence the new post goes alone and
    // tests whether the service answers again.
    if (!_isSilent) CheckPendings();
    auto query = Data::Obj("application_cd", _appId, "user_dttm", NowText());
    if (auto user = _platformHelper->GetRealUserId(); !user.empty()) query.Set("user_cd", user);
    if (!_tavik.empty()) query.Set("tavik", _tavik);
    auto request = Data::Obj("url", util::PathUtils::CombineFilePath(_serverUrl.GetURL(), "process_queue.php"),
                             "postParams", postParams, "getParams", query, STATE, STATE_PENDING);
    std::string number = std::to_string(_serverCallsCounter++);
    // With a full queue it has this one chance.
    if (int(_serverCallData.Count()) < _maxOfflineRequests) _serverCallData.Set(number, request);
    MarkChanged();
    // Queued before it is sent, because a missing connection calls KeepForResend at once, and that
    // looks the number up.
    SendToServer(number, request);
}

void DefaultAnalytics::SendToServer(const std::string& number, const data::Dictionary& request) {
    if (!_ignoreConnectivityStatus && !_connectionAvailable) return KeepForResend(number);
    net::NetworkRequestOptions options{.Method = net::NetworkRequestMethod::Post,
                                       .ContentType = net::NetworkRequest::ContentTypeWWWForm,
                                       .Body = Data::Get<data::Dictionary>(request, "postParams"),
                                       .CompressBody = _compressRequests};
    for (auto [name, value] : Data::Opt<data::Dictionary>(request, "getParams", data::Dictionary::New()))
        if (!value.IsNull()) options.Query[name] = Format("{0}", value);
    // A stored address may come from a version that also used plain http.
    auto post = std::make_shared<net::NetworkRequest>(
        AnalyticsServerUrl(Data::Get<std::string>(request, "url")).GetURL(), std::move(options));
    post->Timeout = 10000;
    post->Owner = this;
    // The callback holds the number, not the request, so recover must leave the numbers of posts
    // under way as they are.
    post->Callback = [this, number](const net::NetworkResponse& response) {
        OnReceiveNetworkCallback(response, number);
    };
    _network.Load(std::move(post));
}

void DefaultAnalytics::OnReceiveNetworkCallback(const net::NetworkResponse& response, const std::string& number) {
    constexpr int timeout = 408;
    bool wasSilent = _isSilent;
    // No answer, 408 and 500 or more count as silence: the post stays and is sent again later. A
    // 404 is an answer, so the post is logged and then removed like one with 200.
    _isSilent = !response.IsAnswer() || response.Status == timeout || response.Status >= 500;
    if (_isSilent) return KeepForResend(number);
    if (response.Status >= 400) {
        auto* request = _serverCallData.Find(number);
        _logger.Error("Analytics bad request (status code:{0}): {1}", response.Status,
                      request ? log::Discreet(*request) : "");
    }
    if (_serverCallData.Remove(number)) MarkChanged();
    // The first answer after a silence sends what has piled up.
    if (wasSilent) CheckPendings();
}

void DefaultAnalytics::KeepForResend(const std::string& number) {
    auto* request = _serverCallData.Find(number);
    // A post sent while the queue was full isn't in it and is given up here.
    if (!request) return;
    Data::Set(*request, STATE, STATE_ERROR);
    MarkChanged();
}

void DefaultAnalytics::CheckPendings() {
    if (!_ignoreConnectivityStatus && !_connectionAvailable) return;
    // The numbers are collected first because the loop below removes entries, which must not
    // happen while walking the dictionary. Pending posts are left out, for they are under way.
    std::vector<std::string> numbers;
    for (auto [number, request] : _serverCallData)
        if (!request.IsDictionary() || Data::Opt<std::string>(request, STATE) != STATE_PENDING)
            numbers.emplace_back(number);
    for (auto& number : numbers) {
        auto* stored = _serverCallData.Find(number);
        if (!stored) continue;
        auto request = stored->AsDictionary();
        auto* fields = request ? request.Find("postParams") : nullptr;
        bool isWhole = fields && fields->IsDictionary() && fields->AsDictionary().Count() > 0 && request.Has("url");
        if (!IsNumber(number) || !isWhole) {
            _logger.Warn("Wrong data, postParams not available. {0} {1}", number, log::Discreet(*stored));
            _serverCallData.Remove(number);
            continue;
        }
        // Pending again, so a further CheckPendings before the answer doesn't send it twice.
        request.Set(STATE, STATE_PENDING);
        SendToServer(number, request);
    }
}

void DefaultAnalytics::ConnectionStatusChanged(bool isAvailable) {
    _connectionAvailable = isAvailable;
    if (!isAvailable) return;
    try {
        CheckPendings();
    } catch (...) {
        _logger.Error("Error during DefaultAnalytics.connectionStatusChanged", std::current_exception());
    }
}

// ---------------------------------------------------------------------- On the device

void DefaultAnalytics::MarkChanged() {
    // The first change posts a Keep, and further ones find the flag set and add none. If Keep runs
    // earlier, as in OnBackground, the posted one finds the flag cleared and does nothing.
    if (!std::exchange(_isChanged, true)) engine::Post(this, [this] { Keep(); });
}
void DefaultAnalytics::Keep() {
    if (std::exchange(_isChanged, false) && _handle) _handle->Persist();
}

// The session's name and the event count aren't stored. Waiting events get theirs from the run
// that posts them.
data::Dictionary DefaultAnalytics::persist(const std::string&) {
    return Data::Obj("serverCallsCounter", _serverCallsCounter, "serverCallData", _serverCallData, "eventsTracked",
                     _eventsTracked);
}

void DefaultAnalytics::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    auto stored = Data::Get<data::Dictionary>(blob, "serverCallData");
    auto events = Data::Opt<data::List>(blob, "eventsTracked", data::List::New());
    // Raised before the renumbering, so fresh numbers lie above the stored ones. If the record has
    // counter 8 and a post "2", and this run has used 1 and 2, the counter goes from 3 to 8, the
    // stored post becomes "8" and the counter 9.
    _serverCallsCounter = std::max(_serverCallsCounter, Data::Get<std::uint32_t>(blob, "serverCallsCounter"));

    // The record may come when there are new posts already, which may be under way. They keep their numbers.
    auto all = data::Dictionary::New();
    for (auto [number, request] : stored) {
        // What was under way when the app stopped is sent again.
        if (request.IsDictionary()) Data::Set(request, STATE, STATE_ERROR);
        all.Set(_serverCallData.Has(number) ? std::to_string(_serverCallsCounter++) : std::string(number), request);
    }
    // Stored posts take their places first. A new one that finds no room isn't kept, though its
    // sending goes on.
    for (auto [number, request] : _serverCallData)
        if (int(all.Count()) < _maxOfflineRequests) all.Set(number, request);
    _serverCallData = all;
    for (const data::Value& event : _eventsTracked) events.Add(event);
    _eventsTracked = events;
}
}
