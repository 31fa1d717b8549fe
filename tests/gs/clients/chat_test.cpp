/*
 * Runs several chat clients against the test server and checks that the people in a channel hear
 * its lines once and in order while answers get lost, polls fail and apps end. What a person says
 * goes to the server, comes back through polls as a Received event and ends in `heard`, which can
 * be compared with LinesIn, the server's own record. A Person outlives its client: `heard` and
 * `last` stay when the instance is killed, and the next connection goes on from there. The
 * channels bear the names of clans, so the fixture writes people into these clans before their
 * clients start.
 */
#include "backend/chat.h"
#include "gs/clients/chat/chat_manager.h"
#include "gs/clients/display/display_manager.h"
#include "gs/clients/gifting/gifting.h"
#include "gs/core/events.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/clients/clients_test.h"
#include "tests/gs/sdk_lines.h"
#include "tests/support/allocations.h"
#include "tests/support/rounds.h"
#include <map>
#include <random>

using namespace gs;
using chat::ChatMessage, chat::ChatMessageType;

namespace {

// Somebody with a device, who stays in a channel as the game does: signs in, connects, and does so again after a failure.
class Person : public engine::Owner {
public:
    Person(std::string name, std::string channel) : name(std::move(name)), channel(std::move(channel)) {}

    // The name is both the device identifier and the name of the instance, so Api() finds this
    // person's client among several. The chat opens when the client reports that it is ready. Also
    // called after a kill, and then Join continues after `last`.
    void Start(data::Dictionary descriptor) {
        descriptor.Set("deviceIdentifier", name);
        GS::Init(
            descriptor, this, [this] { Open(); }, name);
    }
    // Dereferenced at once, so the instance has to exist: not before Start, and not between
    // KillInstance and the next Start.
    Client& Api() { return *GS::GetAPI(name); }
    chat::ChatManager& Chat() { return Api().ChatManager(); }

    // Waits up to 60 seconds for a connection and then sends in either case.
    void Say(const std::string& text) {
        engine::RunUntil([&] { return Chat().IsConnected(); }, 60);
        Chat().Send(*Chat().CreateMessage(ChatMessageType::TEXT, text));
    }
    // `last` and `heard` belong to the old channel. They are reset before Join, since with the old
    // number the new connection would skip the first lines of the other channel.
    void Move(const std::string& other) {
        Chat().Disconnect();
        channel = other;
        last = 0;
        heard.clear();
        Join();
    }

    const std::string name;
    std::string channel;

    // What has come in this channel, and the number of the last line.
    std::vector<std::string> heard;
    // Handed to Connect, which continues after it. The first line has number 1, so 0 asks for
    // everything.
    int last = 0;

    std::vector<std::string> errors;

private:
    void Open() {
        Chat().Received.Register(this, [this](const chat::ChatEventArgs& event) {
            for (auto& line : event.Messages) heard.push_back(line.Name + ": " + line.Body);
            last = event.LastMessage;
        });
        // After a failed line or poll the manager can still be connected and carries on by itself.
        // Joining again is for a lost connection, and the pause of a second keeps a failing server
        // from being asked without end.
        Chat().Error.Register(this, [this](const chat::ChatEventArgs& event) {
            errors.push_back(event.Error);
            if (!Chat().IsConnected()) engine::After(this, 1, [this] { Join(); });
        });
        Join();
    }
    void Join() {
        // Takes either outcome, the result or the error, so a failed change of name keeps nobody
        // out. The channel and the number are read when the answer comes, not when Join is called.
        auto connect = [this](const auto&) { Chat().Connect(channel, last); };
        Api().DisplayManager().ChangeDisplay(name, {}, nullptr, this, connect, connect);
    }
};

class ChatTest : public ClientsTest {
protected:
    // The body runs before the members are destroyed, so the instances are reset while the people
    // who own their handlers still exist.
    ~ChatTest() override { GS::Reset(); }

