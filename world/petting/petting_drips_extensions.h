#pragma once
#include "app/config/world/petting_drips_config.h"
#include "core/engine.h"
#include "gs/data/value.h"
#include <string_view>
#include <unordered_map>

class PettingDripController;

// When the player had the last present of a kind, as the player's state writes it.
struct PettingDrip {
    PettingDripType type = PettingDripType::Characters;
    std::string cooldown;
    bool operator==(const PettingDrip& other) const { return type == other.type; }
};

// What the presents of animals and places have in common.
namespace PettingDripsExtensions {

Ref<PettingDripController> AddPettingDripScript(const Ref<SceneObject>& object, PettingDripType type);

// What has been read or written since the world began. It saves each touch a look into the player's state.
using Drips = std::vector<PettingDrip>;
inline constinit Global<Drips> cooldowns;

// -1 when there is none of that kind.
int GetDripIndex(const Drips& drips, PettingDripType type);
void AddDrip(Drips& drips, PettingDripType type, std::string cooldown);

// When the player had the last present of that kind. The earliest date means never.
gs::data::DateTime LastPresent(PettingDripType type);

// Where the player's state keeps it.
std::string KeyOf(PettingDripType type);

// Loads it, and writes down that it is now.
void GetPettingCooldown(PettingDripController& drip, PettingDripType type);
void SetPettingCooldown(PettingDripController& drip, PettingDripType type);

// What is written above the present.
std::string GetTitle(const PettingDripController& drip);

// ---------------------------------------------------------------------- Layers

// By object, the layer that it had before.
using LayerLinks = std::unordered_map<Ref<SceneObject>, int>;

// Adds what the first map doesn't have yet.
void Merge(LayerLinks& links, const LayerLinks& others);

// These change an object and all below it. A layer that doesn't exist is an error, and changes nothing.
void SetLayerRecursively(const Ref<SceneObject>& object, int layer);
void SetLayerRecursively(const Ref<SceneObject>& object, std::string_view layer);
LayerLinks SetLayersRecursivelyAndLink(const Ref<SceneObject>& object, int layer);
LayerLinks SetLayersRecursivelyAndLink(const Ref<SceneObject>& object, std::string_view layer);

constexpr Vector2 Multiply(Vector2 vector, Vector2 by) { return {vector.x * by.x, vector.y * by.y}; }
constexpr Vector3 Multiply(Vector3 vector, Vector3 by) { return {vector.x * by.x, vector.y * by.y, vector.z * by.z}; }
}
