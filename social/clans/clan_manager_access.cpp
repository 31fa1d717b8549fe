/*
 * Turns the SDK's clans into the game's ClanModel records, and the game's wishes into SDK requests
 * whose failures become ClanError values. The player's own clan is built on demand: SDK events
 * only mark it stale and raise MyClanUpdatedEvent, and the next Clan() makes a new model and
 * follows its players' display data. Searches and fetches also keep the SDK objects in
 * _trackedClans, where Join finds them later, so a clan must be looked up before it can be joined.
 * Founding and joining may fail without a clear refusal; then the server is asked what holds
 * before the callback hears the result.
 */
#include "social/clans/clan_manager_access.h"
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "core/log/log.h"
#include "core/util/read_field.h"
#include "engine/base/text.h"
#include "engine/render/text/one_row.h"
#include "gs/clients/clan/clan_error.h"
#include "gs/data/data.h"
#include "gs/data/text.h"
#include "services/service_manager.h"
#include "services/social/player_display_data_tracker.h"

using gs::data::Data, gs::data::Dictionary, gs::data::Value;

static constexpr auto FILTER_PERMS = "d.joinPermission = 0";
static constexpr auto DEFAULT_ORDER = "poly_length(d.players) desc";
static constexpr auto PLAYERDATA_MAXLEVEL = "maxLevel", PLAYERDATA_WEIGHT1 = "weight1";

// ---------------------------------------------------------------------- Records

static std::shared_ptr<ClanPlayerModel> PlayerOf(std::string_view id, const Value& entry, const std::string& clanId) {
    auto player = std::make_shared<ClanPlayerModel>(clanId, std::string(id));
    auto fields = entry.AsDictionary();
    // An entry that isn't a dictionary still gives a player with its ids, but one that isn't
    // marked active and has no level read.
    if (!fields) return player;
    player->Active = true;
    // Capped at what this game can play: with 300 playable levels, a stored 320 counts as 300, in
    // the clan's average as well.
    player->MaxLevel = std::min(GameConfig::MaxPlayableLevel(), CGUtil::ReadField<int>(fields, PLAYERDATA_MAXLEVEL));
    // An empty clan id stands for somebody who only wants to join. Such a player has no joining
    // time and no rank to read.
    if (clanId.empty()) return player;
    player->JoinedTime = CGUtil::ReadField<std::int64_t>(fields, "joinedAt");
    player->Rank = ClanRank(CGUtil::ReadField<int>(fields, "rank", int(ClanRank::Member)));
    return player;
}

// The SDK throws at what the server has left out or written wrongly. That may cost neither a search nor the own clan.
template <class T> static T Read(const gs::clan::Clan& clan, T (gs::clan::Clan::*field)() const) {
    try {
        return (clan.*field)();
    } catch (const gs::Error&) {
        // An empty text, a zero or a null dictionary, which the caller then takes like a value
        // that was sent.
        return T();
    }
}
// Never gives a null dictionary, so callers can loop over the result or call Has on it without a
// check.
static Dictionary ReadPlayers(const gs::clan::Clan& clan, Dictionary (gs::clan::Clan::*field)() const) {
    auto players = Read(clan, field);
    return players ? players : Dictionary::New();
}

static std::shared_ptr<ClanModel> ModelOf(const gs::clan::Clan& clan) {
    using gs::clan::Clan;
    // As long as what can be typed in NoClanMenu.template.
    constexpr int longestName = 24, longestMotto = 48;
    auto model = std::make_shared<ClanModel>(clan.id(), engine::InOneRow(Read(clan, &Clan::displayName), longestName));
    model->Badge = Read(clan, &Clan::displayImage);
    model->Motto = engine::InOneRow(Read(clan, &Clan::motto), longestMotto);
    model->Language = Read(clan, &Clan::language);
    model->Region = ClanRegion(Read(clan, &Clan::region));
    model->JoinPermissions = ClanJoinPermission(Read(clan, &Clan::joinPermission));
    model->CreationTimeUTC = Read(clan, &Clan::createdAt);
    // 64 bits wide, while the levels that are added are plain ints.
    std::int64_t levels = 0;
    for (auto [id, entry] : ReadPlayers(clan, &Clan::players)) {
        auto player = PlayerOf(id, entry, clan.id());
        levels += player->MaxLevel;
        model->ClanPlayers[std::string(id)] = player;
    }
    // The empty clan id makes PlayerOf leave out rank and joining time. These players don't count
    // in the average level.
    for (auto [id, entry] : ReadPlayers(clan, &Clan::pending))
        model->PendingPlayers[std::string(id)] = PlayerOf(id, entry, "");
    // Levels 10, 20 and 40 give 70 / 3, about 23.3. Without members the model keeps its own
    // default, and nothing is divided by zero.
    if (!model->ClanPlayers.empty()) model->AverageLevel = float(levels) / float(model->ClanPlayers.size());
    return model;
}

