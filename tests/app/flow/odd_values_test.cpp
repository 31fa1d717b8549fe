#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/store/player_currency.h"
#include "backend/backend.h"
#include "backend/chat.h"
#include "backend/clan_life.h"
#include "backend/clans.h"
#include "backend/inhabitants.h"
#include "backend/samples.h"
#include "backend/shared_file.h"
#include "board/level/in_game_model.h"
#include "engine/base/record.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "services/environment.h"
#include "tests/support/mouse_test.h"
#include "tests/support/rounds.h"
#include "tests/support/told_chapters.h"
#include "ui/transition_manager.h"
#include "world/story_util.h"
#include <fstream>
#include <iterator>
#include <map>
#include <set>
#include <sstream>

using gs::data::Data, gs::data::Dictionary, gs::data::JSON, gs::data::List, gs::data::Value;

// Nothing from outside is trusted with the whole. Whatever a server answers or the device has stored may be missing, of
// another type, negative, huge or unknown, and costs only itself: somebody gets from the title into the world, opens all
// that can be opened there, wins a level and comes back, and has neither lost nor won more than usual.
//
// Nobody lists what there is to spoil. A first game notes each value in the server's answers, in the files of the device
// (the player's state is one of them) and in the configuration, which a server can change as a whole. So values that come
// later are tried as well. Each game then meets many odd values at once, since none may matter to the others. If it
// doesn't end well, halves of them are played until the one is found that spoils it.
//
// In the same way a stranger asks the server for odd things, which costs nobody else anything.
//
// Usually each place meets one of the odd values. SEED picks others, VALUES is how many each place gets, GAME how many a
// game does, and PLACE plays only with those whose names contain it:
//     PLACE=inventory VALUES=15 GAME=1 build/tests/flow_tests --gtest_filter='*OddValuesTest*'