    // Everybody is in both clans, which the server itself would never allow.
    Person& Join(const std::string& name, const std::string& channel) {
        auto clans = world->Players().Shared("clans");
        for (const char* clan : {"apples", "pears"}) {
            if (!clans.Has(clan))
                clans.Set(clan, Data::Obj("v", 1, "deltas", Data::Arr(), "d", Data::Obj("players", Data::Obj())));
            // Written straight into the server's record, and before the client starts, so that its
            // first connect finds a member. A clan that exists is kept, with those who joined
            // earlier.
            Data::Get<data::Dictionary>(*clans.Find(clan), "d.players").Set(PlayerOf(name), Data::Obj("rank", 3));
        }
        // The vector may move its pointers when it grows, but the people stay where they are, so
        // the references returned earlier remain valid.
        people.push_back(std::make_unique<Person>(name, channel));
        people.back()->Start(Descriptor());
        return *people.back();
    }

    // The app ends without a last write, and is started again.
    void Kill(Person& person) {
        // What the person has heard is kept, so a line that comes twice after the restart shows up
        // as a duplicate.
        KillInstance(person.name);
        person.Start(Descriptor());
    }

    // The lines of a channel as the server has them.
    std::vector<std::string> LinesIn(const std::string& channel) {
        // Built in the form "name: text", as in Person::heard, so the two can be compared
        // directly.
        std::vector<std::string> lines;
        auto known = backend::ChannelOf(world->Players(), channel);
        for (const data::Value& entry : Data::Get<data::List>(known, "lines"))
            lines.push_back(Data::Get<std::string>(entry, "line.n") + ": " + Data::Get<std::string>(entry, "line.b"));
        return lines;
    }

    // Waits until everybody has heard what was said in each channel, or for as long as retries can take.
    void WaitForAll(const std::map<std::string, std::set<std::string>>& said) {
        // Compares numbers only; the callers check the content. `at` throws for a channel without
        // an entry, so something must have been said wherever somebody is.
        auto isComplete = [&](auto& person) { return person->heard.size() == said.at(person->channel).size(); };
        engine::RunUntil([&] { return std::ranges::all_of(people, isComplete); }, 900);
    }

    // How many polls the server holds back now.
    int OpenPolls() { return server->Withheld(); }

    std::vector<std::unique_ptr<Person>> people;
};

TEST_F(ChatTest, EachLineArrivesOnceWhateverGetsLost) {
    // A fixed seed gives the same sequence in each run, so a failure can be repeated.
    std::mt19937 chance(7);
    auto Loses = [&] { return chance() % 5 == 0; };
    Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
        // A poll is answered later, through a function. The wrapper holds a copy of the old one,
        // because it takes that one's place.
        if (answer.later)
            answer.later = [later = answer.later, Loses] {
                // The chance is drawn when there is an answer. Drawing each time the waiting poll
                // is looked at would let the sequence depend on the number of looks.
                auto ready = later();
                if (ready && Loses()) ready->manner = backend::HttpAnswer::Lost;
                return ready;
            };
        else if (Loses())
            answer.manner = backend::HttpAnswer::Lost;
    };
    Person& ann = Join("ann", "apples");
    Person& bob = Join("bob", "apples");
    Person& cai = Join("cai", "pears");
    std::map<std::string, std::set<std::string>> said;
    for (int i = 0; i < 300; i++) {
        Person& speaker = *people[chance() % 3];
        // The number makes each line unique, so a set is enough to remember what was said.
        std::string text = std::to_string(i);
        speaker.Say(text);
        said[speaker.channel].insert(speaker.name + ": " + text);
        if (i == 150) {
            // This line fails while its writer moves on. All others have arrived.
            auto losses = std::exchange(Disturb, nullptr);
            WaitForAll(said);
            Disturb = losses;
            world->Command("status 500 send");
            // Not entered in `said`, because it belongs to apples while bob goes to pears. It
            // waits in his client until he comes back at the end.
            bob.Say("left behind");
            bob.Move("pears");
        }
        engine::RunSeconds(float(chance() % 1000) / 1000);
        if (i == 100 || i == 200) {
            // Gives what was said time to get through, as a kill allows no last write.
            engine::RunSeconds(7);
            Kill(i == 100 ? ann : cai);
        }
    }
    Disturb = nullptr;
    WaitForAll(said);
    // Duplicates that come late would still be noticed.
    engine::RunSeconds(30);
    for (auto& person : people) {
        auto lines = LinesIn(person->channel);
        EXPECT_EQ(person->heard, lines) << person->name;
        // A copy to cross off from. erase gives 1 for the first occurrence and 0 for a repeated or
        // foreign line, and whatever remains at the end was lost.
        auto unsaid = said[person->channel];
        for (auto& line : lines) EXPECT_EQ(unsaid.erase(line), 1u) << line;
        EXPECT_EQ(unsaid, std::set<std::string>());
    }
    // A server may name the session in each of its answers.
    Disturb = [](const std::string& name, backend::HttpAnswer& answer) {
        // Move disconnects and connects again at once, so this answer can arrive while the new
        // connection is being made. The session it names must not replace the new one.
        if (name == "disconnect") answer.headers.emplace_back("X-GS-SessionId", "over-0");
    };
    bob.Move("apples");
    engine::RunSeconds(30);
    EXPECT_EQ(std::ranges::count(ann.heard, "bob: left behind"), 1) << "it was still waiting for its channel";
    EXPECT_EQ(bob.heard, ann.heard);
}