// Used for founding and for changing alike. A change sends the whole document, not just the
// differences, so the model that is passed must be complete: an empty motto is sent as an empty
// motto. Only an empty language is left out.
static Dictionary convertFromModel(const ClanModel& model) {
    auto document = Data::Obj("image", model.Badge, "name", model.ClanName, "motto", model.Motto, "description", "");
    if (!model.Language.empty()) document.Set("language", model.Language);
    document.Set("region", int(model.Region));
    document.Set("joinPermission", int(model.JoinPermissions));
    document.Set("visibility", int(gs::clan::Visibility::Public));
    return document;
}

// What the clan is told of this player on joining and on each update. PlayerOf reads the level
// back under the same key, so both must use the constant.
static Dictionary playerData() {
    return Data::Obj(PLAYERDATA_MAXLEVEL, PlayerState::MaxLevelCompleted(), PLAYERDATA_WEIGHT1,
                     PlayerState::LifetimeLeaves());
}

// ---------------------------------------------------------------------- The player's clan

ClanManagerAccess::ClanManagerAccess(gs::clan::ClanManager& clanManager) : _clanManager(&clanManager) { Enable(); }

// Serves the constructor too, where nothing has been swapped and _clanManager is already the real
// one. After Disable it first puts the real manager back, so that the handlers are registered
// there.
void ClanManagerAccess::Enable() {
    if (_swappedClanManager) _clanManager = std::exchange(_swappedClanManager, nullptr);
    // Without a model the next Clan() builds one, whatever _isStale says.
    _clanModel = nullptr;
    _clanManager->OnConnect.Register(this, &ClanManagerAccess::OnConnect);
    _clanManager->OnDisconnect.Register(this, &ClanManagerAccess::OnDisconnect);
    _clanManager->OnSyncSuccess.Register(this, &ClanManagerAccess::OnSynced);
    _clanManager->OnSyncFail.Register(this, &ClanManagerAccess::OnSynced);
    HookClan();
}
// Puts _noClans in the place of the real manager, so that the other methods can go on using
// _clanManager without asking whether clans are switched on.
void ClanManagerAccess::Disable() {
    if (_swappedClanManager)
        return Log::Warning("ClanManagerAccess",
                            "Clan was already in a disabled state, and you are trying to disable it again");
    // The handlers have to go before the swap; afterwards _clanManager is no longer the object
    // they were registered with.
    _clanManager->OnConnect.UnRegister(this, &ClanManagerAccess::OnConnect);
    _clanManager->OnDisconnect.UnRegister(this, &ClanManagerAccess::OnDisconnect);
    _clanManager->OnSyncSuccess.UnRegister(this, &ClanManagerAccess::OnSynced);
    _clanManager->OnSyncFail.UnRegister(this, &ClanManagerAccess::OnSynced);
    _swappedClanManager = std::exchange(_clanManager, &_noClans);
    _clanModel = nullptr;
    // After the swap this lets go of the real clan's OnChange as well.
    HookClan();
}

// Moves the OnChange handler from the clan heard so far to the current one. It can be called at
// any time and as often as one likes.
void ClanManagerAccess::HookClan() {
    auto clan = _clanManager->currentClan();
    // Clan() comes here for each rebuild. Without this line the same clan would get the handler
    // again and again.
    if (clan == _hooked) return;
    if (_hooked) _hooked->OnChange.UnRegister(this, &ClanManagerAccess::OnChange);
    _hooked = clan;
    if (_hooked) _hooked->OnChange.Register(this, &ClanManagerAccess::OnChange);
}

