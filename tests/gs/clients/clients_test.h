#pragma once
#include "gs/core/async/async_op_helper.h"
#include "tests/gs/connected_test.h"
#include "tests/support/source_dir.h"

// What one call to the server came to: its results and errors, in the order in which they came.
struct Heard {
    // One of each for the call.
    gs::async::AsyncOpHelper::Success Success() {
        return [this](const gs::data::Dictionary& answer) {
            result = answer;
            text += text.empty() ? "done" : " done";
        };
    }
    gs::async::AsyncOpHelper::Failure Failure() {
        return [this](const gs::APIError& error) {
            code = error.Code;
            text += (text.empty() ? "" : " ") + error.Message();
        };
    }
    gs::data::Dictionary result;
    std::string text;
    int code = 0;
};

// An instance of the SDK whose backend offers the races and boards of the sample, and a chat.
class ClientsTest : public ConnectedTest {
protected:
    ClientsTest() { std::filesystem::copy_file(SourceDir("/backend/events.json"), folder + "/backend/events.json"); }
    gs::data::Dictionary Descriptor() const {
        auto descriptor = ConnectedTest::Descriptor();
        Data::Set(descriptor, "chat.url", Url() + "/chat/");
        return descriptor;
    }
    void Start() {
        ConnectedTest::Start(Descriptor());
        // The player gets an id before the game asks for anything.
        engine::RunSeconds(2);
    }

    // Signs in as another player and answers the client id.
    std::string Become(const std::string& name) {
        DeleteFiles();
        device = name;
        Start();
        // A player counts as known once there is a state.
        Set("name", name);
        engine::RunSeconds(3);
        return *Api().ClientId();
    }

    // The player of an instance that has the name of its device.
    std::string PlayerOf(const std::string& name) { return world->Players().SignIn(name + "-" + name).id; }

    // Ends one of several instances as the system kills an app: nothing more is written.
    void KillInstance(const std::string& name) {
        auto own = folder + "/kept/" + name, copy = folder + "/killed";
        std::filesystem::copy(own, copy, std::filesystem::copy_options::recursive);
        gs::GS::Reset(name);
        std::filesystem::remove_all(own);
        std::filesystem::rename(copy, own);
    }

    // Makes a call and answers what came back, such as "done" or the text of an error.
    template <class F> std::string Ask(F call, float seconds = 20) {
        heard = {};
        call(heard.Success(), heard.Failure());
        engine::RunUntil([&] { return !heard.text.empty(); }, seconds);
        return heard.text;
    }
    template <class T> T Found(const gs::data::Keys& place) {
        return heard.result ? Data::Opt<T>(heard.result, place) : T();
    }

    Heard heard;
};
