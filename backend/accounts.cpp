#include "backend/accounts.h"
#include "backend/digest.h"
#include "backend/operation.h"
#include "gs/data/data.h"
#include <algorithm>

// Accounts by e-mail address. Somebody who wants to use one on a device gets a code. No mail is sent: the code is a line in
// the backend's terminal.

namespace backend {

using gs::data::Data;

namespace {

constexpr const char* Accounts = "accounts";
constexpr const char* Devices = "account-devices";

// So begin the social id of an account's player, and the client id of a device.
constexpr std::string_view Accounted = "qv", Clients = "c";

// So often can a code be wrong, or be asked for, before it ends.
constexpr int MostTries = 5;
constexpr std::int64_t LifeOfCode = 3'600'000;

// The codes that clients know.
enum Code {
    AlreadyAuthorized = 1,
    NotPending = 2,
    NotAuthorized = 3,
    NoActiveAccount = 4,
    IsActive = 5,
    InvalidAuthCode = 7,
    TooManyAuthRequests = 8,
    InvalidEmailFormat = 9
};
[[noreturn]] void Refuse(Code code, const char* why) { throw Refusal{code, "AsyncOpIdentityError", why}; }

std::string AddressIn(const Dictionary& params) {
    auto address = Data::Get<std::string>(params, "e");
    std::size_t at = address.find('@');
    bool isFit = at != address.npos && at > 0 && address.find('.', at) != address.npos && address.size() <= 254 &&
                 address.find_first_of(" \t\r\n", 0) == address.npos;
    if (!isFit) Refuse(InvalidEmailFormat, "This is no e-mail address");
    return address;
}

// The accounts on one device:
//     "active", "isForgotten"    the account that is signed in, and whether it leaves the list afterwards
//     "aa", "pa"                 those that are authorized, and those that wait for a code
//     "codes"                    {account: {"code", "since", "sent", "tries"}}
class Device {
public:
    explicit Device(Player& player) : _player(player) {
        auto all = player.Shared(Devices);
        if (!all.Has(player.id))
            all.Set(player.id, Data::Obj("aa", Data::Obj(), "pa", Data::Obj(), "codes", Data::Obj()));
        _record = all.Find(player.id)->AsDictionary();
    }

    Dictionary Authorized() const { return Data::Get<Dictionary>(_record, "aa"); }
    Dictionary Pending() const { return Data::Get<Dictionary>(_record, "pa"); }

    // The last code for an account, or none.
    Dictionary Code(const std::string& account) const {
        const Value* code = Codes().Find(account);
        bool isFresh = code && Data::Get<std::int64_t>(*code, "since") > _player.Now() - LifeOfCode;
        return isFresh ? code->AsDictionary() : nullptr;
    }
    Dictionary MakeCode(const std::string& account) {
        int number = 0;
        for (char letter : RandomKey()) number = (number * 31 + letter) % 1'000'000;
        std::string code = std::to_string(number);
        code.insert(0, 6 - code.size(), '0');
        Codes().Set(account, Data::Obj("code", code, "since", _player.Now(), "sent", 0, "tries", 0));
        return Code(account);
    }
    std::string Active() const { return Data::Opt<std::string>(_record, "active"); }

    void Activate(const std::string& account, bool isForgotten) {
        _record.Set("active", account);
        _record.Set("isForgotten", isForgotten);
    }
    void ForgetOnLogout(bool isForgotten) { _record.Set("isForgotten", isForgotten); }
    void Leave(bool isForgotten) {
        if (isForgotten || Data::Opt<bool>(_record, "isForgotten")) Forget(Active());
        _record.Remove("active");
    }
    void Forget(const std::string& account) {
        Authorized().Remove(account);
        Codes().Remove(account);
    }

