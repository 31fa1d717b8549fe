/*
 * Talks to the promotion service and keeps track of the actions it brings. Introduce makes the
 * session and repeats its request until the service answers with 200; before that, CheckForActions
 * fails. Actions that are built wait in _offered, move to _triggersInProgress when they start, and
 * leave when OnActionOver is told of them. Started actions and orphans are written by persist and
 * put back by recover. Answers may also name a bundle of pictures, which is listed by the service
 * and handed to the DLC for loading.
 */
#include "gs/crm/v3/kivo_customer_relationship_manager.h"
#include "engine/net/url.h"
#include "gs/clients/mtx/storekit_handler.h"
#include "gs/core/backend/backend.h"
#include "gs/core/device_info.h"
#include "gs/core/environment/environment.h"
#include "gs/core/net/network.h"
#include "gs/core/services/client_information.h"
#include "gs/crm/analytics/analytics_inner_tracker.h"
#include "gs/crm/promotion_limits.h"
#include "gs/crm/v3/customer_relationship_canvas.h"
#include "gs/state/dlc/dlc.h"
#include "gs/state/state_manager.h"

namespace gs::crm::v3 {

using actions::ActionLifecycleState;
using actions::CustomerRelationshipAction;
using data::Data;

// The types stand in the order of the constructor's parameters; change the two together.
static const di::Register<KivoCustomerRelationshipManager, environment::Environment, system::SystemServices,
                          backend::Backend, net::Network, state::StateManager, dlc::DLC, services::ClientInformation,
                          persist::Persistence, actions::mappers::CustomerRelationshipActionsMapper,
                          mtx::StorekitHandler, gs::analytics::AnalyticsInnerTracker>
    registered("gs.crm.v3.KivoCustomerRelationshipManager");

// The fields are initialized in the order of the header, and some need earlier ones: _devicesUrl
// needs _gamesUrl, and _factory needs _analyticsHelper and _devicesUrl. Events go to an address
// built as crm.url, "/games/", the game, "/devices/", the device, "/events".
KivoCustomerRelationshipManager::KivoCustomerRelationshipManager(
    environment::Environment& env, system::SystemServices& sys, backend::Backend& backend, net::Network& network,
    state::StateManager& stateManager, dlc::DLC& dlc, services::ClientInformation& info,
    persist::Persistence& persistence, actions::mappers::CustomerRelationshipActionsMapper& mapper,
    mtx::StorekitHandler& storekit, gs::analytics::AnalyticsInnerTracker& innerTracker)
    : _env(env), _sys(sys), _backend(backend), _network(network), _stateManager(stateManager), _dlc(dlc), _info(info),
      _persistence(persistence), _analyticsHelper(innerTracker),
      _gamesUrl(Data::Get<std::string>(env.StartupInfo(), "crm.url") + "/games/" +
                Data::Get<std::string>(env.StartupInfo(), "gameId")),
      _devicesUrl(_gamesUrl + "/devices/" + sys.DeviceInfo().Tavik()),
      _factory({.System = sys, .Storekit = storekit, .DLC = dlc, .AnalyticsHelper = _analyticsHelper}, network, env,
               mapper, _devicesUrl + "/events"),
      _backOff(sys) {}

void KivoCustomerRelationshipManager::Init() {
    // The system may end an app in the background without further notice, so the actions are
    // written at this point.
    _sys.OnBackground.Register(this, &KivoCustomerRelationshipManager::Keep);
    _handle = _persistence.Register(*this, "gs.crm.v3.KivoCustomerRelationshipManager");
}

void KivoCustomerRelationshipManager::OnStartup() {
    for (auto& orphan : _orphans) orphan->TrackPendingEvents();
    for (auto& [trigger, actions] : _triggersInProgress)
        for (auto& action : actions) action->TrackPendingEvents();
    // Without a client id the introduction waits for one. Once there is a session, a further
    // change of the id does nothing: the session keeps the id it was made with.
    if (_backend.ClientId()) return Introduce();
    _backend.OnClientIdChange.Register(this, [this] {
        if (!_session) Introduce();
    });
}

void KivoCustomerRelationshipManager::Dispose() {
    // The canvas is searched for in the scene, as no reference to it is kept here.
    if (auto canvas = engine::FindComponent<ui::CustomerRelationshipCanvas>()) engine::Destroy(canvas->Object());
}

std::shared_ptr<CustomerRelationshipEvent> KivoCustomerRelationshipManager::checkForEvent(const std::string&) {
    throw NotSupportedError("Not implemented for CRM V3");
}
bool KivoCustomerRelationshipManager::isEventAvailable(const std::string&) {
    throw NotSupportedError("Not implemented for CRM V3");
}
std::vector<std::string> KivoCustomerRelationshipManager::GetAvailableTriggers() {
    throw NotSupportedError("Not implemented for CRM V3");
}

// ---------------------------------------------------------------------- The service

void KivoCustomerRelationshipManager::Post(const std::string& url, Answer answer, bool isCheck) {
    // Needs a session. Introduce makes it before it posts, and CheckForActions posts only after an
    // introduction has succeeded.
    net::NetworkRequestOptions options{.Method = net::NetworkRequestMethod::Post};
    if (isCheck) options.Query = {{"locale", _sys.DeviceInfo().Locale()}, {"appVersion", _sys.AppVersion()}};
    auto request = std::make_shared<net::NetworkRequest>(url, options);
    request->SetJSONBody(_session->GenerateSessionData());
    request->SetContentType(net::NetworkRequest::ContentTypeJson);
    request->Timeout = 1000;
    request->CookieContainer = _backend.Cookies();
    request->Owner = this;
    request->Callback = std::move(answer);
    _network.Load(request);
}

void KivoCustomerRelationshipManager::Introduce() {
    // Retries come through here again, but the session is made once and its actions are attached
    // once.
    if (!_session) {
        _session = std::make_shared<const CustomerRelationshipSession>(_sys, _info, _stateManager,
                                                                       _backend.ClientId().value_or(""));
        // What it lets go on may end actions, and take them out of these lists.
        auto waiting = _orphans;
        // The copies share ownership, so an action that is taken out of its list during the loop
        // below stays alive until the loop is done.
        for (auto& [trigger, actions] : _triggersInProgress)
            waiting.insert(waiting.end(), actions.begin(), actions.end());
        for (auto& action : waiting) action->AttachSession(_session);
    }
    Post(_devicesUrl + "/init", [this](const net::NetworkResponse& response) { OnIntroduced(response); });
}

void KivoCustomerRelationshipManager::OnIntroduced(const net::NetworkResponse& response) {
    if (response.Status != 200) {
        // A status other than 200 leads to another try after a growing pause, with no limit to the
        // number of tries here. While _cancelInit is set, a try is waiting; it is cleared before
        // Introduce, so that RetryInitialization can't take a request under way for a pause.
        _cancelInit = _sys.DelayedExecution(this, _backOff.NextBackOff(), [this] {
            _cancelInit = nullptr;
            Introduce();
        });
        return;
    }
    // Set before the body is read. An answer that can't be read costs its test data and pictures,
    // but triggers can be checked all the same.
    _initialized = true;
    try {
        auto answer = ReadAnswer(response.Body);
        _analyticsHelper.TrackABTest(answer);
        FetchAssets(answer);
    } catch (const Error& error) {
        _logger.Info("The answer is left out: {0}", error.Message());
    }
}

void KivoCustomerRelationshipManager::RetryInitialization() {
    // Cuts the pause short when somebody asks for actions too early. The field is emptied first,
    // so a second call finds nothing to cancel and sends no second request.
    auto cancel = std::exchange(_cancelInit, nullptr);
    // A question that is under way goes on by itself.
    if (!cancel) return;
    cancel();
    _backOff.Reset();
    Introduce();
}

void KivoCustomerRelationshipManager::FetchAssets(const data::Dictionary& answer) {
    auto bundle = Data::Opt<std::string>(answer, "assetBundleId");
    // A waiting retry is dropped, whatever the new answer names. Clearing the id makes the same
    // bundle count as new: if "a" waits for its retry and is named again, it is asked for at once.
    // If its request is under way instead, the id still matches below and nothing is sent twice.
    if (auto cancel = std::exchange(_cancelAssets, nullptr)) {
        cancel();
        _assetBundleId.clear();
    }
    if (bundle.empty() || bundle == _assetBundleId) return;
    _assetBundleId = bundle;
    // The introduction used the same back-off. It is over by the time an answer gets here, so the
    // pauses for the list can start from the beginning.
    _backOff.Reset();
    GetAssetList();
}

void KivoCustomerRelationshipManager::GetAssetList() {
    // The id comes from outside, and is one part of the address.
    auto request =
        std::make_shared<net::NetworkRequest>(_gamesUrl + "/assets/" + engine::PercentEncoded(_assetBundleId));
    request->Timeout = 1000;
    request->Owner = this;
    // Carries the id it asked for, as _assetBundleId may change before the answer arrives.
    request->Callback = [this, bundle = _assetBundleId](const net::NetworkResponse& response) {
        // Meanwhile the service has named others.
        if (bundle != _assetBundleId) return;
        if (response.Status != 200) {
            _cancelAssets = _sys.DelayedExecution(this, _backOff.NextBackOff(), [this] {
                _cancelAssets = nullptr;
                GetAssetList();
            });
            return;
        }
        auto files = data::List::New();
        try {
            auto server = Data::Get<std::string>(_env.StartupInfo(), "crm.url");
            for (const data::Value& asset : Data::Get<data::List>(ReadAnswer(response.Body), "assets")) {
                // An entry that is no text counts as an empty address. Entries are refused one by
                // one, and the rest of the list still loads.
                auto url = data::TryConvert<std::string>(asset).value_or("");
                auto name = FileNameOf(url);
                if (IsPictureAddress(url, server) && !name.empty()) files.Add(Data::Obj("urlname", url, "name", name));
            }
        } catch (const Error& error) {
            return _logger.Info("The list of pictures is left out: {0}", error.Message());
        }
        // The id stays set even if nothing is to be loaded, so the same bundle isn't asked for
        // again until another has been named.
        if (!files.Count()) return;
        auto limits = Data::Obj("file", Limits::PictureBytes, "all", Limits::AllPictureBytes);
        _dlc.Start("crm_v3", Data::Obj("dlc", Data::Obj("contentUrl", "", "files", files, "limits", limits)), 1, true);
    };
    _network.Load(request);
}

// ---------------------------------------------------------------------- Actions

void KivoCustomerRelationshipManager::CheckForActions(const std::string& triggerId,
                                                      engine::Callback<void(const Actions&)> success,
                                                      engine::Callback<void(const APIError&)> failure) {
    // The question isn't kept for later: the caller gets the failure now and has to ask again. A
    // waiting introduction is brought forward meanwhile.
    if (!_initialized) {
        RetryInitialization();
        return failure(APIError(ERROR_CODE_NOT_INITIALIZED, "CRM Manager is not initialized"));
    }
    // A trigger that is under way is no failure. The caller gets an empty list without a request,
    // and the check is still tracked.
    if (_triggersInProgress.contains(triggerId)) {
        _analyticsHelper.TrackTriggerCheck(triggerId, {});
        return success({});
    }
    struct Asked {
        std::string triggerId;
        engine::Callback<void(const Actions&)> success;
        engine::Callback<void(const APIError&)> failure;
    };
    // Copies of the callback below share this block, so the id and both functions live as long as
    // one of them does.
    auto asked = std::make_shared<Asked>(triggerId, std::move(success), std::move(failure));
    auto read = [this, asked](const net::NetworkResponse& response) {
        if (response.Status != 200)
            return asked->failure(APIError(response.Status, "There was an error fetching actions"));
        Actions built;
        try {
            auto answer = ReadAnswer(response.Body);
            _analyticsHelper.TrackABTest(answer);
            // Comes before BuildActions, so a list of actions that is refused doesn't hold up the
            // pictures.
            FetchAssets(answer);
            built = BuildActions(asked->triggerId, answer);
        } catch (const Error& error) {
            _logger.Info("The answer is left out: {0}", error.Message());
        }
        // Also reached when reading threw an Error: built is empty then, and the caller hears of a
        // success without actions.
        _analyticsHelper.TrackTriggerCheck(asked->triggerId, built);
        asked->success(built);
    };
    Post(_devicesUrl + "/triggers/" + engine::PercentEncoded(triggerId) + "/check", read, true);
}

CustomerRelationshipManager::Actions KivoCustomerRelationshipManager::BuildActions(const std::string& triggerId,
                                                                                   const data::Dictionary& answer) {
    Actions built;
    auto definitions = Data::Opt<data::List>(answer, "actions", data::List::New());
    // Too many definitions cost the whole list, while a single bad one costs only itself, as it is
    // caught inside the loop.
    if (definitions.Count() > Limits::Promotions) throw APIError("There are too many actions");
    for (const data::Value& definition : definitions) {
        try {
            auto action = _factory.BuildAction(definition.AsDictionary());
            // Has to be set before the action can start, since OnActionStarted files the action
            // under this id.
            action->SetTriggerId(triggerId);
            action->AttachSession(_session);
            action->OnStarted.Register(this, &KivoCustomerRelationshipManager::OnActionStarted);
            built.push_back(action);
        } catch (const std::exception& error) {
            _logger.Info("An action is left out: {0}", error.what());
        }
    }
    // A use count of 1 means that _offered is the last owner. Such an action goes only if it can't
    // execute any more; one that still can is kept, though its receiver dropped it.
    std::erase_if(_offered, [](auto& action) { return action.use_count() == 1 && !action->CanExecute(); });
    _offered.insert(_offered.end(), built.begin(), built.end());
    return built;
}

void KivoCustomerRelationshipManager::OnActionStarted(CustomerRelationshipAction& action) {
    auto offered = std::ranges::find(_offered, &action, &Action::get);
    if (offered != _offered.end()) {
        // Copied to its trigger before it is erased from _offered, so the action, whose event is
        // running, isn't left without an owner in between.
        _triggersInProgress[action.GetTriggerId()].push_back(*offered);
        _offered.erase(offered);
    }
    action.OnStarted.UnRegister(this, &KivoCustomerRelationshipManager::OnActionStarted);
    action.OnFinished.Register(this, &KivoCustomerRelationshipManager::OnActionOver);
    // Both events end in the same function. If the second one comes too, the action is found in no
    // list and nothing changes.
    action.OnEventsTrackingFailed.Register(this, &KivoCustomerRelationshipManager::OnActionOver);
}

void KivoCustomerRelationshipManager::OnActionOver(CustomerRelationshipAction& action) {
    auto take = [&](std::vector<Action>& actions) {
        auto found = std::ranges::find(actions, &action, &Action::get);
        if (found == actions.end()) return;
        // This runs inside an event of the action, and the erase may drop its last owner. _leaving
        // holds it until the next one is over.
        _leaving = *found;
        actions.erase(found);
    };
    // An action is looked for in both places, since the event doesn't tell where it was kept. A
    // list that doesn't hold it stays as it is.
    take(_orphans);
    auto trigger = _triggersInProgress.find(action.GetTriggerId());
    if (trigger == _triggersInProgress.end()) return;
    take(trigger->second);
    // An empty entry must not stay: CheckForActions looks only for the key and would hold the
    // trigger back for good.
    if (trigger->second.empty()) _triggersInProgress.erase(trigger);
}

// ---------------------------------------------------------------------- What outlives the run

void KivoCustomerRelationshipManager::Keep() {
    // Init registers Keep before it has the handle, so there may be none yet.
    if (_handle) _handle->Persist();
}

data::Dictionary KivoCustomerRelationshipManager::persist(const std::string&) {
    // What is in _offered isn't written, so an action that hasn't started ends with the run. The
    // two keys are the ones that recover reads.
    auto running = data::List::New(), orphans = data::List::New();
    for (auto& [trigger, actions] : _triggersInProgress)
        for (auto& action : actions) running.Add(action->Persist());
    for (auto& action : _orphans) orphans.Add(action->Persist());
    return Data::Obj("ipa", running, "ouea", orphans);
}

void KivoCustomerRelationshipManager::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    if (!blob) return;
    // Both lists are read alike. The state of an action decides where it goes, not the list it was
    // stored in: one from "ipa" that isn't PROCESSED becomes an orphan.
    for (auto name : {"ipa", "ouea"})
        for (const data::Value& stored : Data::Opt<data::List>(blob, name, data::List::New())) {
            try {
                auto action = _factory.RestoreAction(stored.AsDictionary());
                action->OnFinished.Register(this, &KivoCustomerRelationshipManager::OnActionOver);
                // The map is touched only for a running action. Otherwise the brackets would add
                // an empty entry, and its trigger would count as being under way.
                bool isRunning = action->State() == ActionLifecycleState::PROCESSED;
                (isRunning ? _triggersInProgress[action->GetTriggerId()] : _orphans).push_back(action);
            } catch (const std::exception& error) {
                _logger.Info("A stored action is left out: {0}", error.what());
            }
        }
}
}
