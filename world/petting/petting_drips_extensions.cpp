/*
 * Keeps the time of the last present for each kind, finds the title of a present, and changes
 * layers of whole object trees. Times are read from the player's state once and then answered from
 * the shared list cooldowns; SetPettingCooldown writes to the controller, the state and that list
 * together. Whoever changes the state by another way must clear the list, or LastPresent goes on
 * answering the old time. The layer functions check the layer before they touch an object.
 */
#include "world/petting/petting_drips_extensions.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_state.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/time.h"
#include "engine/render/layers.h"
#include "gs/data/format.h"
#include "services/time_manager.h"
#include "world/petting/petting_drip_controller.h"

namespace PettingDripsExtensions {

// The kind's name is part of the stored key, so renaming a value of the enum would lose the times
// already saved.
std::string KeyOf(PettingDripType type) { return std::string(engine::NameOf(type)) + GameConst::PETTING_DRIP; }

Ref<PettingDripController> AddPettingDripScript(const Ref<SceneObject>& object, PettingDripType type) {
    auto drip = object->Add<PettingDripController>();
    drip->type = type;
    return drip;
}

int GetDripIndex(const Drips& drips, PettingDripType type) {
    auto found = std::ranges::find(drips, type, &PettingDrip::type);
    return found == drips.end() ? -1 : int(found - drips.begin());
}
void AddDrip(Drips& drips, PettingDripType type, std::string cooldown) { drips.push_back({type, std::move(cooldown)}); }

gs::data::DateTime LastPresent(PettingDripType type) {
    // The index is looked up again below, because AddDrip has just changed it from -1 to the last
    // place.
    if (GetDripIndex(*cooldowns, type) < 0) AddDrip(*cooldowns, type, PlayerState::GetString(KeyOf(type)));
    return CGUtil::ParseDateTime((*cooldowns)[std::size_t(GetDripIndex(*cooldowns, type))].cooldown);
}
void GetPettingCooldown(PettingDripController& drip, PettingDripType type) {
    drip.type = type;
    drip.cooldownStart = LastPresent(type);
}

void SetPettingCooldown(PettingDripController& drip, PettingDripType type) {
    // Takes the server's time, so that changing the clock of the device doesn't shorten the pause.
    drip.cooldownStart = DefaultServerTime::GetServerDate();
    auto text = gs::data::Format("{0}", drip.cooldownStart);
    PlayerState::SetValue(KeyOf(type), text);
    // GetDripIndex finds the first entry of a kind, so an old one left here would hide the new
    // time.
    std::erase_if(*cooldowns, [type](auto& each) { return each.type == type; });
    AddDrip(*cooldowns, type, text);
}

std::string GetTitle(const PettingDripController& drip) {
    if (drip.type == PettingDripType::Locations) return Localizer::Key("petting_drips_locations");
    auto animal = drip.Object().Find<AnimalBase>();
    // An animal without data has no name to put into the title, so the general text stands in.
    if (!animal || !animal->Data()) return Localizer::Key("petting_drips_characters_default");
    return Localizer::WithArticle(animal->Data()->NameLocalizerKey) + " " + Localizer::Key("petting_drips_characters");
}

// ---------------------------------------------------------------------- Layers

void Merge(LayerLinks& links, const LayerLinks& others) { links.insert(others.begin(), others.end()); }

static bool IsLayer(int layer) {
    // Layers are numbered 0 to 31, so 32 is refused as well as -1.
    constexpr int last = 31;
    if (layer >= 0 && layer <= last) return true;
    Log::Error("PettingDripsExtensions", "Specified layer number is incorrect!");
    return false;
}
static int NumberOf(std::string_view layer) {
    int number = engine::Layers->Object(layer);
    if (number < 0) Log::Error("PettingDripsExtensions", "Specified Layer: {0} does not exist!", std::string(layer));
    return number;
}

void SetLayerRecursively(const Ref<SceneObject>& object, int layer) {
    if (IsLayer(layer)) CGUtil::SetLayerAll(object, layer);
}
void SetLayerRecursively(const Ref<SceneObject>& object, std::string_view layer) {
    // A name that isn't found stops here, so NumberOf's error isn't followed by a second one from
    // IsLayer.
    if (int number = NumberOf(layer); number >= 0) SetLayerRecursively(object, number);
}

LayerLinks SetLayersRecursivelyAndLink(const Ref<SceneObject>& object, int layer) {
    LayerLinks links;
    if (!IsLayer(layer)) return links;
    // The old layers must be collected before SetLayerAll, or the links would hold the new one.
    // Merge doesn't replace an entry: if an object went from layer 0 to 5 and then to 8, merging
    // the second links into the first keeps 0, the layer to go back to.
    CGUtil::ForObjectAndChildren(object, [&](auto each) { Merge(links, {{each, each->Layer()}}); });
    CGUtil::SetLayerAll(object, layer);
    return links;
}
LayerLinks SetLayersRecursivelyAndLink(const Ref<SceneObject>& object, std::string_view layer) {
    int number = NumberOf(layer);
    return number < 0 ? LayerLinks() : SetLayersRecursivelyAndLink(object, number);
}
}
