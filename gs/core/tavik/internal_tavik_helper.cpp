#include "gs/core/tavik/internal_tavik_helper.h"
#include "engine/platform/device.h"
#include "gs/data/data.h"
#include "gs/state/type_resolver.h"

namespace gs::tavik {
namespace {

std::string AskProvider(const environment::Environment& env) {
    state::TypeResolver types(env);
    std::unique_ptr<IdentityProvider> provider(types.Resolve("gs.tavik.TavikManager").MakeAs<IdentityProvider>());
    if (!provider) throw APIError("TavikManager can't be made");
    return provider->GetTAVIK();
}
}

InternalTavikHelper::InternalTavikHelper(const environment::Environment& env, const system::SystemAdapter& adapter) {
    if (!adapter.IsMobilePlatform()) {
        if (adapter.GetPlatform() != system::Platform::Web)
            _tavik = data::Data::Opt<std::string>(env.StartupInfo(), "deviceIdentifier", engine::Device->UniqueId());
        return;
    }
    auto logger = LoggerFactory::GetLogger("gs.tavik.InternalTavikHelper");
    try {
        _tavik = AskProvider(env);
        logger.Debug("TAVIK successfully obtained: {0}", _tavik);
    } catch (...) {
        logger.Error("TAVIK couldn't be obtained. TavikManager plugin is missing. {0}", std::current_exception());
    }
}
}
