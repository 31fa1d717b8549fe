#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "programs/usage.h"
#include <fstream>
#include <iostream>

// A first walk through the data trees of the SDK. From the project's folder:
//     data_example programs/data_example/yesterday.json programs/data_example/today.json
//                  "garden.pond.fish[1]" today.msgpack

using namespace gs::data;
using namespace gs::data::msgpack;

namespace {
Dictionary ReadFile(const char* name) {
    std::ifstream file(name);
    if (!file) throw gs::IOError(std::string("There is no file ") + name);
    return JSON::Parse<Dictionary>(file);
}

int Run(const char* oldName, const char* newName, const char* path, const char* storeName) {
    Dictionary yesterday = ReadFile(oldName), today = ReadFile(newName);

    // A path names one place. Get converts what is there to the type asked for; Value takes it as it is.
    std::cout << path << ": " << JSON::Stringify(Data::Get<Value>(yesterday, path)) << "\n";

    // What changed, as the game sends it to the server. A pair sets a place, a single path deletes it.
    List delta = Data::GetDelta(yesterday, today);
    for (const Value& change : delta) std::cout << "  " << JSON::Stringify(change) << "\n";

    // Applied to a copy of the old tree it gives the new one.
    Value result = Data::ApplyDelta(yesterday, delta);

    // Files are kept as MessagePack. The raw template leaves the keys in their order.
    const Template& raw = JSONValueTemplate::InstanceRaw();
    std::ofstream out(storeName, std::ios::binary);
    MessagePack::Global().Write(out, result, raw);
    out.close();
    std::ifstream in(storeName, std::ios::binary);
    Value stored = MessagePack::Global().Read(in, raw);

    bool equal = JSON::StringifyWithOrder(stored) == JSON::StringifyWithOrder(today);
    std::cout << storeName << (equal ? " holds the new tree\n" : " holds something else\n");
    return equal ? 0 : 1;
}
}

int main(int count, char** arguments) {
    if (count != 5) return ShowUsage(count, arguments, "data_example OLD.json NEW.json PATH STORE.msgpack");
    try {
        return Run(arguments[1], arguments[2], arguments[3], arguments[4]);
    } catch (const gs::Error& error) {
        // All failures of the SDK end here.
        std::cerr << error.TypeName() << ": " << error.Message() << "\n";
        return 1;
    }
}
