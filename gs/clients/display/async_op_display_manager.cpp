#include "gs/clients/display/async_op_display_manager.h"
#include "gs/clients/ids.h"
#include "gs/core/backend/backend.h"
#include "gs/core/util/optional_text.h"
#include "gs/data/data.h"
#include "gs/state/state_manager.h"

namespace gs::display {

using data::Data;

namespace {
const di::Register<AsyncOpDisplayManager, async::AsyncOpManager, backend::Backend, persist::DeviceOnlyPersistence,
                   state::StateManager>
    registered("gs.display.AsyncOpDisplayManager");

// Older versions of the game kept the profile under this name.
constexpr const char* Key = "gs.id.AsyncOpIdentityManager";
}

AsyncOpDisplayManager::AsyncOpDisplayManager(async::AsyncOpManager& manager, backend::Backend& backend,
                                             persist::DeviceOnlyPersistence& persistence,
                                             state::StateManager& stateManager)
    : _manager(manager), _backend(backend), _persistence(persistence), _stateManager(stateManager) {}

void AsyncOpDisplayManager::Init() {
    _handle = _persistence.Register(*this, Key);
    auto refresh = [this] {
        RefreshDisplay(
            this, [](const data::Dictionary&) {}, [](const APIError&) {});
    };
    _stateManager.OnSocialConnect.Register(this, refresh);
    _stateManager.OnSocialDisconnect.Register(this, refresh);
}

std::optional<std::string> AsyncOpDisplayManager::DisplayName() const {
    if (_name) return _name;
    auto id = _backend.ClientId();
    return id ? std::optional("ozm" + id->substr(std::min<std::size_t>(1, id->size()))) : std::nullopt;
}

data::Dictionary AsyncOpDisplayManager::persist(const std::string&) {
    auto record = data::Dictionary::New();
    Data::SetIfParamNotNull(record, "n", ValueOf(_name));
    Data::SetIfParamNotNull(record, "i", ValueOf(_image));
    Data::SetIfParamNotNull(record, "d", _data);
    return record;
}

void AsyncOpDisplayManager::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) { Take(blob); }

// Reads all of it before anything changes.
void AsyncOpDisplayManager::Take(const data::Dictionary& profile) {
    auto name = Data::GetProperty<std::string>(profile, "n");
    auto image = Data::GetProperty<std::string>(profile, "i");
    _data = Data::Opt<data::Dictionary>(profile, "d");
    _name = name;
    _image = image;
}

void AsyncOpDisplayManager::Send(const char* operation, const data::Dictionary& params, engine::OwnerRef owner,
                                 Success success, Failure failure) {
    auto helper = std::make_shared<async::AsyncOpHelper>(_manager, owner, std::move(success), std::move(failure));
    helper->CallAsyncOp(operation, params, [this](const data::Dictionary& profile) {
        Take(profile);
        _handle->Persist();
        OnDisplayChanged.Invoke();
        return profile;
    });
}

void AsyncOpDisplayManager::RefreshDisplay(engine::OwnerRef owner, Success success, Failure failure) {
    Send("id.refresh", nullptr, owner, std::move(success), std::move(failure));
}

void AsyncOpDisplayManager::ChangeDisplay(const std::optional<std::string>& name,
                                          const std::optional<std::string>& imageUrl, const data::Dictionary& data,
                                          engine::OwnerRef owner, Success success, Failure failure) {
    auto params = Data::Obj("n", ValueOf(name), "i", ValueOf(imageUrl), "d", data ? data : data::Dictionary::New());
    Send("id.setDisplay", params, owner, std::move(success), std::move(failure));
}

void AsyncOpDisplayManager::ChangeDisplayName(const std::string& name, engine::OwnerRef owner, Success success,
                                              Failure failure) {
    Send("id.name", Data::Obj("n", name), owner, std::move(success), std::move(failure));
}
void AsyncOpDisplayManager::ChangeDisplayImage(const std::string& imageUrl, engine::OwnerRef owner, Success success,
                                               Failure failure) {
    Send("id.image", Data::Obj("i", imageUrl), owner, std::move(success), std::move(failure));
}
void AsyncOpDisplayManager::ChangeDisplayData(const data::Dictionary& data, engine::OwnerRef owner, Success success,
                                              Failure failure) {
    Send("id.data", Data::Obj("d", data ? data : data::Dictionary::New()), owner, std::move(success),
         std::move(failure));
}

void AsyncOpDisplayManager::GetDisplayInfo(const std::vector<std::string>& playerIds, engine::OwnerRef owner,
                                           Success success, Failure failure) {
    auto helper = std::make_shared<async::AsyncOpHelper>(_manager, owner, std::move(success), std::move(failure));
    if (playerIds.empty()) return helper->CallSuccess(Data::Obj("info", Data::Obj()));
    helper->CallAsyncOp("id.display", Data::Obj("ids", ListOf(playerIds)), [](const data::Dictionary& answer) {
        return Data::Obj("info", Data::Get<data::Dictionary>(answer, "d"));
    });
}
}
