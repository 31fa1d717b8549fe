/*
 * Collects what the service is told about the device, the app and the player. The constructor
 * reads what is kept for the whole session, and GenerateSessionData adds the values that may
 * change between two reports.
 */
#include "gs/crm/v3/customer_relationship_session.h"
#include "gs/core/device_info.h"
#include "gs/core/services/client_information.h"
#include "gs/core/system/system_services.h"
#include "gs/state/state_manager.h"

namespace gs::crm::v3 {

using data::Data;

static std::string TextOf(const services::ClientInformation& info, const char* name) {
    // An identifier that is absent or can't be converted becomes an empty text, so the key is
    // still sent.
    return data::TryConvert<std::string>(info.GetIdentifier(name)).value_or("");
}

CustomerRelationshipSession::CustomerRelationshipSession(system::SystemServices& sys, services::ClientInformation& info,
                                                         state::StateManager& stateManager, const std::string& clientId)
    : _info(info), _stateManager(stateManager) {
    auto& device = sys.DeviceInfo();
    // Read once. A localIp that isn't known yet at this moment stays empty for the whole session.
    _client = Data::Obj("tavik", device.Tavik(), "appVersion", sys.AppVersion(), "osVersion", device.OsVersion(),
                        "deviceModel", device.DeviceModel(), "deviceId", device.DeviceIdentifier(), "store",
                        device.Store(), "localIp", TextOf(info, "localIp"), "macAddress", device.MacAddress(), "locale",
                        device.Locale(), "timezone", device.TimeZone(), "country", device.Country(), "platform",
                        std::string(engine::NameOf(device.Platform())));
    auto installTs = data::TryConvert<std::int64_t>(info.GetIdentifier("installTs")).value_or(0);
    _server = Data::Obj("clientId", clientId, "installTs", installTs);
}

data::Dictionary CustomerRelationshipSession::GenerateSessionData() const {
    // A copy, so that the social id and the level of one report don't end up in _client.
    auto client = _client.Copy();
    client.Set("socialId", _stateManager.SocialId().value_or(""));
    client.Set("unlockedLevelId", TextOf(_info, "unlockedLevelId"));
    return Data::Obj("client", client, "server", _server);
}
}
