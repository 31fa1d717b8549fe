#pragma once
#include <algorithm>
#include <memory>
#include <string>
#include <vector>

namespace engine {
class Fields;
class Picture;
}

// What the records of animals, outfits, hats, abilities and player icons have in common.
struct GenericAnimalDataObject {
    // Unique, since others find the record by it.
    std::string Name;

    std::string NameLocalizerKey, DescriptionLocalizerKey;

    // Stored with the player's state: never change one.
    int ID = 0;

    std::shared_ptr<engine::Picture> Icon;

    // How the icon looks while the thing is locked.
    float IconDisabledSaturation = 0, IconDisabledBrightness = 0, IconDisabledContrast = 1;

    void Describe(engine::Fields& fields);

    // The first one in a list, or none.
    template <class T> static const T* Find(const std::vector<T>& list, std::string_view name) {
        return Find(list, &T::Name, name);
    }
    template <class T> static const T* Find(const std::vector<T>& list, int id) { return Find(list, &T::ID, id); }

    // All that fit.
    template <class T, class F> static std::vector<const T*> Select(const std::vector<T>& list, F fits) {
        std::vector<const T*> selected;
        for (auto& each : list)
            if (fits(each)) selected.push_back(&each);
        return selected;
    }

private:
    template <class T, class M, class V> static const T* Find(const std::vector<T>& list, M member, const V& value) {
        auto found = std::find_if(list.begin(), list.end(), [&](auto& each) { return each.*member == value; });
        return found == list.end() ? nullptr : &*found;
    }
};
