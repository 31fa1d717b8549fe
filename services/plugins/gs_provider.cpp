/*
 * Passes the plugins' requests on to the running SDK: its settings, news of their changes, and log
 * lines under the sender's name. It keeps no state and asks for the API or logger anew on each
 * call.
 */
#include "services/plugins/gs_provider.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/client.h"
#include "gs/core/gs.h"
#include "gs/data/log.h"

static gs::log::Logger LoggerOf(std::string_view sender) { return gs::LoggerFactory::GetLogger(std::string(sender)); }

gs::data::Dictionary GSProvider::GetConfig() { return gs::GS::Api().ConfigV2().GsRoot(); }
engine::Handler GSProvider::AddConfigListener(engine::OwnerRef owner, std::function<void()> listener) {
    // The listener gets no arguments, so it has to call GetConfig for the new values. The handler
    // returned here is what RemoveConfigListener needs.
    return gs::GS::Api().OnConfigChange.Register(
        owner, [listener = std::move(listener)](const gs::configuration::ConfigChangedArgs&) { listener(); });
}
void GSProvider::RemoveConfigListener(const engine::Handler& listener) {
    gs::GS::Api().OnConfigChange.UnRegister(listener);
}
void GSProvider::LogInfo(std::string_view sender, std::string_view message) { LoggerOf(sender).Info(message); }
void GSProvider::LogDebug(std::string_view sender, std::string_view message) { LoggerOf(sender).Debug(message); }
void GSProvider::LogWarning(std::string_view sender, std::string_view message) { LoggerOf(sender).Warn(message); }
void GSProvider::LogError(std::string_view sender, std::string_view message) { LoggerOf(sender).Error(message); }