namespace {

// Where a value stands: the file or the answer, and then the keys on the way to it. Indices and keys that are made up of
// ids or days are all "*".
using Place = std::vector<std::string>;

constexpr const char* StateFile = "gs.state.LocalState.mb";
constexpr const char* ConfigurationFile = "gs.configuration.DefaultConfiguration.mb";

std::string NameOf(const Place& place) {
    std::string text;
    for (auto& step : place) text += (text.empty() ? "" : "/") + step;
    return text;
}

std::string StepOf(std::string_view key) {
    constexpr std::size_t longName = 25;
    bool hasNumber = key.find_first_of("0123456789") != key.npos;
    bool isId = key.size() >= longName && key.find_first_of("_-") != key.npos;
    return hasNumber || isId ? "*" : std::string(key);
}

// Calls with each value below one, and the keys that lead there.
void Walk(const Value& value, Place& place, const std::function<void(const Value&)>& call) {
    call(value);
    auto enter = [&](const std::string& step, const Value& inner) {
        place.push_back(step);
        Walk(inner, place, call);
        place.pop_back();
    };
    if (auto dictionary = value.AsDictionary())
        for (auto [key, inner] : dictionary) enter(StepOf(key), inner);
    if (auto list = value.AsList())
        for (const Value& inner : list) enter("*", inner);
}

// A value as JSON, or empty for one that is missing, and where it is put.
struct Odd {
    Place place;
    std::string value;
};
constexpr const char* OddValues[] = {
    "",     "null", R"("odd")",      R"("")", "-1",  "-1e18", "1000000000000000000", "2147483648", "0.5",
    "true", "{}",   R"({"odd": 5})", "[]",    "[5]", "[null]"};

// Puts it in place of the first value that stands there. False if there is none.
bool Put(const Value& tree, std::span<const std::string> steps, const std::string& odd) {
    bool isLast = steps.size() == 1;
    if (auto dictionary = tree.AsDictionary())
        for (auto [key, inner] : dictionary) {
            if (StepOf(key) != steps[0]) continue;
            if (!isLast && !Put(inner, steps.subspan(1), odd)) continue;
            std::string name(key);
            if (isLast && odd.empty())
                dictionary.Remove(name);
            else if (isLast)
                dictionary.Set(name, JSON::Parse(odd));
            return true;
        }
    if (auto list = tree.AsList())
        for (std::size_t i = 0; i < list.Count(); i++) {
            if (!isLast && !Put(list[i], steps.subspan(1), odd)) continue;
            if (isLast && odd.empty())
                list.Truncate(i);
            else if (isLast)
                list.Set(i, JSON::Parse(odd));
            return true;
        }
    return false;
}

std::string TextOf(const std::string& path) {
    std::ifstream stream(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// The files of the device are JSON or MessagePack.
Value ReadFile(const std::string& path) {
    if (path.ends_with(".json")) return JSON::Parse(TextOf(path));
    auto& pack = gs::data::msgpack::MessagePack::Global();
    return pack.Read(TextOf(path), gs::data::msgpack::JSONValueTemplate::InstanceRaw());
}
void WriteFile(const std::string& path, const Value& value) {
    auto& pack = gs::data::msgpack::MessagePack::Global();
    bool isText = path.ends_with(".json");
    std::ofstream(path, std::ios::binary)
        << (isText ? JSON::Stringify(value) : pack.Write(value, gs::data::msgpack::JSONValueTemplate::InstanceRaw()));
}

// Gives each empty list and each missing section of a record one entry, so that all its fields have a place.
void Complete(void* value, const engine::Kind& kind) {
    if (kind.group == engine::Kind::Record)
        for (auto& field : engine::FieldsOf(kind)) Complete(static_cast<char*>(value) + field.offset, *field.kind);
    bool isList = kind.group == engine::Kind::List || kind.group == engine::Kind::Optional;
    if (!isList || kind.element->group == engine::Kind::Bool) return;
    if (!kind.items->Count(value)) kind.items->reset(value, 1);
    for (std::size_t i = 0; i < kind.items->Count(value); i++) Complete(kind.items->At(value, i), *kind.element);
}

// What nobody loses by playing on, nor gets much more of: everything below these keys of the player's state.
constexpr std::string_view belongings[] = {"inventory", "maxLevel", "progress", "OutfitUnlock", "story", "world_task"};

std::map<Place, Value> BelongingsIn(const Value& state) {
    std::map<Place, Value> found;
    std::function<void(const Value&, Place)> look = [&](const Value& value, const Place& place) {
        if (auto dictionary = value.AsDictionary())
            for (auto [key, inner] : dictionary) {
                Place next = place;
                next.emplace_back(key);
                look(inner, next);
            }
        // The sum of the free coins and the bought ones.
        else if (place != Place{"inventory", "coins"} &&
                 std::ranges::any_of(place, [](auto& step) { return std::ranges::count(belongings, step) > 0; }))
            found[place] = value;
    };
    look(state, {});
    return found;
}

class OddTest : public MouseTest {
protected:
    // ---------------------------------------------------------------- The server
    void StartWorld() {
        std::string samples = SourceDir("/backend"), own = folder + "/backend";
        std::filesystem::create_directories(own);
        backend::PlaceSamples(samples, own);
        world =
            std::make_unique<backend::Backend>(backend::Backend::Options{own, [] { return engine::Time->WallTime(); }});
        backend::Settle(world->Players(), backend::SharedFile(samples + "/inhabitants.json").Read());
        backend::ClanLife(world->Players(), backend::SharedFile(samples + "/clans.json").Read());
        StartServer([this](const backend::HttpQuestion& question) {
            auto answer = world->Answer(question);
            Spoil(question, answer);
            return answer;
        });
    }
    void Spoil(const backend::HttpQuestion& question, backend::HttpAnswer& answer) {
        std::string path = question.target.substr(0, question.target.find('?'));
        std::string name = path.substr(path.rfind('/') + 1);
        if (!answer.body.starts_with('{')) return;
        if (name == "aOp") name = Data::Opt<std::string>(JSON::Parse(question.body), "n");
        if (question.body.starts_with('{')) asked.Set(name, question.body);
        auto tree = JSON::Parse(answer.body);
        if (Spoil("answer " + name, tree)) answer.body = JSON::Stringify(tree);
    }

    // Notes what there is, and answers whether any of it is odd now.
    bool Spoil(const std::string& name, const Value& tree) {
        Place place{name};
        Walk(tree, place, [&](const Value&) { places.insert(place); });
        bool isOdd = false;
        for (auto& odd : odds)
            if (odd.place[0] == name) isOdd |= Put(tree, std::span(odd.place).subspan(1), odd.value);
        return isOdd;
    }

    // Another member of the clan asks for all that the game asks for, with each odd value in each place.
    void AskStrangely(const Dictionary& questions) {
        auto& players = world->Players();
        auto& stranger = players.SignIn("stranger");
        auto ask = [&](const std::string& name, const Dictionary& params) {
            try {
                if (auto* operation = backend::Operation::Find(name)) operation(stranger, params);
                if (auto* operation = backend::WideOperation::Find(name)) operation(stranger, params);
                if (auto* request = backend::Request::Find(name)) request(stranger, params);
            } catch (const std::exception&) {
                // The server refuses it.
            }
        };
        ask("clan.join", Data::Obj("id", std::string((*players.Shared("clans").begin()).key)));
        for (auto [name, body] : questions) {
            auto question = JSON::Parse(std::string(body.Text()));
            auto params = Data::Opt<Dictionary>(question, "p", question.AsDictionary());
            std::set<Place> inner;
            Place place;
            Walk(params, place, [&](const Value&) { inner.insert(place); });
            for (auto& each : inner)
                for (auto* odd : OddValues) {
                    auto changed = Data::Clone(params);
                    if (!each.empty() && Put(changed, each, odd)) ask(std::string(name), changed);
                }
        }
        players.Commit();
    }

    // ---------------------------------------------------------------- The player
    void ReachTitle() {
        engine::Time->SetStepped(true);
        engine::Device->IsMobile = true;
        auto environment = CreateLocalhostConfig();
        environment->GSAddress = Url() + "/gs/";
        environment->ChatAddress = Url() + "/chat/";
        environment->CrmAddress = environment->AnalyticsAddress = Url();
        environment->HasCompanion = false;
        ServiceManager::SetEnvironment(environment);
        LocalConfig::instance()->SkipFTUE = true;
        engine::LoadScene("GameMain");
        engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }, 30);
    }

    // Somebody who has played for a while and is in a clan, while all kinds of events run. The whole configuration has come
    // from the server.
    void MakePlayer() {
        StartWorld();
        ReachTitle();
        GameManager->PushState(std::make_shared<ActionFirstRun>());
        constexpr int chapter = 4;
        for (int told = 1; told < chapter; told++) TellChapter(told);
        TellChapter(chapter, 1);
        StoryUtil::SetPlayerChapter(chapter);
        PlayerState::SetMaxLevelCompleted(30);
        PlayerState::AddCoinCurrency(3000, false);
        PlayerState::AddLeaves(20);
        PlayerState::CleanAnimal("Lion", {}, true);
        for (auto* tutorial : {GameConst::TUTORIAL_WashFTUE_2, GameConst::TUTORIAL_PettingDripsLocationsFTUE,
                               GameConst::TUTORIAL_RosterFTUE_3, GameConst::TUTORIAL_RosterFTUE_4})
            PlayerState::TutorialCompleted(tutorial, true, false);
        engine::RunSeconds(3);
        auto& players = world->Players();
        auto* player = players.Find(ServiceManager::QuboClient().ClientId());
        auto clan = std::string((*players.Shared("clans").begin()).key);
        backend::Operation::Find("clan.join")(*player, Data::Obj("id", clan));
        auto members = backend::Inhabitants(players);
        std::erase_if(members, [&](auto& id) { return backend::ClanOf(players, id) != clan; });
        auto& friendly = *players.Find(members.at(0));
        backend::Operation::Find("gift.request")(friendly, Data::Obj("gid", clan, "type", "ROCKET:1"));
        auto score = Data::Obj("p", friendly.id, "l", 5, "s", 9000);
        backend::WriteLine(friendly, clan, Data::Obj("t", 4, "b", "", "u", friendly.id, "ut", "score", "ud", score),
                           friendly.id);
        for (auto* order : {"race 600", "challenge 600", "path 600", "letter"}) world->Command(order);
        engine::RunSeconds(3);
        Complete(&GameConfig::instance(), engine::KindOf<GameConfig>::kind);
        auto configuration = JSON::Parse(engine::WriteRecord(GameConfig::instance()));
        engine::App->Run({.Headless = true, .Frames = 0});
        std::string path = folder + "/kept/" + ConfigurationFile;
        auto file = ReadFile(path);
        Data::Set(file, "d.config", configuration);
        WriteFile(path, file);
        // The next start hears of a change.
        path = folder + "/backend" + backend::Configuration::FileName;
        file = ReadFile(path);
        Data::Set(file, "labels", Data::Arr("another"));
        Data::Set(file, "tree.Events.GoldGuise.Events[0].Cost", 301);
        WriteFile(path, file);
    }

    static bool IsFree() {
        return ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL &&
               !MenuManager->HasNonResidentMenu() && !TransitionManager::HasTransition();
    }
    static void Touch(const engine::Control& button) { engine::Input->Play("click " + Text(PlaceOf(button))); }
    static bool Touch(std::initializer_list<std::string_view> names) {
        auto buttons = ButtonsInReach();
        for (auto name : names)
            for (auto& button : buttons)
                if (button->Object().Name() == name) {
                    Touch(*button);
                    return true;
                }
        return false;
    }
    static void WinLevel() {
        for (auto& goal : BoardUtil::InGameModel()->GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
        auto shown = ShownSwap();
        engine::Input->Play(DragOf(shown ? *shown : BestSwap()));
    }
    static bool ReachWorldAgain() {
        // What opens by itself does so a moment later.
        constexpr float aMoment = 1.6f;
        for (int i = 0; i < 80; i++) {
            if (engine::RunUntil(IsFree, aMoment) && !engine::RunUntil([] { return !IsFree(); }, aMoment)) return true;
            auto buttons = ButtonsInReach();
            if (IsAwaitingMove())
                WinLevel();
            else if (i % 4 == 3)
                engine::Input->Play("key escape");
            else if (i % 4 == 2 && !buttons.empty())
                Touch(*buttons[std::size_t(i / 4) % buttons.size()]);
            else if (!Touch({"Decline", "Accept", "Okay", "ContinueButton", "Close", "Skip", "Back", "Collect", "Quit",
                             "Continue", "Pause", "Crate", "Touch", "Today", "Dim"}))
                engine::Input->Play("click 640 60");
        }
        return false;
    }

    // Answers what has kept the player from going on, or nothing.
    std::string PlayOn() {
        ReachTitle();
        auto play = [] { return Touch({"Play"}); };
        // News may lie over it.
        if (!engine::RunUntil(play, 15)) engine::Input->Play("key escape");
        if (!engine::RunUntil(play, 15)) return "The title doesn't open";
        if (!engine::RunUntil([] { return !IsOpen(GameConst::Menu_MainMenu); }, 30)) return "The title stays";
        if (!ReachWorldAgain()) return "The world isn't reached";
        std::vector<std::string> names;
        for (auto& button : ButtonsInReach()) names.emplace_back(button->Object().Name());
        std::erase(names, "Play");
        for (auto& name : names) {
            Touch({name});
            engine::RunSeconds(1.5f);
            if (!ReachWorldAgain()) return "Nothing leads back from " + name;
        }
        Touch({"Play"});
        if (!engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5)) return "No level opens";
        engine::RunSeconds(1.5f);
        Touch({"Play"});
        if (!engine::RunUntil([] { return IsAwaitingMove(); }, 40)) return "No level begins";
        engine::RunSeconds(0.5f);
        int won = PlayerState::MaxLevelCompleted();
        WinLevel();
        if (!engine::RunUntil([=] { return PlayerState::MaxLevelCompleted() > won; }, 60))
            return "A won level doesn't count";
        engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 60);
        return ReachWorldAgain() ? "" : "Nothing leads back from a level";
    }

