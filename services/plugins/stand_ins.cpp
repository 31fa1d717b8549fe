/*
 * Registers substitutes under the class names that the game asks for, so that its callers need no
 * branch of their own. A share is noted and then reported as completed through the context object
 * it was made with, which sends JSON to the receiver of that name. The identity lives in the
 * preferences, and the build version is that of the app.
 */
#include "engine/base/json.h"
#include "engine/platform/device.h"
#include "engine/platform/preferences.h"
#include "engine/platform/services.h"
#include <random>

// What answers on a desktop in place of the phone's side of the plugins. The calls are noted in engine::Services->Calls.

using engine::PlatformObject, engine::PlatformValue, engine::PlatformValues, engine::StandInClass;

namespace {

// Only texts are added, so the list of pictures in a share doesn't show. A share of "T", "M" and
// "U" is noted as "Plugin.share T M U".
void Note(std::string_view method, const PlatformValues& arguments) {
    std::string call = "Plugin." + std::string(method);
    for (auto& argument : arguments)
        if (auto* text = std::get_if<std::string>(&argument)) call += " " + *text;
    engine::Services->Calls.push_back(call);
}

// Knows the object through which a plugin talks to the game.
struct PluginContextStandIn : PlatformObject {
    explicit PluginContextStandIn(const PlatformValues& arguments) {
        // PluginContext passes its own name first. Without a text there the receiver stays empty.
        if (!arguments.empty())
            if (auto* name = std::get_if<std::string>(&arguments[0])) receiver = *name;
    }
    PlatformValue Call(std::string_view, const PlatformValues&) override { return {}; }
    void Raise(std::string_view event) const {
        // The key must be the field that PluginEvent describes. The result is {"Event":
        // "NATIVE_SHARE_COMPLETE"} for a share, as AppendQuoted supplies the inner quotes.
        std::string json = "{\"Event\": ";
        engine::AppendQuoted(json, event);
        engine::TellObject(receiver, "OnEventReceived", json + "}");
    }
    std::string receiver;
};
// Must equal PluginContext::ANDROID_KIVO_CONTEXT_CLASS, or the game's request won't find this one.
const StandInClass context("com.corvane.gs.plugin.core.kivo.KivoPluginContext",
                           [](const PlatformValues& arguments) -> std::shared_ptr<PlatformObject> {
                               return std::make_shared<PluginContextStandIn>(arguments);
                           });

// The player always shares.
struct ShareStandIn : PlatformObject {
    explicit ShareStandIn(const PlatformValues& arguments) {
        if (arguments.empty()) return;
        // An empty pointer or another kind of object leaves the context empty. Shares are then
        // noted, but no event follows.
        if (auto* given = std::get_if<std::shared_ptr<PlatformObject>>(&arguments[0]))
            context = std::dynamic_pointer_cast<PluginContextStandIn>(*given);
    }
    PlatformValue Call(std::string_view method, const PlatformValues& arguments) override {
        Note(method, arguments);
        if (context) context->Raise("NATIVE_SHARE_COMPLETE");
        return {};
    }
    std::shared_ptr<PluginContextStandIn> context;
};
const StandInClass share("com.corvane.nativeshare.KivoNativeShareManager",
                         [](const PlatformValues& arguments) -> std::shared_ptr<PlatformObject> {
                             return std::make_shared<ShareStandIn>(arguments);
                         });

// The identifier is random, and made once.
struct IdentityStandIn : PlatformObject {
    static constexpr auto key = "standin.identity";
    PlatformValue Call(std::string_view method, const PlatformValues&) override {
        // Answers 1 once this object has made the id and 0 otherwise, so it tells something only
        // after the id was asked for. The cast is needed because TavikAndroid accepts a status
        // only as std::int64_t.
        if (method == "getStatus") return std::int64_t(isNew);
        if (!engine::Preferences->Has(key)) {
            isNew = true;
            std::random_device source;
            std::string id;
            // Each draw picks one of 16 digits, which makes 32 lowercase hex characters. A draw of
            // 26 gives 26 % 16 = 10, the letter "a".
            for (int i = 0; i < 32; i++) id += "0123456789abcdef"[source() % 16];
            engine::Preferences->SetText(key, id);
        }
        return engine::Preferences->Text(key);
    }
    // Belongs to this object alone: a later one finds the stored id and reports 0.
    bool isNew = false;
};
const StandInClass identity("com.ozm.providermanager.TavikManager",
                            [](const PlatformValues&) -> std::shared_ptr<PlatformObject> {
                                return std::make_shared<IdentityStandIn>();
                            });

struct BuildStandIn : PlatformObject {
    // The method's name is ignored, so every call answers the version.
    PlatformValue Call(std::string_view, const PlatformValues&) override { return engine::Device->AppVersion; }
};
const StandInClass build("com.Ozm.OzmPlugin.OzmPlugin", [](const PlatformValues&) -> std::shared_ptr<PlatformObject> {
    return std::make_shared<BuildStandIn>();
});
}
