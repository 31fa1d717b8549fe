#pragma once
#include "backend/operation.h"
#include <functional>
#include <optional>
#include <vector>

namespace backend {

// Stands in for the maker's servers: everything that the SDK and the game ask of one. It checks signatures, knows its
// players and answers what is registered in operation.h. Faults and events come on command.
class Backend {
public:
    struct Options {
        // Where players and their states lie, and what can be downloaded.
        std::string folder;

        // Milliseconds since 1970.
        std::function<std::int64_t()> now;

        // Takes a line for each request.
        std::function<void(const std::string& line)> print = [](const std::string&) {};
    };
    explicit Backend(Options options) : _options(std::move(options)), _records(_options.folder, _options.now) {
        _records.Print = _options.print;
    }

    HttpAnswer Answer(const HttpQuestion& question);

    // Does what a line says, and answers what there is to say about it:
    //     event TYPE {"key": 1}        tells all players of an event
    //     end                          ends all sessions
    //     race MINUTES                 begins a race
    //     challenge MINUTES            begins a challenge of the clans
    //     path MINUTES                 begins a race on a path without end
    //     letter                       brings all players the next letter of an inhabitant
    //     lose|silent|half|broken [OPERATION] [xTIMES]
    //     status CODE [OPERATION] [xTIMES]
    //     trickle BYTES [OPERATION] [xTIMES]
    //     mend                         ends all faults
    // A fault hits the next request for the operation or the download, or for any. "x*" means all of them.
    std::string Command(const std::string& line);

    static const char* Usage();

    Records& Players() { return _records; }

private:
    struct Fault {
        std::string kind;
        int number = 0;

        // Empty for any.
        std::string operation;

        // -1 for all.
        int times = 1;
    };
    std::string Obey(const std::string& line);
    std::optional<Fault> TakeFault(const std::string& operation);
    HttpAnswer AnswerPlayer(const HttpQuestion& question, const std::string& gameId, const std::string& name,
                            std::string& shown);

    // A file from the folder "downloads", such as a bundle or a part of a content set.
    HttpAnswer AnswerDownload(const std::string& name);

    static void Spoil(HttpAnswer& answer, const Fault& fault);

    // Answers null, and what to say about it, if the request comes from nobody known. At a sign-in, the answer gets the
    // cookie of the session.
    Player* PlayerOf(const HttpQuestion& question, const std::string& gameId, HttpAnswer& answer);

    static Dictionary Do(Player& player, const std::string& name, const Dictionary& body);
    static Dictionary DoOperation(Player& player, const Dictionary& body);

    Options _options;
    Records _records;

    std::vector<Fault> _faults;
};
}