TEST_F(ChatTest, FailedLinesOpenNoFurtherPolls) {
    Person& ann = Join("ann", "apples");
    engine::RunSeconds(3);
    ASSERT_EQ(OpenPolls(), 1);
    // Ten sends fail, and each gives one error.
    world->Command("status 500 send x10");
    for (int i = 0; i < 10; i++) {
        ann.Say(std::to_string(i));
        engine::RunSeconds(0.1f);
    }
    EXPECT_EQ(ann.errors.size(), 10u);
    EXPECT_EQ(ann.errors.front(), "500 - Unknown");
    engine::RunSeconds(600);
    // If each failure had opened another poll, there would be up to 1 + 10 = 11 of them.
    EXPECT_EQ(OpenPolls(), 1);
    EXPECT_EQ(ann.heard.size(), 10u);
}

TEST_F(ChatTest, FailedPollsComeAgainLaterEachTime) {
    std::vector<double> times;
    Disturb = [&](const std::string& name, backend::HttpAnswer&) {
        if (name == "poll") times.push_back(engine::Time->RealTime());
    };
    Join("ann", "apples");
    world->Command("status 500 poll x*");
    engine::RunSeconds(3000);
    // Even with the longest pauses the sixth poll comes by about second 15 + 30 + 60 + 120 + 240 =
    // 465 and the ninth by about 1365.
    ASSERT_GT(times.size(), 8u);
    // The limits for the pause double each time: 5 to 15 seconds, then 10 to 30, 20 to 60, 40 to
    // 120, 80 to 240, and from then on 150 to 300. The half second allows for frames and the way
    // to the server.
    double low = 5, high = 15;
    for (std::size_t i = 1; i < times.size(); i++) {
        double pause = times[i] - times[i - 1];
        EXPECT_TRUE(pause >= low && pause <= high + 0.5) << i << ": " << pause;
        low = std::min(low * 2, 150.);
        high = std::min(high * 2, 300.);
    }
}

TEST_F(ChatTest, WhoWritesAfterALongOutageHearsTheOthersAtOnce) {
    Person& ann = Join("ann", "apples");
    world->Command("status 500 poll x*");
    // By now the pauses between polls are far longer than the 2 seconds allowed below, so the line
    // can't arrive in time by mere waiting.
    engine::RunSeconds(400);
    world->Command("mend");
    ann.Say("hello");
    engine::RunSeconds(2);
    EXPECT_EQ(ann.heard, std::vector<std::string>{"ann: hello"});
}

TEST_F(ChatTest, WhoHasANetworkAgainHearsTheOthersAtOnce) {
    Person &ann = Join("ann", "apples"), &bob = Join("bob", "apples");
    world->Command("status 500 poll x*");
    engine::RunSeconds(400);
    world->Command("mend");
    // Ann says nothing herself, so it must be this event that ends her pause.
    ann.Api().FireGameEvent(GSEvent::NETWORK_AVAILABLE);
    bob.Say("hello");
    engine::RunSeconds(2);
    EXPECT_EQ(ann.heard, std::vector<std::string>{"bob: hello"});
}