// A missing clan is only logged. The change is told all the same, and Clan() then finds out what
// there is.
void ClanManagerAccess::OnConnect(const gs::clan::ClanManagerEventArgs&) {
    if (!HasClan())
        Log::Error("ClanManagerAccess",
                   "there is no current clan when handling a connection - we should have the clan by now");
    HookClan();
    TellOfChange();
}
void ClanManagerAccess::OnSynced(const gs::clan::ClanManagerEventArgs&) {
    // Runs after a failed sync too: whoever waits must get an answer even if the server couldn't
    // be asked. It comes before the event, so the waiting requests are settled first.
    EndDoubt();
    // The clan that the player has asked may have refused.
    if (!_clanModel) ServiceManager::ClanService().MyClanUpdatedEvent.Invoke();
}
void ClanManagerAccess::TellOfChange() {
    // Set before the event, as a listener that calls Clan() at once would otherwise get the old
    // model.
    _isStale = true;
    ServiceManager::ClanService().MyClanUpdatedEvent.Invoke();
}

// Rebuilds the model only when it is missing or stale, and not during a sync: until that ends the
// last model is returned, even a stale one or none. A new model raises MyClanUpdatedEvent once
// more, from inside this call.
std::shared_ptr<ClanModel> ClanManagerAccess::Clan() {
    if ((_clanModel && !_isStale) || _clanManager->syncing()) return _clanModel;
    HookClan();
    auto clan = _clanManager->currentClan();
    _clanModel = clan ? ModelOf(*clan) : nullptr;
    // Must be cleared before the event below. A listener that calls Clan() then gets the new model
    // at once instead of starting another rebuild, and so on without end.
    _isStale = false;
    if (!_clanModel) {
        _ids.clear();
        return nullptr;
    }
    // Who hears of it may change the clan again.
    auto model = _clanModel;
    Follow(*model);
    ServiceManager::ClanService().MyClanUpdatedEvent.Invoke();
    return model;
}

// Tells the tracker only the differences to the last call. If _ids holds a, b, c and the clan now
// has b, c, d, then a is unregistered and d registered.
void ClanManagerAccess::Follow(const ClanModel& clan) {
    std::set<std::string> ids;
    for (auto* players : {&clan.ClanPlayers, &clan.PendingPlayers})
        for (auto& [id, player] : *players) ids.insert(id);
    std::vector<std::string> gone, come;
    // set_difference needs sorted ranges, which std::set gives. Both differences must be taken
    // before _ids is replaced.
    std::ranges::set_difference(_ids, ids, std::back_inserter(gone));
    std::ranges::set_difference(ids, _ids, std::back_inserter(come));
    _ids = std::move(ids);
    auto& players = ServiceManager::PlayerDisplayDataTracker();
    players.UnregisterIds(gone);
    players.RegisterIds(come);
    // Only newcomers need their data fetched. If somebody has merely left, no request is made.
    if (!come.empty()) players.Fetch([] {});
}

// ---------------------------------------------------------------------- The search

// A text in a filter. With the wildcards around it, it fits whatever contains it.
static std::string Quoted(std::string_view before, std::string_view text, std::string_view after) {
    // Only the text is escaped; before and after go in as they are, so their wildcards keep
    // working. With % on both sides, 50%_o'k becomes '%50\%\_o''k%' escape '\'.
    std::string quoted = "'" + std::string(before);
    for (char letter : text) {
        if (letter == '%' || letter == '_' || letter == '\\') quoted += '\\';
        // A doubled quote is a quote inside an SQL text; a single one would end the text early.
        if (letter == '\'') quoted += '\'';
        quoted += letter;
    }
    return quoted + std::string(after) + "' escape '\\'";
}

void ClanManagerAccess::Find(const std::vector<std::string>& filters, const char* order, int limit,
                             const SearchCallback& callback) {
    // Both searches end here. A null order leaves the ordering list empty, and a failed request
    // reaches the callback as InvalidState, whatever its reason.
    auto list = gs::data::List::New(), ordering = gs::data::List::New();
    for (auto& filter : filters) list.Add(filter);
    if (order) ordering.Add(order);
    _clanManager->search(
        list, ordering, limit, 0, this,
        [this, callback](const Dictionary& answer) { processSearchData(answer, callback); },
        [callback](const gs::APIError&) {
            if (callback) callback(ClanError::InvalidState);
        });
}