    // What clients learn after each operation. With an address they also learn the account's id.
    Value Answer(const std::string& address = {}, const std::string& account = {}) {
        _player.SaveShared(Devices);
        auto answer = Data::Obj("aa", Authorized(), "pa", Pending(), "ag",
                                Active().empty() ? Data::Arr() : Data::Arr(_player.game));
        if (!Active().empty()) answer.Set("a", Active());
        if (!address.empty()) {
            answer.Set("id", account);
            answer.Set("eid", address);
        }
        return answer;
    }

private:
    Dictionary Codes() const { return Data::Get<Dictionary>(_record, "codes"); }
    Player& _player;
    Dictionary _record;
};

// Empty if there is no account.
std::string AccountOf(Player& player, const std::string& address) {
    const Value* id = player.Shared(Accounts).Find(address);
    return id ? std::string(id->Text()) : "";
}

const Operation sync("id.sync", [](Player& player, const Dictionary&) { return Device(player).Answer(); });

const Operation info("id.info", [](Player& player, const Dictionary& params) {
    auto account = AccountOf(player, AddressIn(params));
    return Value(Data::Obj("authorized", Device(player).Authorized().Has(account)));
});

const Operation sendCode("id.sendAuthCode", [](Player& player, const Dictionary& params) {
    auto address = AddressIn(params);
    auto account = AccountOf(player, address);
    if (account.empty()) {
        account = RandomKey().substr(0, 12);
        player.Shared(Accounts).Set(address, account);
        player.SaveShared(Accounts);
    }
    Device device(player);
    if (device.Authorized().Has(account)) Refuse(AlreadyAuthorized, "The device has this account already");
    // Whoever asks again gets the same code again.
    auto code = device.Code(account);
    if (!code) code = device.MakeCode(account);
    int sent = Data::Get<int>(code, "sent");
    if (sent >= MostTries) Refuse(TooManyAuthRequests, "There were enough codes");
    code.Set("sent", sent + 1);
    device.Pending().Set(account, Data::Obj("since", player.Now()));
    player.All().Print("To " + address + ": your code is " + Data::Get<std::string>(code, "code"));
    return device.Answer(address, account);
});

const Operation authorize("id.authorize", [](Player& player, const Dictionary& params) {
    auto address = AddressIn(params);
    auto account = AccountOf(player, address);
    Device device(player);
    auto sent = device.Code(account);
    if (!sent) Refuse(NotPending, "Nobody has asked for a code");
    int tries = Data::Get<int>(sent, "tries");
    if (tries >= MostTries) Refuse(TooManyAuthRequests, "The code was wrong too often");
    if (Data::Get<std::string>(sent, "code") != Data::Get<std::string>(params, "c")) {
        sent.Set("tries", tries + 1);
        player.SaveShared(Devices);
        Refuse(InvalidAuthCode, "The code is wrong");
    }
    // The code stays as long as the account, since it may come again after a lost answer.
    device.Pending().Remove(account);
    bool isLoggedIn = Data::Opt<bool>(params, "l");
    if (Data::Opt<bool>(params, "a") || isLoggedIn) device.Authorized().Set(account, Data::Obj("since", player.Now()));
    if (isLoggedIn) device.Activate(account, Data::Opt<bool>(params, "f") || !Data::Opt<bool>(params, "a"));
    return device.Answer(address, account);
});

const Operation login("id.login", [](Player& player, const Dictionary& params) {
    auto account = AccountOf(player, AddressIn(params));
    Device device(player);
    if (!device.Authorized().Has(account)) Refuse(NotAuthorized, "The device has no right to this account");
    device.Activate(account, Data::Opt<bool>(params, "f"));
    return device.Answer();
});

const Operation update("id.updateLogout", [](Player& player, const Dictionary& params) {
    Device device(player);
    if (device.Active().empty()) Refuse(NoActiveAccount, "Nobody is signed in");
    device.ForgetOnLogout(Data::Opt<bool>(params, "f"));
    return device.Answer();
});

// The account may be gone already, after a lost answer.
const Operation logout("id.logout", [](Player& player, const Dictionary& params) {
    Device device(player);
    device.Leave(Data::Opt<bool>(params, "f"));
    return device.Answer();
});

const Operation forget("id.forget", [](Player& player, const Dictionary& params) {
    auto account = AccountOf(player, AddressIn(params));
    Device device(player);
    if (!account.empty() && account == device.Active()) Refuse(IsActive, "Log out first");
    device.Forget(account);
    return device.Answer();
});
}

std::string_view NetworkOf(std::string_view id) {
    constexpr std::string_view networks[] = {"fb", "ov", Accounted, "ozm", Clients};
    auto found = std::ranges::find_if(networks, [&](std::string_view network) { return id.starts_with(network); });
    return found == std::end(networks) ? std::string_view() : *found;
}

bool MayUse(const Player& player, const std::string& socialId) {
    // Whoever gets a letter or reads a clan reads it, too.
    constexpr std::size_t longest = 128;
    if (socialId.empty() || socialId == player.id) return true;
    if (socialId.size() > longest) return false;
    auto network = NetworkOf(socialId);
    if (network != Accounted) return !network.empty() && network != Clients;
    const Value* device = player.Shared(Devices).Find(player.id);
    return device && Data::Opt<std::string>(*device, "active") == socialId.substr(Accounted.size());
}
}
