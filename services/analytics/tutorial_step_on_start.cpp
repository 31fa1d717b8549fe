#include "core/engine.h"
#include "core/util/text.h"
#include "services/analytics.h"
#include "services/service_manager.h"

namespace {

// Tells that the player has come to an object of a tutorial, by its name.
class TutorialStepOnStart : public Component {
    void OnStart() override {
        ServiceManager::Analytics().TutorialStep(CGUtil::ReplaceAll(Object().Name(), "(Clone)", ""));
    }
};
const Register<TutorialStepOnStart> registered("TutorialStepOnStart");
}