// Tells a useless answer from an empty one: no value if there is no list under "clans", but an
// empty vector if the list holds no clans. Entries of another type are skipped.
static std::optional<std::vector<gs::clan::ClanPtr>> ClansIn(const Dictionary& answer) {
    const Value* found = answer ? answer.Find("clans") : nullptr;
    auto list = found ? found->AsList() : nullptr;
    if (!list) return {};
    std::vector<gs::clan::ClanPtr> clans;
    for (const Value& entry : list)
        if (entry.Is<gs::clan::ClanPtr>()) clans.push_back(entry.As<gs::clan::ClanPtr>());
    return clans;
}

void ClanManagerAccess::processSearchData(const Dictionary& answer, const SearchCallback& callback) {
    auto clans = ClansIn(answer);
    std::vector<std::shared_ptr<ClanModel>> models;
    for (auto& clan : clans.value_or(std::vector<gs::clan::ClanPtr>())) {
        Log::Debug("ClanManagerAccess", "Adding clan: {0}", clan->id());
        // Join needs the SDK's object, not the model. A later search replaces the older object of
        // the same clan, so the newest one found is used.
        _trackedClans[clan->id()] = clan;
        models.push_back(ModelOf(*clan));
    }
    // Finding nothing is a success with an empty list here; only an answer without a list is
    // NotFound. Fetch treats both as NotFound.
    if (callback) callback(clans ? ClanSearchResult(models) : ClanSearchResult(ClanError::NotFound));
}

void ClanManagerAccess::Search(const std::optional<std::string>& text, const std::optional<std::string>& region,
                               bool browse, const SearchCallback& callback) {
    std::vector<std::string> filters;
    if (browse) filters.push_back(FILTER_PERMS);
    // Both sides are in small letters, so Fox gives lower(d.name) like '%fox%' escape '\' and also
    // finds "Red FOXES".
    if (text) filters.push_back("lower(d.name) like " + Quoted("%", gs::data::LowerCase(*text), "%"));
    // A region name that the SDK's enum doesn't know adds no filter, so the search then covers all
    // regions.
    if (auto known = region ? engine::EnumOf<gs::clan::Region>(*region) : std::nullopt)
        filters.push_back("d.region = " + std::to_string(int(*known)));
    Find(filters, DEFAULT_ORDER, 10, callback);
}

void ClanManagerAccess::Search(const std::vector<std::string>& clanIds, const SearchCallback& callback) {
    // Answered without the server, since the loop below would leave nothing but a closing bracket
    // as the filter.
    if (clanIds.empty()) {
        if (callback) callback(std::vector<std::shared_ptr<ClanModel>>());
        return;
    }
    std::string filter;
    // The ids a and b give (id like '%a' escape '\' or id like '%b' escape '\'). The leading
    // wildcard allows for a prefix such as the "clan:" that Fetch puts before an id.
    for (auto& id : clanIds) filter += (filter.empty() ? "(id like " : " or id like ") + Quoted("%", id, "");
    Find({filter + ")"}, nullptr, 100, callback);
}

void ClanManagerAccess::Fetch(const std::string& clanId, const SearchCallback& callback) {
    // Answers with exactly one model or an error. The callback gets a vector all the same, as it
    // shares its type with the searches.
    auto take = [this, callback](const Dictionary& answer) {
        auto clans = ClansIn(answer);
        if (!clans || clans->empty()) {
            if (callback) callback(ClanError::NotFound);
            return;
        }
        auto& clan = clans->front();
        Log::Debug("ClanManagerAccess", "Adding clan: {0}", clan->id());
        // Has to happen before the callback: Join and Decide go on from there and take the fresh
        // object out of _trackedClans.
        _trackedClans[clan->id()] = clan;
        if (callback) callback(std::vector{ModelOf(*clan)});
    };
    // The whole id without wildcards: abc is asked for as id like 'clan:abc' escape '\'. One
    // result is enough.
    _clanManager->search(Data::Arr("id like " + Quoted("", "clan:" + clanId, "")), gs::data::List::New(), 1, 0, this,
                         take, [callback](const gs::APIError&) {
                             if (callback) callback(ClanError::InvalidState);
                         });
}

// ---------------------------------------------------------------------- Founding and joining

static bool Says(const gs::APIError& error, std::string_view part) {
    // Looks for a part of the message, with capitals counting: "auth" is found in "not authorized"
    // and in "unauthorized", but not in "Authorization".
    return error.Message().find(part) != std::string::npos;
}

