#pragma once
#include "core/engine.h"
#include <unordered_map>

class AnimalIcon;
namespace engine {
class RenderTexture;
}

// Has each portrait taken once, however many icons show it, and keeps those that were taken. A portrait is known by the
// display code of its icons. Its texture goes with the last that holds it.
class AnimalIconManager : public engine::Owner {
public:
    static AnimalIconManager& instance();
    AnimalIconManager();
    ~AnimalIconManager();

    using Portrait = std::shared_ptr<engine::RenderTexture>;

    // None until it was taken.
    Portrait FetchTexture(const std::string& displayCode) const;

    // Has the icon take its portrait, unless another one is at it already: then it waits for that one.
    void Register(AnimalIcon& icon);

    // For an icon that goes before it has a portrait. If it was to take it, one of those that wait takes over.
    void Remove(AnimalIcon& icon);

    // The portrait was taken. All who wait for it get it.
    void Upload(const std::string& displayCode, Portrait portrait);

    // How many icons show it.
    void Increment(const std::string& displayCode);
    void Decrement(const std::string& displayCode);

    // The next icon takes it anew.
    void RemoveTexture(const std::string& displayCode) { _textures.erase(displayCode); }

    // Forgets those that nobody shows, or all.
    void Clear(bool force);

    std::size_t TextureCount() const { return _textures.size(); }

private:
    void HandleOutfitChange(int animal, int);

    // On another device the player may have dressed any of them.
    void RemoveTextures() { _textures.clear(); }

    void CheckThreshold();

    // By code, who waits for a portrait that is being taken.
    std::unordered_map<std::string, std::vector<Ref<AnimalIcon>>> _pendingIcons;

    std::unordered_map<std::string, Portrait> _textures;
    std::unordered_map<std::string, int> _tracking;
};