    // ---------------------------------------------------------------- Games
    // Each has a process of its own, since some may end it.
    int Run(const std::string& in, const std::function<void()>& play) {
        // What it throws ends it, or it would go on with the next test.
        return Await(FolderTest::Launch([&]() noexcept {
            // On a busy machine a game of a few seconds can take a minute.
            constexpr unsigned patience = 240 * Stride;
            alarm(patience);
            folder = in;
            BeginAnew();
            engine::Log->SetOutput(false);
            play();
        }));
    }

    struct Game {
        // Empty when all went well.
        std::string fault;
        Value state;
        Dictionary asked;
        std::set<Place> places;
    };
    Game Play(const std::vector<Odd>& with, const Dictionary& strange = nullptr) {
        std::string at = folder + "/game";
        std::filesystem::remove_all(at);
        std::filesystem::copy(folder + "/player", at, std::filesystem::copy_options::recursive);
        int status = Run(at, [&] {
            odds = with;
            for (auto& entry : std::filesystem::directory_iterator(at + "/kept")) {
                auto path = entry.path();
                if (path.extension() != ".json" && path.extension() != ".mb") continue;
                auto tree = ReadFile(path);
                if (Spoil(path.filename(), tree)) WriteFile(path, tree);
            }
            StartWorld();
            if (strange) AskStrangely(strange);
            std::string fault;
            engine::Owner ear;
            // What an error has kept from being done is lost, too. A request whose answer can't be read has only failed,
            // and a piece of news or a notice that can't be read costs only itself.
            engine::Log->Listeners.Register(&ear, [&](const engine::LogLine& line) {
                bool isAnswer = line.text.starts_with("the callback of a request") ||
                                line.text.starts_with("an event of the server") ||
                                line.text.starts_with("the notice that has opened the app");
                if (line.kind == engine::LogKind::Exception && !isAnswer && fault.empty()) fault = line.text;
            });
            auto end = PlayOn();
            if (!end.empty()) fault = end + "\n" + Scene() + fault;
            List found = List::New();
            for (auto& place : places) {
                List steps = List::New();
                for (auto& step : place) steps.Add(step);
                found.Add(steps);
            }
            auto told = Data::Obj("fault", fault, "state", ServiceManager::QuboClient().State(), "places", found,
                                  "asked", asked);
            std::ofstream(at + "/told.json") << JSON::Stringify(told);
        });
        if (WIFSIGNALED(status)) return {WTERMSIG(status) == SIGALRM ? "The game hangs" : "The game crashes"};
        if (status || !std::filesystem::exists(at + "/told.json")) return {"The game ends"};
        auto told = JSON::Parse(TextOf(at + "/told.json"));
        Game game{Data::Get<std::string>(told, "fault"), *told.AsDictionary().Find("state"),
                  Data::Get<Dictionary>(told, "asked")};
        for (const Value& steps : Data::Get<List>(told, "places")) {
            Place place;
            for (const Value& step : steps.AsList()) place.emplace_back(step.Text());
            game.places.insert(place);
        }
        return game;
    }