// The server tells what the clan has become.
static std::shared_ptr<ClanModel> Placeholder() { return std::make_shared<ClanModel>(ClanModel::TEMP_ID); }

bool ClanManagerAccess::AskWhatHolds(const gs::APIError& error, std::function<void()> goOn) {
    // A ClanError is the server's clear refusal, so there is nothing to find out. Any other
    // failure leaves open whether the request was carried out.
    if (dynamic_cast<const gs::clan::ClanError*>(&error)) return false;
    // Queued before the sync starts, so that a sync that ends at once already finds it.
    _inDoubt.push_back(std::move(goOn));
    // One timer serves all who wait, and each new doubt starts it afresh. A first doubt at 0
    // seconds and a second at 10 are both settled by second 25 at the latest.
    _longestDoubt.Cancel();
    _longestDoubt = engine::Schedule->Timer(this, LONGEST_DOUBT, -1, [this] { EndDoubt(); });
    _clanManager->syncUser();
    // If no sync is running now, OnSynced may not come any more, so the waiting ones go on at
    // once. If it has already come, the list is empty and this does nothing.
    if (!_clanManager->syncing()) EndDoubt();
    return true;
}
void ClanManagerAccess::EndDoubt() {
    _longestDoubt.Cancel();
    // The list is emptied before the first call. What a callback adds through AskWhatHolds lands
    // in the new list, waits for its own sync and doesn't disturb this loop.
    for (auto& goOn : std::exchange(_inDoubt, {})) goOn();
}

static void Answer(const IClanService::UpdateCallback& callback, const ClanUpdateResult& result) {
    if (callback) callback(result);
}
// No error means success. An empty callback is allowed, here and in the overload for updates.
static void Answer(const IClanService::PlayerCallback& callback, std::optional<ClanError> error) {
    if (callback) callback({error});
}

void ClanManagerAccess::Create(const ClanModel& clan, const UpdateCallback& callback) {
    // A copy for the answer, as the caller's model may be gone by then.
    auto name = std::make_shared<const std::string>(clan.ClanName);
    _clanManager->create(
        clan.ClanName, convertFromModel(clan), this, [callback](const Dictionary&) { Answer(callback, Placeholder()); },
        [this, callback, name](const gs::APIError& error) {
            // No id is known for a clan whose confirmation was lost, so the name decides: if the
            // player is now in a clan with the name that was asked for, it counts as founded.
            bool isAsked = AskWhatHolds(error, [this, callback, name] {
                auto current = _clanManager->currentClan();
                if (current && current->displayName() == *name) return Answer(callback, Placeholder());
                Answer(callback, ClanError::InvalidState);
            });
            // AskWhatHolds has done nothing for a refusal, so the answer must be given here.
            // Otherwise the callback would be called twice or not at all.
            if (!isAsked) Answer(callback, ClanError::InvalidState);
        });
}

void ClanManagerAccess::ChangeClan(const ClanModel& clan, const UpdateCallback& callback) {
    auto current = _clanManager->currentClan();
    if (!current) {
        Log::Debug("ClanManagerAccess", "No Clan to invite to!");
        if (callback) callback(ClanError::NotFound);
        return;
    }
    // A failure is answered at once, without asking the server what holds as Create does. The
    // message only decides between missing rights and everything else.
    current->change(
        convertFromModel(clan), this,
        [callback](const Dictionary&) {
            if (callback) callback(Placeholder());
        },
        [callback](const gs::APIError& error) {
            if (callback) callback(Says(error, "auth") ? ClanError::NotAuthorized : ClanError::InvalidState);
        });
}

// A clan that was asked answers when somebody there has time. Meanwhile the game may have nothing else to ask the server.
void ClanManagerAccess::AwaitAnswer(float seconds) {
    engine::Schedule->Timer(this, seconds, -1, [this, seconds] {
        // Ends the chain of timers once the player is in a clan or has no request left.
        if (HasClan() || !_clanManager->requests().Count()) return;
        _clanManager->syncUser();
        // Each wait is twice the last. Starting with 5 seconds, the server is asked 5, 15, 35 and
        // 75 seconds after joining, and ever more rarely.
        AwaitAnswer(2 * seconds);
    });
}