TEST_F(ChatTest, ABrokenAnswerAtTheBeginningSilencesNobody) {
    // Has to come before Join, since the person connects as soon as the client is ready.
    world->Command("broken connect");
    Person& ann = Join("ann", "apples");
    ann.Say("hello");
    engine::RunSeconds(10);
    EXPECT_EQ(ann.heard, std::vector<std::string>{"ann: hello"});
}

TEST_F(ChatTest, WhatIsSaidBeforeTheConnectionStandsComesLater) {
    Person& ann = Join("ann", "apples");
    Person& bob = Join("bob", "apples");
    engine::RunSeconds(3);
    bob.Chat().Disconnect();
    ASSERT_TRUE(bob.Chat().Connect("apples", 0));
    // No time has passed since Connect, so its answer is still out when this request and the line
    // are handed over.
    bob.Chat().GetMessages(1, 5);
    bob.Chat().Send(*bob.Chat().CreateMessage(ChatMessageType::TEXT, "too early"));
    engine::RunSeconds(3);
    EXPECT_TRUE(bob.Chat().IsConnected());
    EXPECT_EQ(ann.heard, std::vector<std::string>{"bob: too early"});
}

TEST_F(ChatTest, AskingForLinesThatDontExistYetLosesNone) {
    Person& ann = Join("ann", "apples");
    Person& bob = Join("bob", "apples");
    bob.Say("one");
    engine::RunSeconds(3);
    // The channel has one line. If the empty answer moved the position to 100, the lines from 2 on
    // would be skipped.
    ann.Chat().GetMessages(100, 50);
    engine::RunSeconds(1);
    EXPECT_EQ(ann.last, 1);
    EXPECT_EQ(ann.Chat().LastMessage(), 1);
}

TEST_F(ChatTest, OlderFilesOfTheServerSilenceNobody) {
    Person& ann = Join("ann", "apples");
    Person& bob = Join("bob", "apples");
    auto channel = backend::ChannelOf(world->Players(), "apples");
    bob.Say("one");
    engine::RunSeconds(3);
    // A copy from the time when the channel held one line.
    auto older = Data::Clone(channel);
    for (auto* text : {"two", "three"}) bob.Say(text);
    engine::RunSeconds(3);
    // Puts the old content over the live record, so the server is back at one line while the
    // clients have heard three. The next line must reach them although its number may be one they
    // have passed.
    Data::AddAll(channel, older);
    engine::RunSeconds(3);
    bob.Say("four");
    engine::RunSeconds(3);
    EXPECT_EQ(ann.heard, (std::vector<std::string>{"bob: one", "bob: two", "bob: three", "bob: four"}));
}

// After a long absence there is more to read than clients take at once.
TEST_F(ChatTest, ALongChatComesInPages) {
    auto lines = data::List::New();
    for (int i = 1; i <= 1000; i++) {
        std::string text = std::to_string(i) + std::string(i == 500 ? 2'000'000 : 3000, '.');
        lines.Add(Data::Obj("origin", std::to_string(i), "line", Data::Obj("t", 1, "n", "cai", "b", text)));
    }
    // An earlier version has kept them.
    world->Players().Shared("channels").Set("apples", Data::Obj("last", 1000, "lines", lines));
    world->Players().SaveShared("channels");
    Person& ann = Join("ann", "apples");
    engine::RunUntil([&] { return ann.last == 1000; }, 30);
    EXPECT_EQ(ann.errors, std::vector<std::string>());
    EXPECT_EQ(ann.heard.size(), 999u) << "all but the one that nobody could read";
    ann.Say("new");
    engine::RunSeconds(3);
    // The server begins anew from its files, so the line must have been saved.
    StartBackend();
    EXPECT_EQ(LinesIn("apples").back(), "ann: new");
}