    // What the player has lost or got without a reason, or nothing.
    std::string Losses(const Value& state, const std::vector<Odd>& with) const {
        // A won level, some presents and what a chest may hold.
        constexpr std::int64_t usual = 1000;
        std::string text;
        auto now = BelongingsIn(state);
        for (auto& [place, value] : BelongingsIn(before)) {
            auto& next = now[place];
            bool isNumber = value.IsInteger() && next.IsInteger();
            auto more = isNumber ? next.Signed() - value.Signed() : 0;
            if (isNumber ? more >= 0 && more < usual : JSON::Stringify(value) == JSON::Stringify(next)) continue;
            Place family{StateFile, "d", "s"};
            for (auto& step : place) family.push_back(StepOf(step));
            if (std::ranges::any_of(with, [&](auto& odd) { return IsNear(odd.place, family); })) continue;
            text += NameOf(place) + " was " + JSON::Stringify(value) + " and is " + JSON::Stringify(next) + "\n";
        }
        return text;
    }

    // Whether one lies in the other.
    static bool IsNear(const Place& a, const Place& b) {
        auto shared = long(std::min(a.size(), b.size()));
        return std::equal(a.begin(), a.begin() + shared, b.begin());
    }

    // Whether odd values there can be in the same game. A lost state comes back from a server that knows the device;
    // whoever has lost both begins anew.
    static bool MayMeet(const Place& a, const Place& b) {
        auto isDevice = [](const Place& place) { return place == Place{"preferences.json", "device.id"}; };
        auto isState = [](const Place& place) { return place[0] == StateFile && place.size() < 4; };
        return !IsNear(a, b) && !(isDevice(a) && isState(b)) && !(isState(a) && isDevice(b));
    }

