#include "engine/base/scheduler.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/scene/frame.h"
#include "gs/clients/inbox/inbox.h"
#include "gs/core/client.h"
#include "gs/core/gs.h"
#include "gs/core/tavik/internal_tavik_helper.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "programs/usage.h"
#include <cstdlib>
#include <iostream>

// Notes what to buy, on all devices of a player, and sends each note as a letter. Bert has one device here, and Anna has
// two. From the project's folder, with the first line in a terminal of its own:
//     build/bin/backend
//     build/bin/notes_example laptop ovBert 1 Bread ovAnna
//     build/bin/notes_example phone ovAnna 2 Milk ovBert
//     build/bin/notes_example tablet ovAnna 6 Apples ovBert
//     build/bin/notes_example laptop ovBert 0 Bread ovAnna
// The amount 0 takes a thing off the list. The word "log" at the end shows each request and what became of it.

using namespace gs;
using data::Data, data::Dictionary, data::JSON;

namespace {

bool AreSame(const data::Value* one, const data::Value* other) {
    return one && other ? JSON::StringifyWithOrder(*one) == JSON::StringifyWithOrder(*other) : one == other;
}

// Takes over what has changed in the other tree since the common one. What has changed in both stays.
void TakeOver(const Dictionary& tree, const Dictionary& other, const Dictionary& common) {
    for (auto [key, value] : other) {
        const data::Value *own = tree.Find(key), *old = common.Find(key);
        if (own && own->IsDictionary() && value.IsDictionary())
            TakeOver(own->AsDictionary(), value.AsDictionary(),
                     old && old->IsDictionary() ? old->AsDictionary() : Dictionary::New());
        else if (AreSame(own, old))
            tree.Set(key, value);
    }
    for (auto [key, old] : common)
        if (!other.Find(key) && AreSame(tree.Find(key), &old)) tree.Remove(key);
}

class Notes : public engine::Owner {
public:
    Notes(std::string socialId, int amount, std::string thing, std::string reader)
        : _socialId(socialId), _amount(amount), _thing(thing), _reader(reader) {}

    // Called when the SDK has started.
    void Open() {
        // The answers bring what other devices have changed.
        engine::Every(this, 2, 2, [this] { Update(); });
        engine::After(this, 5, [this] { Show(); });
        engine::After(this, 6, [] { engine::App->Quit(); });

        Client& api = GS::Api();
        api.OnStateBranch.Register(this, [](StateBranchArgs& branch) {
            TakeOver(branch.Own, branch.Stored, branch.Common);
            branch.KeepsOwn = true;
        });
        api.OnSocialConnect.Register(this, [this] {
            TakeOver(GS::Api().State(), _before, Dictionary::New());
            Update();
            Send();
        });
        api.OnSocialDisconnect.Register(this, [this] {
            // Nobody has signed out: the server has lost the player, and gets all of it once more. Another device may come
            // first, so this one's state is kept, too.
            if (GS::Api().SocialId()) return Update();
            // Or the next player would get the list of the last one.
            GS::Api().State().Clear();
            SignIn();
        });
        // Another player has to sign out first.
        if (api.IsSocialConfirmed() && api.SocialId() != _socialId)
            api.SetSocialId({});
        else
            SignIn();
    }

private:
    // Fetched anew each time, because a change from the server may put another one in its place.
    static Dictionary List() { return Data::GetOSD<Dictionary>(GS::Api().State(), "list", Dictionary::New()); }

    void SignIn() {
        GS::Api().SetSocialId(_socialId);
        if (_amount)
            List().Set(_thing, _amount);
        else
            List().Remove(_thing);
        Update();
        // The first time, OnSocialConnect does it.
        if (GS::Api().IsSocialConfirmed()) Send();
    }

    // Called after each change of the state.
    void Update() {
        if (!GS::Api().IsSocialConfirmed()) _before = Data::Clone(GS::Api().State());
        GS::Api().Update();
    }

    // A letter sent before OnSocialConnect would bear the id of this device, and an answer to that one is never seen.
    void Send() {
        GS::Api().inbox().Send(_reader, "note", "Please buy", Data::Obj("thing", _thing, "amount", _amount), this,
                               [](bool isSent) { std::cout << (isSent ? "Sent\n" : "Not sent\n"); });
    }

    void Show() {
        Client& api = GS::Api();
        if (!api.IsSocialConfirmed() || api.SocialId() != _socialId)
            std::cout << "Not signed in yet. The word \"log\" at the end shows why.\n";
        for (auto [thing, amount] : List()) std::cout << amount.Signed() << " " << thing << "\n";
        auto show = [](const data::List& letters) {
            if (letters) std::cout << JSON::Stringify(letters) << "\n";
        };
        // All letters, from the first one on. They stay in the box.
        api.inbox().List(this, show, false, 0, 0);
    }

    const std::string _socialId;
    const int _amount;
    const std::string _thing, _reader;

    // What this device had before the server knew its social id.
    Dictionary _before = Dictionary::New();
};

// The SDK asks the app who this device is, and logs an error if nobody answers.
class Identity : public tavik::IdentityProvider {
public:
    std::string GetTAVIK() override { return engine::Device->UniqueId(); }
};
const engine::Register<Identity> identity("gs.tavik.TavikManager");
}

int main(int count, char** words) {
    if (count < 6) return ShowUsage(count, words, "notes_example DEVICE SOCIAL_ID AMOUNT THING READER [log]");
    // Names the folder of this device's files, before any of them is read.
    engine::Device->AppId = std::string("notes_") + words[1];
    if (count > 6) GS::Debug("gsLogging", Data::Obj("gs.backend", 0));
    auto descriptor = JSON::Parse<Dictionary>(R"({
        "gameId": "notes", "version": 2, "platform": "android", "appVersion": "1.0.0", "locale": "en_US", "store": "android",
        "http": {"url": "http://localhost:8080/gs/"},
        "di": {"gs.security.Authentication": "gs.security.HMACAuthentication"}
    })");
    descriptor.Set("deviceIdentifier", words[1]);
    Notes notes(words[2], std::atoi(words[3]), words[4], words[5]);
    GS::Init(descriptor, notes, [&] { notes.Open(); });
    engine::StartOptions options;
    options.Headless = true;
    int exitCode = engine::App->Run(options);
    // Writes the changes that Update was called for. Others are lost.
    GS::Reset();
    engine::ResetEngine();
    return exitCode;
}