// Used for being let in at once as well as for a request that still waits. In the first case
// AwaitAnswer finds a clan at its first tick and stops.
void ClanManagerAccess::HasJoined(const PlayerCallback& callback) {
    constexpr float first = 5;
    AwaitAnswer(first);
    Answer(callback, {});
}

// Besides the check for a known clan, this catches an outdated object: its pending list still
// names the player, though the manager has no such request any more. It is then fetched anew
// before asking.
void ClanManagerAccess::Join(const std::string& clanId, const PlayerCallback& callback) {
    auto clan = _trackedClans.find(clanId);
    if (clan == _trackedClans.end()) {
        Log::Debug("ClanManagerAccess", "No Clan to join!");
        return Answer(callback, ClanError::NotFound);
    }
    // Looked up before it refused, it still knows of the request.
    if (ReadPlayers(*clan->second, &gs::clan::Clan::pending).Has(_clanManager->userId().value_or("")) &&
        !_clanManager->requests().Has(clanId))
        return Fetch(clanId, [this, clanId, callback](const ClanSearchResult& found) {
            // Fetch has just put the new object into _trackedClans, and Ask takes it from there.
            found.error ? Answer(callback, *found.error) : Ask(clanId, callback);
        });
    Ask(clanId, callback);
}

// Only for an id that is in _trackedClans: the brackets would add a null pointer for an unknown
// one. Join makes sure of that.
void ClanManagerAccess::Ask(const std::string& clanId, const PlayerCallback& callback) {
    auto id = std::make_shared<const std::string>(clanId);
    _trackedClans[clanId]->join(
        playerData(), this, [this, callback](const Dictionary&) { HasJoined(callback); },
        [this, callback, id](const gs::APIError& error) {
            // The lost request counts as done if the player is in that clan by now, or if the
            // manager lists the request.
            bool isAsked = AskWhatHolds(error, [this, callback, id] {
                auto current = _clanManager->currentClan();
                bool isIn = (current && current->id() == *id) || _clanManager->requests().Has(*id);
                if (isIn) return HasJoined(callback);
                Answer(callback, ClanError::InvalidState);
            });
            if (isAsked) return;
            // The request stands until somebody there answers it.
            if (dynamic_cast<const gs::clan::AlreadyRequestedError*>(&error)) return HasJoined(callback);
            // The server sees the player in a clan that isn't known here, so the sync fetches the
            // true state. The join itself has still failed.
            if (dynamic_cast<const gs::clan::AlreadyInClanError*>(&error) ||
                dynamic_cast<const gs::clan::AlreadyConnectedError*>(&error))
                _clanManager->syncUser();
            Answer(callback, ClanError::InvalidState);
        });
}

void ClanManagerAccess::Leave(const PlayerCallback& callback) {
    auto clan = _clanManager->currentClan();
    if (!clan) {
        Log::Debug("ClanManagerAccess", "No Clan to leave!");
        return Answer(callback, ClanError::NotFound);
    }
    clan->leave(
        this, [callback](const Dictionary&) { Answer(callback, {}); },
        [this, callback](const gs::APIError& error) {
            // By the server's account the player isn't in the clan any more. With the model
            // dropped, Clan() gives none while the sync runs, instead of the clan that is gone.
            if (dynamic_cast<const gs::clan::NotConnectedError*>(&error)) {
                _clanModel = nullptr;
                _clanManager->syncUser();
            }
            Answer(callback, ClanError::InvalidState);
        });
}

void ClanManagerAccess::UpdatePlayer(const PlayerCallback& callback) {
    auto clan = _clanManager->currentClan();
    if (!clan) return Answer(callback, ClanError::NotFound);
    // Sends only the player's own values, with nothing in the first argument.
    clan->update(
        {}, playerData(), this, [callback](const Dictionary&) { Answer(callback, {}); },
        [callback](const gs::APIError&) { Answer(callback, ClanError::InvalidState); });
}

// ---------------------------------------------------------------------- Leading

static ClanError processPlayerAdminFailure(const gs::APIError& error) {
    // Tested first, so a message with both words counts as a missing player.
    if (Says(error, "found")) return ClanError::PlayerNotFound;
    return Says(error, "auth") ? ClanError::NotAuthorized : ClanError::InvalidState;
}

