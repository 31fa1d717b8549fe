/*
 * Answers what the tutorials are doing, from one shared instance and the name of the panel it
 * shows. Playing() reads that name, and the questions about the present tutorial compare it with
 * constants or look for a marker in it. Without an instance or a living panel the name is empty,
 * which reads as nothing playing. Lifted items are asked from the manipulator instead, so they
 * count without a panel too.
 */
#include "ui/tutorials.h"
#include "app/config/local_config.h"
#include "core/constants/tutorials.h"
#include "core/util/objects.h"
#include "engine/base/text.h"

static constinit Global<Ref<Tutorials>> current;
static constexpr auto SEQUENCE = "seq", LIGHTBOX = "lightbox", HINT = "hint";

Ref<Tutorials> Tutorials::instance() { return *current; }
// The last one created is the one that the static functions speak to.
void Tutorials::OnCreated() { *current = this; }

bool Tutorials::HelpsBeginners() {
    auto config = LocalConfig::instance();
    // Without a config beginners are helped, as long as there is an instance.
    return instance() && !(config && config->SkipFTUE);
}

// The name of the panel that shows.
static std::string_view Playing() {
    auto tutorials = Tutorials::instance();
    bool isPlaying = tutorials && !CGUtil::IsNullOrDestroyed(tutorials->CurrentlyPlaying);
    return isPlaying ? std::string_view(tutorials->CurrentlyPlaying->Name()) : "";
}
// Just the name is put in lower case, so the part has to be given in lower case.
static bool Contains(std::string_view name, std::string_view part) {
    return engine::ToLower(name).find(part) != std::string::npos;
}

bool Tutorials::IsPlayingTutorial() { return !Playing().empty(); }
bool Tutorials::IsPlayingHintTutorial() { return IsHintTutorial(Playing()); }
bool Tutorials::IsPlayingMeterFilledTutorial() { return Playing() == GameConst::TUTORIAL_MeterFilledTutorial; }
bool Tutorials::IsSwapTutorial() {
    auto name = Playing();
    return IsHintTutorial(name) || IsLightboxTutorial(name);
}
bool Tutorials::IsAnimalInfoTutorial() {
    return Playing().find(GameConst::TUTORIAL_AnimalInfo) != std::string_view::npos;
}
bool Tutorials::HasLiftedItems() {
    auto tutorials = instance();
    return tutorials && tutorials->MyForegroundManipulator && tutorials->MyForegroundManipulator->HasItems();
}
bool Tutorials::IsHintTutorial(std::string_view name) { return Contains(name, HINT); }
bool Tutorials::IsSequenceTutorial(std::string_view name) { return Contains(name, SEQUENCE); }
bool Tutorials::IsLightboxTutorial(std::string_view name) { return Contains(name, LIGHTBOX); }
bool Tutorials::IsBoosterTutorial(std::string_view name) {
    return name == GameConst::TUTORIAL_SingleBreaker_1 || name == GameConst::TUTORIAL_CrossBreaker_1 ||
           name == GameConst::TUTORIAL_RainbowBreaker_1;
}

void Tutorials::EndCurrentTutorial() {
    // That something plays proves that there is an instance, so it needs no check of its own.
    if (IsPlayingTutorial()) instance()->EndCurrentTutorial(false, false);
}
