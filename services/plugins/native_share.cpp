/*
 * Shares a player's content through a platform object on Android and through a mailto address on
 * the web and desktops. The constructor makes the plugin context first and then picks the service,
 * and Share goes straight to that service. Events and log lines from the plugin come back through
 * the context and end in the log.
 */
#include "services/plugins/native_share.h"
#include "engine/net/url.h"
#include "engine/platform/device.h"
#include "engine/platform/services.h"
#include "gs/data/errors.h"

namespace {

class AndroidNativeShareService : public INativeShareService {
public:
    static constexpr auto NativeClassName = "com.corvane.nativeshare.KivoNativeShareManager";
    explicit AndroidNativeShareService(const PluginContext& context)
        : _plugin(engine::Services->Classes->Make(NativeClassName, {context.Context})) {}
    void Share(const NativeShareWrapper& content) override {
        // The order of the arguments is the plugin's: title, message, address, pictures. Without a
        // plugin object the share does nothing.
        if (_plugin) _plugin->Call("share", {content.Title, content.Message, content.Url, content.Images});
    }

private:
    std::shared_ptr<engine::PlatformObject> _plugin;
};

// Opens a mail, where there is no sheet.
class KivoNativeShareService : public INativeShareService {
public:
    void Share(const NativeShareWrapper& content) override {
        // Pictures don't go into the mail. Message "Hi" with Url "u" gives the body "Hi\nu\n"
        // before encoding, and without a Url just "Hi\n".
        std::string text = content.Message + "\n";
        if (!content.Url.empty()) text += content.Url + "\n";
        engine::Services->Browser->Open("mailto:?subject=" + engine::PercentEncoded(content.Title) +
                                        "&body=" + engine::PercentEncoded(text));
    }
};
}

NativeShare::NativeShare() {
    // This has to come before the switch, because the Android service passes the context's
    // platform object to the plugin.
    _context = std::make_unique<PluginContext>(this, "GsNativeShare");
    switch (engine::Device->Platform) {
    case engine::Platform::Android: _nativeShareService = std::make_unique<AndroidNativeShareService>(*_context); break;
    case engine::Platform::Web:
    case engine::Platform::Windows:
    case engine::Platform::Mac:
    case engine::Platform::Linux: _nativeShareService = std::make_unique<KivoNativeShareService>(); break;
    default:
        // Throwing here means no NativeShare exists without a service, so Share can use the
        // pointer unchecked.
        throw gs::APIError("Platform " + std::string(engine::NameOf(engine::Device->Platform)) + " not supported!");
    }
}

void NativeShare::OnEventReceived(const PluginEvent& event) {
    // Any name but these two, the completed one included, is logged as sent.
    if (event.Event == NATIVE_SHARE_RESULT_FAILED)
        engine::Log->Info("native share failed");
    else if (event.Event == NATIVE_SHARE_RESULT_CANCELLED)
        engine::Log->Info("native share cancelled");
    else
        engine::Log->Info("native share sent");
}

void NativeShare::OnLogReceived(const PluginLog& log) {
    // DEBUG takes the default branch, and ASSERT counts as a warning here.
    switch (log.Severity) {
    case LogSeverity::VERBOSE:
    case LogSeverity::INFO: return Log::Info("NativeShare", log.Message);
    case LogSeverity::WARNING:
    case LogSeverity::ASSERT: return Log::Warning("NativeShare", log.Message);
    case LogSeverity::ERROR: return Log::Error("NativeShare", log.Message);
    default: return Log::Debug("NativeShare", log.Message);
    }
}
