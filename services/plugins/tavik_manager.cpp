/*
 * Answers the installation's identifier from memory, then from the preferences if the same app
 * version wrote them, and otherwise from the platform object. A fresh answer is stored together
 * with the version.
 */
#include "services/plugins/tavik_manager.h"
#include "engine/base/registry.h"
#include "engine/platform/device.h"
#include "engine/platform/preferences.h"
#include "engine/platform/services.h"

static const engine::Register<TavikManager> registered("gs.tavik.TavikManager");

namespace {
class TavikAndroid : public ITavik {
public:
    TavikAndroid() : _tavikObj(engine::Services->Classes->Make("com.ozm.providermanager.TavikManager", {})) {}
    std::string GetID() override {
        auto* id = std::get_if<std::string>(&_answer("getID"));
        return id ? *id : "";
    }
    int GetStatus() override {
        auto* status = std::get_if<std::int64_t>(&_answer("getStatus"));
        // No object, or an answer that isn't a number, gives -1, which logStatus reports as an
        // error.
        return status ? int(*status) : -1;
    }

private:
    const engine::PlatformValue& _answer(const char* method) {
        _last = _tavikObj ? _tavikObj->Call(method, {}) : engine::PlatformValue();
        return _last;
    }
    std::shared_ptr<engine::PlatformObject> _tavikObj;
    // Holds the latest answer, because the getters keep a pointer into it while they read. The
    // next call overwrites it.
    engine::PlatformValue _last;
};

const gs::log::Logger& Logger() {
    static const auto logger = gs::LoggerFactory::GetLogger("gs.tavik.TavikManager");
    return logger;
}
}

std::string TavikManager::Get() {
    auto& preferences = *engine::Preferences;
    auto& version = engine::Device->AppVersion;
    // With "1.2" stored and "1.3" running, the stored id is passed over. An empty version never
    // matches.
    bool isKnown = !version.empty() && preferences.Text(VERSION_KEY) == version;
    if (TAVIK->empty() && isKnown) *TAVIK = preferences.Text(TAVIK_KEY);
    // An empty id doesn't count as an answer, so the next Get asks the platform again.
    if (!TAVIK->empty()) return *TAVIK;
    *TAVIK = GenerateTavik();
    preferences.SetText(TAVIK_KEY, *TAVIK);
    preferences.SetText(VERSION_KEY, version);
    return *TAVIK;
}

std::string TavikManager::GenerateTavik() {
    TavikAndroid tavik;
    std::string id = tavik.GetID();
    // Asked after the id and on the same object, since the status describes how that id came
    // about.
    logStatus(tavik.GetStatus());
    return id;
}
void TavikManager::logStatus(int status) {
    if (status == 0)
        Logger().Debug("TAVIK fetched from cache.");
    else if (status == 1)
        Logger().Info("TAVIK generated with no errors.");
    else
        Logger().Error("TAVIK generated due to error when fetching: {0}", status);
}