// What this process allocates from the moment on when the network is at rest, to the end of each frame. So the server,
// which lives here too, doesn't count.
std::int64_t atRest = 0, allocatedInFrames = 0;
// These two steps run in each frame of the other tests too, so the sum has to be set to 0 before a
// measurement.
const engine::FrameStep beginning(engine::Phase::Input, 1, [] { atRest = allocations::Count(); });
const engine::FrameStep ending(engine::Phase::SceneChange, 1000,
                               [] { allocatedInFrames += allocations::Count() - atRest; });

TEST_F(ChatTest, AnIdleHourTakesSixtyPolls) {
    // Rounds may shorten the test. The expected number of polls is taken from the same value and
    // follows.
    constexpr int minutes = Rounds(60);
    int polls = 0, mostOpen = 0;
    Disturb = [&](const std::string& name, backend::HttpAnswer&) { polls += name == "poll"; };
    Join("ann", "apples");
    engine::RunSeconds(30);
    polls = 0;
    // Looks once a second, so that polls which overlap for a while are noticed.
    for (int second = 0; second < minutes * 60; second++) {
        engine::RunSeconds(1);
        mostOpen = std::max(mostOpen, OpenPolls());
    }
    EXPECT_EQ(polls, minutes);
    EXPECT_EQ(mostOpen, 1);

    // No answer is due in these seconds.
    polls = 0;
    // The measurement begins 30 seconds and some whole minutes after joining. With a poll each
    // minute that is halfway between two, and the check of `polls` confirms it.
    allocatedInFrames = 0;
    engine::RunSeconds(10);
    EXPECT_EQ(polls, 0);
    EXPECT_EQ(allocatedInFrames, 0);
}

TEST_F(ChatTest, NobodySpeaksAsSomebodyElse) {
    Person& ann = Join("ann", "apples");
    Person& bob = Join("bob", "apples");
    engine::RunSeconds(3);
    auto line = *bob.Chat().CreateMessage(ChatMessageType::TEXT, "I am Ann");
    // The sender can write what it likes here. The server puts in the name it knows, so ann hears
    // "bob".
    line.Name = "ann";
    line.Source = "system";
    bob.Chat().Send(line);
    int rejected = 0;
    bob.Chat().Rejected.Register(this, [&] { rejected++; });
    // Players may not send this type themselves, so it is rejected, while the forged line above is
    // merely corrected.
    bob.Chat().Send(*bob.Chat().CreateMessage(ChatMessageType::CLAN_KICK, ""));
    engine::RunSeconds(2);
    EXPECT_EQ(ann.heard, std::vector<std::string>{"bob: I am Ann"});
    EXPECT_EQ(rejected, 1);

    // Friends know the client id.
    auto stranger = engine::HttpRequest::Post(Url() + "/chat/connect", R"({"d":"apples","l":-1})");
    // Sent past the client, with ann's id but without a session of hers.
    stranger->SetHeader("X-GS-UserId", *ann.Api().ClientId());
    stranger->Send();
    engine::RunSeconds(1);
    EXPECT_EQ(stranger->Status(), 403);
}

TEST_F(ChatTest, WhoWasSentAwayHearsNothingMore) {
    Person& ann = Join("ann", "apples");
    Person& bob = Join("bob", "apples");
    engine::RunSeconds(3);
    ASSERT_EQ(OpenPolls(), 2);
    auto clan = world->Players().Shared("clans").Find("apples")->AsDictionary();
    // Bob's poll is already open and was allowed when it came. So membership has to count when the
    // answer is given, not just when it is asked for.
    Data::Get<data::Dictionary>(clan, "d.players").Remove(PlayerOf("bob"));
    ann.Say("He was odd");
    engine::RunSeconds(3);
    EXPECT_EQ(ann.heard.size(), 1u);
    EXPECT_TRUE(bob.heard.empty());
}

TEST_F(ChatTest, TheLogShowsNothingOfWhatIsSaid) {
    GS::Debug("gsLogging", true);
    LogLines log;
    std::string session;
    Disturb = [&](const std::string& name, backend::HttpAnswer& answer) {
        if (name == "connect") session = answer.headers.at(0).second;
    };
    Person& ann = Join("ann", "apples");
    ann.Say("nobody else's business");
    engine::RunSeconds(2);
    GS::Debug("gsLogging", nullptr);
    EXPECT_EQ(ann.heard.size(), 1u);
    int lines = 0;
    for (auto& line : log.Take()) {
        // The number of chat lines shows that the chat was really being logged.
        lines += line.find("gs.chat") != line.npos;
        // The part before the dash is enough, so an abbreviated session would be found too.
        for (const std::string& secret : {session.substr(0, session.find('-')), std::string("business")})
            EXPECT_EQ(line.find(secret), line.npos) << line;
    }
    EXPECT_GT(lines, 5);
}

