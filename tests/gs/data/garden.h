/*
 * Holds sample types whose Describe methods hand each member to a Members object under its name,
 * one call after the other. A garden describes its base first, then its own members, among them
 * ponds by value and by pointer. The TypeOf specializations name the types that values can hold.
 */
#pragma once
#include "gs/data/msgpack/members.h"

// A garden with every kind of member that MessagePack can write.

namespace tests {

enum class Colour : std::uint8_t { Red, Green, Blue };

struct Pond {
    double depth = 1.5;
    std::vector<std::string> fish;
    void Describe(gs::data::msgpack::Members& members) {
        members("depth", depth);
        members("fish", fish);
    }
};

// What gardens share with other places.
struct Place {
    std::string name = "Home";
    gs::data::DateTime opened{0, gs::data::DateTime::Utc};
    void Describe(gs::data::msgpack::Members& members) {
        members("name", name);
        members("opened", opened);
    }
};

// Describe is not virtual, so a call through a Place reaches only name and opened.
struct Garden : Place {
    bool isOpen = true;
    std::int8_t snails = -5;
    std::uint64_t seeds = 7;
    float size = 0.5f;
    char32_t sign = U'#';
    Colour colour = Colour::Green;
    std::vector<int> beds;
    // A vector of bool has no real bool elements to refer to, unlike the other lists here.
    std::vector<bool> lamps;
    std::vector<Colour> flowers;
    std::vector<Pond> puddles;
    gs::data::Array<std::int16_t, 2> lawn;
    std::map<std::string, int> tools;
    std::map<std::string, std::shared_ptr<Pond>> rented;
    Pond pond;
    // A garden can't contain itself by value. The pointer starts as null, which ends the chain.
    std::shared_ptr<Garden> neighbour;
    gs::data::Dictionary notes;
    void Describe(gs::data::msgpack::Members& members);
};
}

template <> inline constexpr gs::data::Type gs::data::TypeOf<tests::Colour>{"tests.Colour", ValueKind::Enumeration};
// The specialization is for the shared pointer, not for Pond itself.
template <> inline constexpr gs::data::Type
    gs::data::TypeOf<std::shared_ptr<tests::Pond>> = gs::data::msgpack::ClassType<tests::Pond>("tests.Pond");
template <> inline constexpr gs::data::Type
    gs::data::TypeOf<std::shared_ptr<tests::Garden>> = gs::data::msgpack::ClassType<tests::Garden>("tests.Garden");

// Defined behind the specializations, since C++ wants them declared before anything instantiates
// them.
inline void tests::Garden::Describe(gs::data::msgpack::Members& members) {
    // Without the qualifier this would call itself without end.
    Place::Describe(members);
    members("isOpen", isOpen);
    members("snails", snails);
    members("seeds", seeds);
    members("size", size);
    members("sign", sign);
    members("colour", colour);
    members("beds", beds);
    members("lamps", lamps);
    members("flowers", flowers);
    members("puddles", puddles);
    members("lawn", lawn);
    members("tools", tools);
    members("rented", rented);
    members("pond", pond);
    members("neighbour", neighbour);
    members("notes", notes);
}
