#pragma once
#include "backend/operation.h"
#include <functional>
#include <random>

namespace backend {

// The clans of the inhabitants, and what their members do there. They act by the same operations as devices, and only
// while one is connected. Who the clans are, what is said there in which language, and how long everybody waits with it,
// stands in clans.json; all waits are in seconds, the shortest and the longest.
class ClanLife {
public:
    // Founds the clans, unless they are there. The inhabitants have to live there already. Without the file all goes on as
    // it said last.
    ClanLife(Records& records, const Dictionary& file);

    // For each round of the program.
    void Step();

private:
    struct Plan {
        std::int64_t due;
        std::function<void()> act;
    };

    // What is to come in a clan, how many of its lines were read, and what somebody has said there last.
    struct Watch {
        std::int64_t nextTalk = 0, nextWish = 0, nextGuest = 0;
        int linesRead = -1;
        std::string said;
    };

    void Found();
    void LookAround(std::int64_t now);
    void Live(const std::string& clan, const Dictionary& document, std::int64_t now);
    void Read(const std::string& clan, const Dictionary& line);
    void AnswerRequests(const std::string& clan, const Dictionary& document);
    void SendGuest(const std::string& clan);

    // Later, after a wait of this kind.
    void Later(const char* wait, std::function<void()> act);
    std::int64_t Wait(const char* kind);

    void Say(const std::string& clan, const std::string& playerId, const char* kind, const std::string& name = {});
    void Help(const std::string& clan, const std::string& requestId);

    // False if it was refused.
    bool Do(const std::string& playerId, const char* operation, const Dictionary& params);

    bool IsInhabitant(std::string_view playerId) const;

    // One of the inhabitants in that clan, or empty.
    std::string Anybody(const std::string& clan);
    std::size_t Chance(std::size_t count);

    Records& _records;
    const Dictionary _file;
    std::vector<std::string> _inhabitants;

    // Of the devices that are connected: their players, and the game and the language of the last one.
    std::vector<std::string> _present;
    std::string _game, _language = "en";

    std::map<std::string, Watch> _clans;
    std::vector<Plan> _plans;

    // Players whose wish to join is being thought about.
    std::vector<std::string> _thoughtAbout;

    std::int64_t _lastLook = 0;
    std::minstd_rand _chance;
};
}