TEST_F(ChatTest, WithoutAChannelOrAServerNothingIsSent) {
    auto descriptor = Descriptor();
    descriptor.Remove("chat");
    ConnectedTest::Start(descriptor);
    SDKLines log;
    auto& manager = Api().ChatManager();
    std::string error;
    manager.Error.Register(this, [&](const chat::ChatEventArgs& event) { error = event.Error; });
    auto line = *manager.CreateMessage(ChatMessageType::TEXT, "");
    line.Timestamp = 1;
    line.Name = "Ann";
    // The time and the name are set by hand to make the text predictable. A source that isn't set
    // is written as null.
    EXPECT_EQ(JSON::Stringify(line.ToDictionary()), R"({"ts":1,"t":1,"s":null,"n":"Ann","d":"garden.","b":""})");
    manager.Send(line);
    EXPECT_EQ(log.Take(), "Send() needs a channel\n");
    // True says that the attempt has begun. Its failure comes later, through the Error event.
    EXPECT_TRUE(manager.Connect("apples", -1));
    engine::RunSeconds(1);
    EXPECT_EQ(error, "Connection error: ConnectFailure - No connectivity.");
    EXPECT_FALSE(manager.IsConnected());
}

TEST_F(ChatTest, AGiftHasOneGiverHoweverManyAnswersGetLost) {
    Person& ann = Join("ann", "apples");
    Person& bob = Join("bob", "apples");
    Person& cai = Join("cai", "apples");
    engine::RunSeconds(3);
    std::string request;
    ann.Chat().Received.Register(this, [&](const chat::ChatEventArgs& event) {
        for (auto& line : event.Messages)
            if (line.Tag == ChatMessageType::GIFT_REQUEST) request += line.Request;
    });
    // Does a step, loses the answer, and does the step again.
    auto Twice = [&](Person& person, const char* operation, auto call) {
        std::string results;
        for (bool isLost : {true, false}) {
            // The first round gives "no", although the server has done the step. The second must
            // be recognized as the same step and give "yes", hence "no yes ".
            if (isLost) world->Command(std::string("lose ") + operation);
            call(person.Api().Gifting(),
                 [&](bool success, const data::Dictionary&) { results += success ? "yes " : "no "; });
            engine::RunSeconds(3);
        }
        return results;
    };
    EXPECT_EQ(Twice(ann, "gift.request",
                    [&](auto& gifts, auto told) { gifts.Request("apples", "apple", nullptr, this, told); }),
              "no yes ");
    // The handler appends, so a second line in the chat would make this 24.
    EXPECT_EQ(request.size(), 12u) << "one line asks for it";
    // Refers to `request`, which is filled by the time this is called.
    auto Give = [&](auto& gifts, auto told) { gifts.Fulfill("apples", request, this, told); };
    EXPECT_EQ(Twice(bob, "gift.fulfill", Give), "no yes ");
    // The gift has to be in the files before the server starts again, because the next check
    // relies on them.
    world->Players().SaveShared("clans");
    world->Command("mend");
    StartBackend();
    // There is no operation of this name, so no answer is lost and both refusals arrive.
    EXPECT_EQ(Twice(cai, "nothing", Give), "no no ") << "somebody else was faster, also for a server that starts anew";
    // The next request signs in again.
    EXPECT_EQ(Twice(ann, "nothing", [&](auto& gifts, auto told) { gifts.GetItems("apples", this, told); }), "yes yes ");
    // Accepting succeeds when repeated too, since it is still the same player who accepts.
    EXPECT_EQ(Twice(ann, "gift.accept", [&](auto& gifts, auto told) { gifts.Accept("apples", request, this, told); }),
              "no yes ");
}
}
