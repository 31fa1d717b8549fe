#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/data/jxform/jxform.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "gs/data/overlay_utils.h"
#include "programs/usage.h"
#include <fstream>
#include <iostream>

// Four ways to send a new tree to somebody who has the old one. From the project's folder:
//     delta_example programs/data_example/yesterday.json programs/data_example/today.json
// The binary delta pays most where many numbers change, as between the two days in programs/delta_example.

using namespace gs::data;

namespace {
Dictionary ReadFile(const char* name) {
    std::ifstream file(name);
    if (!file) throw gs::IOError(std::string("There is no file ") + name);
    return JSON::Parse<Dictionary>(file);
}

// Binary deltas are made between stored documents, whose keys are sorted.
std::string Document(const Dictionary& tree) {
    return msgpack::MessagePack::Global().Write(tree, msgpack::JSONValueTemplate::Instance());
}

int Run(const char* oldName, const char* newName) {
    Dictionary before = ReadFile(oldName);
    Dictionary after = ReadFile(newName);
    std::string wanted = JSON::StringifyWithOrder(after);
    bool areEqual = true;
    auto show = [&](const char* way, std::size_t size, const Value& result) {
        areEqual = areEqual && JSON::StringifyWithOrder(result) == wanted;
        std::cout << way << ": " << size << " bytes\n";
    };

    show("whole", JSON::Stringify(after).size(), after);

    // A list of paths, as the game sends its own changes to the server.
    List list = Data::GetDelta(before, after);
    show("delta list", JSON::Stringify(list).size(), Data::ApplyDelta(before, list));

    // A tree with the shape of the one that it changes, as the server sends configurations.
    Dictionary overlay = OverlayUtils::ConstructOverlay(before, after);
    show("overlay", JSON::Stringify(overlay).size(), OverlayUtils::Apply(before, overlay, true));
    std::cout << JSON::Stringify(overlay, true) << "\n";

    // For large documents: it is applied while they are read, without a tree in memory.
    std::string document = Document(before);
    jxform::JXform delta(document, Document(after));
    auto result = delta.Transform(document);
    if (!result) throw gs::Error(delta.ErrorMessage());
    show("binary delta", delta.ToByteArray().size(),
         msgpack::MessagePack::Global().Read(*result, msgpack::JSONValueTemplate::Instance()));
    std::cout << delta.GetString(true, false) << "\n";

    std::cout << (areEqual ? "All four give the new tree\n" : "Not all of them give the new tree\n");
    return areEqual ? 0 : 1;
}
}

int main(int count, char** arguments) {
    if (count != 3) return ShowUsage(count, arguments, "delta_example OLD.json NEW.json");
    try {
        return Run(arguments[1], arguments[2]);
    } catch (const gs::Error& error) {
        std::cerr << error.TypeName() << ": " << error.Message() << "\n";
        return 1;
    }
}
