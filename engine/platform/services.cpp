#include "engine/platform/services.h"

namespace engine {

namespace {
struct RecordingBrowser final : WebBrowser {
    void Open(std::string_view address) override { Services->Calls.push_back("Browser.Open " + std::string(address)); }
};

struct RecordingHaptics final : Haptics {
    void Play(HapticStyle style) override { Services->Calls.push_back("Haptics.Play " + std::string(NameOf(style))); }
    void Vibrate() override { Services->Calls.push_back("Haptics.Vibrate"); }
};

struct RecordingRotation final : ScreenRotation {
    void Set(ScreenOrientation orientation) override {
        Services->Calls.push_back("Rotation.Set " + std::string(NameOf(orientation)));
    }
    void Allow(const std::vector<ScreenOrientation>& orientations) override {
        std::string call = "Rotation.Allow";
        for (auto each : orientations) call += " " + std::string(NameOf(each));
        Services->Calls.push_back(call);
    }
};
}

ServiceTable::ServiceTable()
    : Browser(std::make_unique<RecordingBrowser>()), Haptics(std::make_unique<RecordingHaptics>()),
      Rotation(std::make_unique<RecordingRotation>()) {}
}
