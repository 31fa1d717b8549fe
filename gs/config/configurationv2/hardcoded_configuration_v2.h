#pragma once
#include "gs/config/configurationv2/null_configuration_v2.h"

namespace gs::configurationv2 {

// Has fixed settings for the SDK and nothing else, for programs that need neither a server nor files.
class HardcodedConfigurationV2 : public NullConfigurationV2 {
public:
    explicit HardcodedConfigurationV2(data::Dictionary gsRoot)
        : _gsRoot(gsRoot ? std::move(gsRoot) : data::Dictionary::New()) {}

    data::Dictionary GsRoot() const override { return _gsRoot; }
    void SetGsRoot(const data::Dictionary& root) { _gsRoot = root; }
    std::vector<std::string> Labels() const override { return _labels; }
    void SetLabels(std::vector<std::string> labels) { _labels = std::move(labels); }

    // Answers within the call that something has changed.
    void Poll(PollCallback callback, int) override {
        if (callback) callback({ConfigResult::Code::Changed});
    }

    // Tells all listeners of a change.
    void NotifyUpdate() { ConfigChanged.Invoke({}); }

private:
    data::Dictionary _gsRoot;
    std::vector<std::string> _labels;
};

// The same for the injector, which can hand over no settings: they are set here before.
class InjectableHardcodedConfigurationV2 : public HardcodedConfigurationV2 {
public:
    InjectableHardcodedConfigurationV2();
    static void SetNextGsRoot(const data::Dictionary& root);

    // The one that was made last, or null.
    static InjectableHardcodedConfigurationV2* Instance();
};
}