    // Plays with odd values, and finds those that cost more than themselves. Answers whether there was one. What is left
    // of a game that didn't end well, when its first half did, needs no game of its own.
    bool Try(const std::vector<Odd>& with, bool isLeft = false) {
        std::string fault;
        if (!isLeft || with.size() == 1) {
            auto game = Play(with);
            fault = game.fault.empty() ? Losses(game.state, with) : game.fault;
            if (fault.empty()) return false;
        }
        if (with.size() > 1) {
            auto middle = with.begin() + long(with.size() / 2);
            bool isFound = Try({with.begin(), middle});
            isFound |= Try({middle, with.end()}, !isFound);
            if (isFound || isLeft) return isFound;
        }
        std::string text;
        for (auto& odd : with) text += NameOf(odd.place) + " = " + (odd.value.empty() ? "missing" : odd.value) + "\n";
        ADD_FAILURE() << text << fault;
        return true;
    }

    // Makes the player, and plays once as usual.
    void Prepare() {
        ASSERT_EQ(Run(folder + "/player", [this] { MakePlayer(); }), 0);
        before = Data::Get<Dictionary>(ReadFile(folder + "/player/kept/" + StateFile), "d.s");
        usual = Play({});
        ASSERT_EQ(usual.fault + Losses(usual.state, {}), "");
    }

