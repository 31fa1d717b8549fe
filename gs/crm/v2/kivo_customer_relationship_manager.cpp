/*
 * Asks the service for the player's promotions, keeps the answer, and reports back what was shown
 * and completed. init() sets the address for the client's id and leads to getInfo(); the response
 * goes through ReadInfo() to parseResponse(), and getFiles() then has the pictures fetched.
 * Answers replace _events and _triggers, but the player's counters are merged, because they also
 * rise here with markSeen() and markComplete(). A change of language or social account and certain
 * deep links force a new question.
 */
#include "gs/crm/v2/kivo_customer_relationship_manager.h"
#include "engine/base/text.h"
#include "engine/net/url.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/backend/backend.h"
#include "gs/core/device_info.h"
#include "gs/core/environment/environment.h"
#include "gs/core/net/network.h"
#include "gs/core/system/system_services.h"
#include "gs/core/util/game_object_factory.h"
#include "gs/crm/analytics/analytics_inner_tracker.h"
#include "gs/crm/popup/popup_factory.h"
#include "gs/crm/promotion_limits.h"
#include "gs/crm/v2/counters.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/state/cache/cache_manager.h"
#include "gs/state/dlc/dlc.h"
#include "gs/state/state_manager.h"
#include <algorithm>

namespace gs::crm {

using data::Data;
using data::Format;

static const di::Register<KivoCustomerRelationshipManager, environment::Environment, system::SystemServices,
                          backend::Backend, net::Network, state::StateManager, gs::analytics::Analytics,
                          cache::CacheManager, util::GSGameObjectFactory, dlc::DLC, configurationv2::ConfigurationV2,
                          gs::analytics::AnalyticsInnerTracker>
    registered("gs.crm.KivoCustomerRelationshipManager");

KivoCustomerRelationshipManager::KivoCustomerRelationshipManager(
    environment::Environment& env, system::SystemServices& sys, backend::Backend& backend, net::Network& network,
    state::StateManager& stateManager, gs::analytics::Analytics& analytics, cache::CacheManager& cache,
    util::GSGameObjectFactory& objectFactory, dlc::DLC& dlc, configurationv2::ConfigurationV2& userConfig,
    gs::analytics::AnalyticsInnerTracker& innerTracker)
    : AnalyticsHelper(innerTracker, sys), _env(env), _sys(sys), _backend(backend), _network(network),
      _stateManager(stateManager), _analytics(analytics), _userConfig(userConfig),
      _popupFactory(objectFactory.GetPopupFactory()),
      _analyticsCd(Data::Opt<std::string>(env.StartupInfo(), "analytics.id")) {
    if (_popupFactory) _popupFactory->init(sys, cache, dlc, network);
}

void KivoCustomerRelationshipManager::OnStartup() {
    // The id may be there already or come later. The address contains it, so each change runs
    // init() again.
    if (_backend.ClientId()) init();
    _backend.OnClientIdChange.Register(this, &KivoCustomerRelationshipManager::init);
}

void KivoCustomerRelationshipManager::init() {
    _config = Data::Opt<data::Dictionary>(_env.StartupInfo(), "crm", data::Dictionary::New());
    // Ends in a slash, because "check", "seen" and "completed" are put right behind it.
    _baseUrl = Format("{0}/crm/v{1}/{2}/{3}/", Data::Get<std::string>(_config, "url"), VERSION,
                      Data::Get<std::string>(_env.StartupInfo(), "gameId"), _backend.ClientId().value_or(""));
    // init() runs again with each new client id. Without this flag the handlers would be
    // registered again each time.
    if (!std::exchange(_foregroundSet, true)) {
        _sys.OnForeground.Register(this, &KivoCustomerRelationshipManager::OnForeground);
        _sys.OnDeeplink.Register(this, &KivoCustomerRelationshipManager::OnDeeplink);
        _stateManager.OnSocialConnect.Register(this, &KivoCustomerRelationshipManager::onStatusChange);
        _stateManager.OnSocialDisconnect.Register(this, &KivoCustomerRelationshipManager::onStatusChange);
        _sys.OnChangeGameLocale.Register(this, &KivoCustomerRelationshipManager::onStatusChange);
    }
    _sys.DelayedExecution(this, 0, [this] { getInfo(false); });
}

std::vector<std::string> KivoCustomerRelationshipManager::GetAvailableTriggers() {
    std::vector<std::string> names;
    for (auto [name, trigger] : _triggers) names.emplace_back(name);
    return names;
}

void KivoCustomerRelationshipManager::CheckForActions(const std::string&, engine::Callback<void(const Actions&)>,
                                                      engine::Callback<void(const APIError&)>) {
    throw NotSupportedError("Not implemented for CRM V2");
}

// ---------------------------------------------------------------------- Questions and answers

void KivoCustomerRelationshipManager::getInfo(bool isForced, const std::string& furtherParameters) {
    std::int64_t now = _sys.RuntimeInMilliseconds();
    // Keeps unforced questions at least FetchPause apart. A forced one ignores the pause but
    // begins a new one.
    if (!isForced && _lastFetchCall && now - *_lastFetchCall <= FetchPause) return;
    // Noted when the question is sent, so one that fails also starts the pause.
    _lastFetchCall = now;
    auto& device = _sys.DeviceInfo();
    std::string url =
        _baseUrl + Format("check?ts={0}&v={1}&l={2}&height={3}&width={4}", _sys.EpochMilliseconds(), _sys.AppVersion(),
                          device.GameLocale(), device.ScreenHeight(), device.ScreenWidth());
    // Each of these already begins with "&", as ParametersIn() builds them.
    url += furtherParameters;
    if (auto overrides = Data::Opt<data::Dictionary>(_config, "check_call_url_overrides"))
        for (auto [name, value] : overrides) url += Format("&{0}={1}", name, value);

    auto request = std::make_shared<net::NetworkRequest>(url);
    request->Timeout = 30000;
    // The client's id is known to friends, so the service asks for the secret of the session, too.
    request->CookieContainer = _backend.Cookies();
    request->Owner = this;
    // The number is fixed when the question is sent, so that ReadInfo() can tell which of two
    // answers belongs to the later question.
    request->Callback = [this, number = ++_lastRequest](const net::NetworkResponse& response) {
        ReadInfo(response, number);
    };
    _network.Load(request);
}

void KivoCustomerRelationshipManager::ReadInfo(const net::NetworkResponse& response, int request) {
    constexpr const char* failure = "Error while fetching CRM info: {0} - {1}";
    constexpr std::size_t mostShown = 1000;
    if (response.Result != net::NetworkResult::Success)
        return _logger.Info(failure, response.Result, response.ErrorMessage);
    // At the start of the app the question may come before the session. It is asked again soon.
    constexpr int noSession = 403, mostRefusals = 5, patience = 1000;
    // Only refusals of this kind are counted. The first five each lead to a forced question a
    // second later, the sixth no longer does. The refused answer itself still ends in the log
    // below.
    if (response.Status == noSession && _refusals++ < mostRefusals)
        _sys.DelayedExecution(this, patience, [this] { getInfo(true); });
    if (response.Status != 200)
        return _logger.Info(failure, response.Status, response.GetStringBody().substr(0, mostShown));
    // Answers may overtake each other. If number 5 came before number 4, number 4 is thrown away,
    // since it may still be about another account or language.
    if (request < _lastApplied) return;
    // Set before the answer is read, so even an answer that turns out to be unreadable keeps older
    // ones out.
    _lastApplied = request;
    _refusals = 0;
    try {
        // An error here doesn't end the method. getFiles() then works with the promotions that are
        // in place.
        parseResponse(response.Body);
    } catch (const Error& error) {
        _logger.Info("Error extracting CRM response: {0}", error.Message());
    }
    try {
        getFiles();
    } catch (const std::exception& error) {
        _logger.Info("Error while fetching CRM popup files: {0}", error.what());
    }
}

void KivoCustomerRelationshipManager::parseResponse(const std::string& body) {
    auto answer = ReadAnswer(body);
    auto events = Data::Get<data::Dictionary>(answer, "events");
    auto triggers = Data::Get<data::Dictionary>(answer, "triggers");
    if (events.Count() > Limits::Promotions || triggers.Count() > Limits::Triggers)
        throw APIError("There are too many promotions");
    auto user = Data::Get<data::Dictionary>(answer, "user");
    // The merging changes the player's counters in place, so these dictionaries keep what they
    // counted since the start.
    mergeAndTakeMax(_userTotal, Data::Get<data::Dictionary>(user, "total"), "int");
    mergeAndTakeMax(_userCooldowns, Data::Get<data::Dictionary>(user, "cooldowns"), "long");
    mergeAndTakeMax(_userCompletes, Data::Get<data::Dictionary>(user, "completes"), "int");
    // Happens before the promotions are taken over, so no check of a trigger meets one that is
    // left out here.
    DropBadEvents(events);
    // Everything that raises an error above leaves the former promotions and triggers in place.
    // The new documents bring their own order and runTime, so turns taken and times begun in the
    // old ones end here.
    _events = events;
    _triggers = triggers;
    AnalyticsHelper.BaseAppAnalyticsData = Data::Opt<data::Dictionary>(answer, "analytics", data::Dictionary::New());
    AnalyticsHelper.TrackABTest(answer);
}

void KivoCustomerRelationshipManager::DropBadEvents(const data::Dictionary& events) {
    auto server = Data::Get<std::string>(_config, "url");
    for (auto [id, value] : events) {
        // Each promotion has its own try, so a bad one doesn't cost the others.
        try {
            auto ev = value.AsDictionary();
            if (!ev) throw APIError("It is no document");
            // The results of this call and the next aren't used. They raise an error if the value
            // is missing or of a wrong kind, because type() and prepareEvent() rely on both later.
            Data::Get<std::string>(ev, "type");
            Data::Get<data::Dictionary>(ev, "data");
            // These are told along when it is counted, so with a wrong one it would come for ever.
            if (!Data::Has<data::Dictionary>(ev, "analytics")) ev.Remove("analytics");
            // Read only for the error that a wrong kind of value raises. CompletionId() needs both
            // as text.
            for (auto told : {"data.type", "data.deeplink"}) Data::Opt<std::string>(ev, told);
            CheckFormulas(Data::Opt<data::List>(ev, "clientLimitations"));
            auto files = _popupFactory->getFilesForEvent(ev);
            // Needs the list of files from the line before, as a popup may only show pictures that
            // are fetched for it.
            if (auto popup = Data::Opt<data::Dictionary>(ev, "popup")) CheckPopup(popup, files);
            for (auto& file : files)
                if (!IsPictureAddress(file, server) || FileNameOf(file).empty())
                    throw APIError("A picture has a bad address");
        } catch (const Error& error) {
            _logger.Info("The promotion {0} is left out: {1}", id, error.Message());
            events.Remove(id);
        }
    }
}

// Hands over the files of all promotions as one list. A picture that several promotions use is in
// it several times.
void KivoCustomerRelationshipManager::getFiles() {
    popup::Files files;
    for (auto [id, ev] : _events)
        for (auto& file : _popupFactory->getFilesForEvent(ev.AsDictionary())) files.push_back(file);
    _popupFactory->updateFileCache(files);
}

// Whether one counter is lower than another.
static bool IsLower(const data::Value& one, const data::Value& other) {
    // Compared as doubles, so a whole number and a fraction can meet.
    if (one.IsNumber() && other.IsNumber()) return *data::TryConvert<double>(one) < *data::TryConvert<double>(other);
    if (one.IsText() && other.IsText()) return one.Text() < other.Text();
    throw ArgumentError("These can't be compared");
}

// The higher counter wins, since either side may know of showings that the other doesn't. With 3
// here and 2 from the service it stays 3, and a 5 from the service replaces it. Ids that the
// service doesn't name keep their counters.
void KivoCustomerRelationshipManager::mergeAndTakeMax(const data::Dictionary& old, const data::Dictionary& now,
                                                      const char* typeName) {
    for (auto [id, value] : now) {
        const data::Value* known = old.Find(id);
        try {
            if (!known || IsLower(*known, value)) old.Set(id, value);
        } catch (const Error& error) {
            _logger.Warn("Error during mergeAndTakeMax. Type: {0}, Old: {1}, New: {2}\n{3}", typeName, *known,
                         value.IsNull() ? data::Value("null") : value, error.Message());
            // With a number on one side and a text on the other neither can be trusted to be
            // higher. The counter is given up and reads as 0 until something sets it again.
            old.Remove(id);
        }
    }
}

// ---------------------------------------------------------------------- Links and changes

void KivoCustomerRelationshipManager::onStatusChange() {
    // Emptied at once and not when the answer comes, so that nothing chosen for the former account
    // or language is offered meanwhile. The player's counters stay.
    _events = data::Dictionary::New();
    _triggers = data::Dictionary::New();
    // Forced, as the pause since the last question could otherwise leave the player without
    // promotions.
    getInfo(true);
}

// The text behind "CRM/RESET/" up to the next slash.
static std::string ResetIn(const std::string& link) {
    constexpr std::string_view start = "CRM/RESET/";
    for (std::size_t at = link.find(start); at != link.npos; at = link.find(start, at + 1)) {
        std::size_t from = at + start.size();
        // Without a further slash find() returns npos, and the huge length makes substr() take the
        // rest. "CRM/RESET/a%3D1/x" gives "a%3D1".
        std::string captured = link.substr(from, link.find('/', from) - from);
        // If nothing stands between the slashes, a later occurrence in the link may still have
        // something.
        if (!captured.empty()) return captured;
    }
    return {};
}

std::string KivoCustomerRelationshipManager::ParametersIn(const std::string& captured) const {
    std::string parameters;
    // A text that can't be decoded counts as empty and adds no parameters.
    auto decoded = engine::PercentDecoded(captured).value_or("");
    auto overrides = Data::Opt<data::Dictionary>(_config, "check_call_url_overrides", data::Dictionary::New());
    // getInfo() sets these itself. A link can't set them a second time, nor those that the
    // configuration overrides: "v=9&x=1" only gives "&x=1".
    constexpr std::string_view own[] = {"ts", "v", "l", "height", "width"};
    for (auto part : engine::Split(decoded, '&')) {
        // A part without "=" is a name with an empty value, so "x" becomes "&x=". Only the first
        // "=" divides, so "x=a=b" has the value "a=b".
        std::size_t equals = std::min(part.find('='), part.size());
        auto name = part.substr(0, equals);
        if (name.empty() || std::ranges::find(own, name) != std::end(own) || overrides.Has(name)) continue;
        auto value = part.substr(std::min(equals + 1, part.size()));
        // Encoded again after the decoding, so an "&" or "=" inside a value stays part of it.
        parameters += "&" + engine::PercentEncoded(name) + "=" + engine::PercentEncoded(value);
    }
    return parameters;
}

void KivoCustomerRelationshipManager::OnDeeplink(const std::string& link) {
    try {
        // A reset link only asks anew, even within the pause. It isn't told as a return to the
        // game.
        if (auto captured = ResetIn(link); !captured.empty()) return getInfo(true, ParametersIn(captured));
        if (link.find("CRM") == link.npos) return;
        auto query = data::Dictionary::New();
        if (std::size_t start = link.find('?'); start != link.npos)
            for (auto part : engine::Split(std::string_view(link).substr(start + 1), '&')) {
                // Here a part must have exactly one "=". "x" and "x=a=b" both get an empty value.
                auto words = engine::Split(part, '=');
                query.Add(words[0], words.size() == 2 ? words[1] : "");
            }
        auto valueOf = [&](const char* name) {
            const data::Value* value = query.Find(name);
            // What the link doesn't name is told as null, so the event has the same fields each
            // time.
            return value ? *value : data::Value();
        };
        _analytics.TrackEvent("CRM_PROMO_REENGAGE",
                              Data::Obj("campaign_id", valueOf("eventId"), "promo_type", valueOf("type"),
                                        "trigger_type", valueOf("trigger"), "source_application_cd",
                                        valueOf("sourceId"), "click_id", valueOf("clickId")));
    } catch (const Error& error) {
        _logger.Error("Error from OnDeepLink({0}): {1}", link, error.Message());
    }
}

// ---------------------------------------------------------------------- What becomes of a promotion

void KivoCustomerRelationshipManager::markSeen(const std::string& trigger, const std::string& eventId,
                                               const data::Dictionary& analytics) {
    // May be none by now, if an answer or a change of account has replaced the promotions while
    // the popup was open. The counters below rise nevertheless, but no report is sent.
    auto ev = TreeIn(_events, eventId);
    AnalyticsHelper.TrackEvent(analytics::CRMv2Event::PROMO_SEEN, trigger, eventId, ev, analytics);
    std::int64_t now = _sys.EpochMilliseconds();
    // Uses the same clock as MayCome, which measures the pause from this time.
    _userCooldowns.Set(eventId, now);
    CountOne(_userTotal, eventId);
    CountOne(_userSession, eventId);
    // The inner dictionary has to be there first, because CountOne writes into it.
    if (!TreeIn(_userTriggers, trigger)) _userTriggers.Set(trigger, data::Dictionary::New());
    CountOne(TreeIn(_userTriggers, trigger), eventId);

    if (!ev) return;
    auto limits = Data::Opt<data::Dictionary>(ev, "limits", data::Dictionary::New());
    auto byTrigger = TreeIn(limits, "triggers");
    // The service is told only about promotions with a time, a pause or a limit that concerns this
    // trigger. For others the counters here are enough.
    bool isCounted = ev.Has("ts") || ev.Has("cooldown") || limits.Has("total") || limits.Has("session") ||
                     (byTrigger && byTrigger.Has(trigger));
    if (!isCounted) return;
    auto report = Data::Obj("ts", now, "trigger", trigger, "id", eventId);
    if (ev.Has("ts")) report.Set("hasTimer", true);
    fireAndForget(_baseUrl + "seen", report);
}

void KivoCustomerRelationshipManager::markComplete(const std::string& trigger, const std::string& eventId,
                                                   const data::Dictionary& analytics, const data::List& actionIds) {
    auto ev = TreeIn(_events, eventId);
    AnalyticsHelper.TrackEvent(analytics::CRMv2Event::PROMO_COMPLETED, trigger, eventId, ev, analytics);
    // Counts at once and without waiting for the service, so the next check already respects it.
    CountOne(_userCompletes, eventId);
    // The service needs to know only if the number of completions or the actions limit the
    // promotion.
    if (!ev || (!ev.Has("completes") && !ev.Has("actionIds"))) return;
    auto report = Data::Obj("trigger", trigger, "id", eventId);
    std::string done;
    if (actionIds)
        for (const data::Value& value : actionIds) {
            auto id = data::TryConvert<int>(value);
            if (!id) continue;
            // From here on IsUsedUp turns down every promotion that has one of these actions, not
            // just this one.
            _userCompletedActions.Add(*id);
            // The ids 4, "x" and 7 give "4,7", as what is no number is skipped.
            done += (done.empty() ? "" : ",") + std::to_string(*id);
        }
    if (!done.empty()) report.Set("actionIds", done);
    fireAndForget(_baseUrl + "completed", report);
}

// Sets no callback, so nobody learns whether the report arrived, and it isn't sent again from
// here. That is why the callers raise the counters themselves.
void KivoCustomerRelationshipManager::fireAndForget(const std::string& url, const data::Dictionary& body) {
    auto request = std::make_shared<net::NetworkRequest>(
        url, net::NetworkRequestOptions{.Method = net::NetworkRequestMethod::Post});
    request->SetJSONBody(body);
    request->SetContentType(net::NetworkRequest::ContentTypeJson);
    // Tells the service which session the report belongs to, as with the questions of getInfo().
    request->CookieContainer = _backend.Cookies();
    _network.Load(request);
}
}
