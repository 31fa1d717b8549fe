#pragma once
#include <map>
#include <string>
#include <vector>

// Contacts, each once, in the order in which they were first named. T has an Id.
//     if (auto* contact = friends.TryGetFriend(id)) Greet(*contact);
template <class T> class FriendList {
public:
    FriendList() = default;

    // Of two with one id the later one counts.
    explicit FriendList(const std::vector<T>& friends) {
        for (auto& contact : friends) {
            auto [place, isNew] = _placesById.try_emplace(contact.Id, _friends.size());
            if (isNew)
                _friends.push_back(contact);
            else
                _friends[place->second] = contact;
        }
    }

    int Count() const { return int(_friends.size()); }

    // None for a stranger.
    const T* TryGetFriend(std::string_view id) const {
        auto place = _placesById.find(id);
        return place == _placesById.end() ? nullptr : &_friends[place->second];
    }
    auto begin() const { return _friends.begin(); }
    auto end() const { return _friends.end(); }
    std::string ToString() const { return "[FriendList count=" + std::to_string(Count()) + "]"; }

private:
    std::vector<T> _friends;
    std::map<std::string, std::size_t, std::less<>> _placesById;
};
