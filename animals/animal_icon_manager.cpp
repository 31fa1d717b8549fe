/*
 * Shares portraits between icons by their display code. Register lets the first icon of a code
 * take the portrait and queues those that follow; Upload stores the result and hands it to the
 * queue. The counts in _tracking tell which portraits are on show, and CheckThreshold uses them to
 * drop others when too many are stored.
 */
#include "animals/animal_icon_manager.h"
#include "animals/animal_icon.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_state.h"
#include "core/events/global_event.h"
#include "engine/render/texture.h"

static constinit Global<AnimalIconManager> manager;
AnimalIconManager& AnimalIconManager::instance() { return *manager; }

AnimalIconManager::AnimalIconManager() {
    GlobalEvent->UpdateOutfitEvent.Register(this, &AnimalIconManager::HandleOutfitChange);
    PlayerState::PlayerStateChanged().Register(this, &AnimalIconManager::RemoveTextures);
}
AnimalIconManager::~AnimalIconManager() {
    GlobalEvent->UpdateOutfitEvent.UnRegister(this, &AnimalIconManager::HandleOutfitChange);
    PlayerState::PlayerStateChanged().UnRegister(this, &AnimalIconManager::RemoveTextures);
}

// What nobody shows just now would otherwise come back in the old outfit.
void AnimalIconManager::HandleOutfitChange(int animal, int) {
    auto* data = AnimalConfig::Find(animal);
    if (!data) return;
    // Zebra is stored as "Zebra.False" and, for its silhouette, as "Zebra.True".
    for (bool isSilhouette : {false, true}) RemoveTexture(AnimalIcon::CodeOf(data->Name, isSilhouette));
}

AnimalIconManager::Portrait AnimalIconManager::FetchTexture(const std::string& displayCode) const {
    auto found = _textures.find(displayCode);
    return found == _textures.end() ? nullptr : found->second;
}

void AnimalIconManager::Register(AnimalIcon& icon) {
    auto [pending, isFirst] = _pendingIcons.try_emplace(icon.DisplayCode());
    // The one that takes the portrait is not in the list. If its TriggerLoad fails, Remove erases
    // the entry, so pending must not be used after that call.
    if (isFirst)
        icon.TriggerLoad();
    else
        pending->second.emplace_back(&icon);
    CheckThreshold();
}

void AnimalIconManager::Remove(AnimalIcon& icon) {
    auto pending = _pendingIcons.find(icon.DisplayCode());
    if (pending == _pendingIcons.end()) return;
    auto& waiting = pending->second;
    // An icon that merely waited leaves the queue, and the portrait goes on. One that is not in
    // the list is held to be the one taking it.
    if (std::erase(waiting, Ref<AnimalIcon>(&icon))) return;
    Ref<AnimalIcon> next;
    // Takes from the back, passing over icons that are gone or about to go.
    while (!waiting.empty() && (!next || next->Doomed())) {
        next = waiting.back();
        waiting.pop_back();
    }
    if (waiting.empty()) _pendingIcons.erase(pending);
    if (next && !next->Doomed()) next->TriggerLoad();
}

void AnimalIconManager::Upload(const std::string& displayCode, Portrait portrait) {
    Increment(displayCode);
    _textures[displayCode] = portrait;
    // The list leaves the map before it is served. With one taker and two waiting icons the count
    // ends at 3.
    auto pending = _pendingIcons.extract(displayCode);
    if (!pending) return;
    for (auto& icon : pending.mapped())
        if (icon && icon->IsAnimalLoading()) icon->ApplyAnimalRenderTexture(portrait);
}

void AnimalIconManager::Increment(const std::string& displayCode) { _tracking[displayCode]++; }
void AnimalIconManager::Decrement(const std::string& displayCode) {
    auto found = _tracking.find(displayCode);
    // At 0 just the count goes. The portrait stays for a later icon until there are too many.
    if (found != _tracking.end() && --found->second < 1) _tracking.erase(found);
    CheckThreshold();
}

void AnimalIconManager::Clear(bool force) {
    std::erase_if(_textures, [&](auto& entry) { return force || !_tracking.contains(entry.first); });
    if (force) _tracking.clear();
}
void AnimalIconManager::CheckThreshold() {
    constexpr std::size_t most = 50;
    // The 51st portrait sets this off. Those on show stay, even if that leaves more than 50.
    if (_textures.size() > most) Clear(false);
}
