/*
 * Registers two achievement services by name, one that logs what it would report and one that adds
 * nothing, and makes the logging one the default. Signing in sets the flag, raises SignedInEvent
 * and then reports the configured achievements, whose state and progress come from the game's own
 * achievement service.
 */
#include "app/config/game_config.h"
#include "app/config/google_achievement_config.h"
#include "core/engine.h"
#include "core/log/log.h"
#include "services/achievement_service.h"
#include "services/platform_achievement_service.h"
#include "services/service_factory.h"

namespace {

// Tells the log what a platform would hear.
class FakePlatformAchievementService : public Component, public IPlatformAchievementService {
public:
    bool IsSignedIn() const override { return _isSignedIn; }
    void Init() override { Log::Debug(this, "Initializing fake achievement service."); }
    void SignIn() override {
        Log::Debug(this, "Signing into fake achievement service.");
        // Set before the event, so that a listener who asks IsSignedIn already gets true.
        _isSignedIn = true;
        SignedInEvent.Invoke(true);
        UpdateAchievements();
    }
    void SignOut() override {
        Log::Debug(this, "Signing out.");
        _isSignedIn = false;
    }
    void DisplayAchievements() override { Log::Debug(this, "Displaying platform achievements"); }
    void UpdateAchievements() override {
        auto& config = GameConfig::instance().GoogleAchievements;
        if (!config) return;
        for (auto& achievement : config->Achievements) Report(achievement);
    }

private:
    void Report(const GoogleAchievement& achievement) {
        auto& game = ServiceManager::Achievement();
        auto state = game.GetAchievementState(achievement.SafariId);
        bool isDone = state == AchievementState::Completed || state == AchievementState::RewardsGranted;
        // A plain achievement is all or nothing: 1/1 when done, otherwise 0/0, which the check of
        // the target below keeps out of the log.
        double progress = isDone, target = isDone;
        if (achievement.IsIncremental) {
            auto steps = game.GetProgress(achievement.SafariId);
            // Only a single step can be told as one fraction, so an achievement with none or
            // several is passed over. One step at 3 of 10 is logged as 3/10.
            if (steps.size() != 1) return;
            progress = double(steps[0].Progress);
            target = double(steps[0].Requirement.Target);
        }
        if (target != 0) Log::Debug(this, "UpdateAchievement {0}: {1}/{2}", achievement.SafariId, progress, target);
    }
    bool _isSignedIn = false;
};

// For platforms without achievements: it does nothing.
class StubPlatformAchievementService : public Component, public IPlatformAchievementService {};

const Register<FakePlatformAchievementService> fake("FakePlatformAchievementService");
const Register<StubPlatformAchievementService> stub("StubPlatformAchievementService");
const DefaultService<IPlatformAchievementService, FakePlatformAchievementService> service("PlatformAchievementService");
}