    std::unique_ptr<backend::Backend> world;
    std::vector<Odd> odds;
    std::set<Place> places;

    // The last request of each kind.
    Dictionary asked = Dictionary::New();

    // The player's state before each game.
    Value before;

    Game usual;
};

constexpr int Shards = 4;
class OddValuesTest : public OddTest, public testing::WithParamInterface<int> {};

TEST_P(OddValuesTest, CostOnlyThemselves) {
    Prepare();
    // Drawn from their names, so that a new place changes nothing for the others.
    auto draw = [seed = std::to_string(Setting("SEED", 1))](const std::string& name) {
        return std::hash<std::string>()(name + seed);
    };
    const char* wanted = std::getenv("PLACE");
    std::map<std::size_t, Odd> all;
    for (auto& place : usual.places) {
        auto name = NameOf(place);
        if (place.size() < 2 || (wanted && name.find(wanted) == name.npos)) continue;
        std::map<std::size_t, std::string> values;
        for (auto* value : OddValues) values[draw(name + value)] = value;
        auto value = values.begin();
        for (int i = Setting("VALUES", 1); i > 0 && value != values.end(); i--, value++)
            all[value->first] = {place, value->second};
    }
    std::vector<Odd> left;
    for (auto& [drawn, odd] : all)
        if (drawn / 7 % (Shards * Stride) == std::size_t(GetParam())) left.push_back(odd);
    while (!left.empty()) {
        std::vector<Odd> next, others;
        for (auto& odd : left) {
            bool isFree = next.size() < std::size_t(Setting("GAME", 60)) &&
                          std::ranges::all_of(next, [&](auto& other) { return MayMeet(odd.place, other.place); });
            (isFree ? next : others).push_back(odd);
        }
        Try(next);
        left = std::move(others);
    }
}

TEST_F(OddTest, StrangeRequestsCostNobodyElse) {
    Prepare();
    auto game = Play({}, usual.asked);
    EXPECT_EQ(game.fault + Losses(game.state, {}), "");
}

INSTANTIATE_TEST_SUITE_P(Quarters, OddValuesTest, testing::Range(0, Shards));
}