// Runs the call before it returns, with the clan and two handlers that answer the callback. That
// is why InvitePlayer and its like may capture their parameters by reference.
template <class Call>
void ClanManagerAccess::Administer(const gs::clan::ClanPtr& clan, const PlayerCallback& callback, Call call) {
    if (!clan) {
        Log::Debug("ClanManagerAccess", "No Clan to invite to!");
        return Answer(callback, ClanError::NotFound);
    }
    call(*clan, Success([callback](const Dictionary&) { Answer(callback, {}); }),
         Failure([callback](const gs::APIError& error) { Answer(callback, processPlayerAdminFailure(error)); }));
}

template <class Call>
void ClanManagerAccess::Decide(const std::string& playerId, const PlayerCallback& callback, Call call) {
    auto clan = _clanManager->currentClan();
    // A missing clan goes along to Administer, which answers NotFound. If the player is already on
    // the pending list, no fetch is needed.
    if (!clan || ReadPlayers(*clan, &gs::clan::Clan::pending).Has(playerId)) return Administer(clan, callback, call);
    // The chat tells of a request at once, the clan only with the next answer of the server.
    Fetch(clan->id(), [this, clan, callback, call](const ClanSearchResult& found) {
        // If the fetch fails, the clan at hand is tried anyway, and the server's reply decides.
        Administer(found.error ? clan : _trackedClans[clan->id()], callback, call);
    });
}

void ClanManagerAccess::InvitePlayer(const std::string& playerId, const PlayerCallback& callback) {
    Administer(callback, [&](auto& clan, Success success, Failure failure) {
        clan.invite(playerId, nullptr, this, std::move(success), std::move(failure));
    });
}
void ClanManagerAccess::AcceptPlayer(const std::string& playerId, const PlayerCallback& callback) {
    // Captured by value, unlike in InvitePlayer: Decide may fetch the clan first, and then the
    // call runs after this method has returned.
    Decide(playerId, callback, [this, playerId](auto& clan, Success success, Failure failure) {
        clan.accept(playerId, Dictionary::New(), this, std::move(success), std::move(failure));
    });
}
void ClanManagerAccess::DeclinePlayer(const std::string& playerId, const PlayerCallback& callback) {
    // By value for the same reason as in AcceptPlayer.
    Decide(playerId, callback, [this, playerId](auto& clan, Success success, Failure failure) {
        clan.decline(playerId, this, std::move(success), std::move(failure));
    });
}
void ClanManagerAccess::KickPlayer(const std::string& playerId, const PlayerCallback& callback) {
    Administer(callback, [&](auto& clan, Success success, Failure failure) {
        clan.kick(playerId, this, std::move(success), std::move(failure));
    });
}
void ClanManagerAccess::BanPlayer(const std::string& playerId, const PlayerCallback& callback) {
    Administer(callback, [&](auto& clan, Success success, Failure failure) {
        // 365 days of 86,400,000 milliseconds are 31,536,000,000, more than 32 bits can hold.
        clan.ban(playerId, BAN_DURATION, nullptr, this, std::move(success), std::move(failure));
    });
}
void ClanManagerAccess::UnbanPlayer(const std::string& playerId, const PlayerCallback& callback) {
    Administer(callback, [&](auto& clan, Success success, Failure failure) {
        clan.unban(playerId, this, std::move(success), std::move(failure));
    });
}

// A number that belongs to no rank has no name. The cast alone would accept any int.
static bool IsRank(int rank) { return !engine::NameOf(gs::clan::Rank(rank)).empty(); }

void ClanManagerAccess::PromotePlayer(const std::string& playerId, int rank, const PlayerCallback& callback) {
    // Answered without the server, and before it is known whether there is a clan. Whether the
    // rank is above the present one isn't checked here.
    if (!IsRank(rank)) return Answer(callback, ClanError::InvalidState);
    Administer(callback, [&](auto& clan, Success success, Failure failure) {
        clan.promote(playerId, gs::clan::Rank(rank), this, std::move(success), std::move(failure));
    });
}
void ClanManagerAccess::DemotePlayer(const std::string& playerId, int rank, const PlayerCallback& callback) {
    if (!IsRank(rank)) return Answer(callback, ClanError::InvalidState);
    Administer(callback, [&](auto& clan, Success success, Failure failure) {
        clan.demote(playerId, gs::clan::Rank(rank), this, std::move(success), std::move(failure));
    });
}
