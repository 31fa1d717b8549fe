/*
 * Digs the push id and type out of a notice's nested data and reports the opening to a tracking
 * server. TrackOpeningNotification() passes on notices of one type only, Notify() builds the
 * address with GenerateGet(), and ServerNotification starts a request that runs on by itself.
 * Nothing of the outcome comes back to the caller.
 */
#include "services/notifications/push_analytics.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/net/http_request.h"
#include "engine/net/url.h"
#include "gs/crm/analytics/analytics_server_url.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "services/environment.h"
#include "services/service_manager.h"

using gs::data::Data, gs::data::Dictionary, gs::data::JSON, gs::data::Value;

static constexpr auto KType = "type", KPush = "pushid", KTracking = "tracking", KData = "data";

// ---------------------------------------------------------------------- What the platform hands over

static std::string TextIn(const Dictionary& tree, const char* key) {
    // A null dictionary, a missing key and a value that is not text all give the empty string.
    auto* value = tree ? tree.Find(key) : nullptr;
    return value && value->IsText() ? std::string(value->Text()) : "";
}

ApplePushServiceNotificationInfo::ApplePushServiceNotificationInfo(const Dictionary& userInfo)
    : NotificationInfo(true, userInfo) {
    auto data = FindDictionary(userInfo, "aps.alert.data").AsDictionary();
    PushId = TextIn(data, KPush);
    // A type at the top level wins over the one beside the push id. Its mere presence decides: if
    // it is there but is not text, TypeId stays empty.
    TypeId = TextIn(userInfo && userInfo.Has(KType) ? userInfo : data, KType);
}

// A missing key ends the search with an empty value. After a value that is no dictionary, the next
// key is looked up in the same dictionary as before: with {"aps":{"alert":"Hi","data":{}}}, the
// path aps.alert.data steps over "Hi" and finds the data beside it.
Value ApplePushServiceNotificationInfo::FindDictionary(const Dictionary& tree, std::string_view path) {
    auto current = tree;
    Value found;
    for (auto key : engine::Split(path, '.')) {
        auto* value = current ? current.Find(key) : nullptr;
        if (!value) return {};
        found = *value;
        if (found.IsDictionary()) current = found.AsDictionary();
    }
    return found;
}

Dictionary ApplePushServiceNotificationInfo::ParseNSJson(std::string_view json) {
    auto tree = JSON::Parse<Value>(json).AsDictionary();
    if (!tree) return {};
    if (auto tracking = TextIn(tree, KTracking); !tracking.empty()) tree.Set(KTracking, JSON::Parse<Value>(tracking));
    auto alert = FindDictionary(tree, "aps.alert").AsDictionary();
    auto data = TextIn(alert, KData);
    // Also the way out when data is already a dictionary or there is no alert, so Set() below is
    // reached only with a text to replace.
    if (data.empty()) return tree;
    try {
        // Only alert is written, yet tree is returned, so this counts on alert being the
        // dictionary inside tree and not a copy. When parsing fails, the text stays as it was.
        alert.Set(KData, JSON::Parse<Value>(data));
    } catch (const gs::Error& error) {
        engine::Log->Error("Failed parsing " + data);
        engine::Log->Error(error.Message());
    }
    return tree;
}

// ---------------------------------------------------------------------- The tracking service

void AnalyticsTracker::TrackOpeningNotification(const NotificationInfo& info) {
    if (auto* push = dynamic_cast<const ApplePushServiceNotificationInfo*>(&info))
        PushAnalytics(_ozmAppId, std::make_shared<ServerNotification>()).Notify(*push);
}

void PushAnalytics::Notify(const ApplePushServiceNotificationInfo& info) const {
    auto service = ServiceManager::Environment().AnalyticsEndpoint();
    // Without a push id or a configured endpoint nothing is sent.
    if (info.PushId.empty() || service.empty()) return;
    gs::analytics::AnalyticsServerUrl PushTrackUrl(service + "/lorvex_tracking/save_pushes.php");
    _server->Load(PushTrackUrl.GetURL() + GenerateGet(info, EventCd::OPEN_PUSH));
}

// Both ids are encoded so that they can't break the query: PushId "a&b", TypeId "7" and app 12
// give ?pushid=a%26b&typeid=7&idfv=&event_cd=OPEN_PUSH&appid=12&idfa= for OPEN_PUSH.
std::string PushAnalytics::GenerateGet(const ApplePushServiceNotificationInfo& info, EventCd code) const {
    // This platform has neither a vendor's identifier nor one for advertising.
    return gs::data::Format("?pushid={0}&typeid={1}&idfv={2}&event_cd={3}&appid={4}&idfa={5}",
                            engine::PercentEncoded(info.PushId), engine::PercentEncoded(info.TypeId), "",
                            engine::NameOf(code), _appId, "");
}

// Takes the url by value because the routine outlives its caller once it waits. Any status but 200
// gives a warning and no second try.
static engine::Routine Ask(std::string url) {
    auto request = engine::HttpRequest::Get(url);
    request->Send();
    co_await engine::For(request);
    if (request->Status() != 200)
        engine::Log->Warning(gs::data::Format("Push Analytics: Server Response code was: {0}", request->Status()));
}
void ServerNotification::Load(const std::string& url) { engine::Start(engine::Nobody, Ask, url); }
