/*
 * Tells who the player is and what the device is on the platform at hand, and posts purchases to
 * the tracking service. The factory picks one class by platform, and its constructor settles
 * _userId. To report a purchase, the shared base takes the purchase's fields, lets the subclass
 * sign them with the buyer's id, posts them and compares the product in the answer with the one
 * that was sent. All platforms but the web also keep the first id in device storage, so that
 * GetRealUserId stays the same when _userId changes.
 */
#include "gs/crm/analytics/platform_helper.h"
#include "gs/core/device_info.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/network.h"
#include "gs/core/services/client_information.h"
#include "gs/core/system/system_services.h"
#include "gs/crm/analytics/analytics_server_url.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/data/numeric_utils.h"
#include "gs/state/persist/persistence.h"
#include "gs/state/state_manager.h"

namespace gs::analytics {

using data::Data;

namespace {

// Appended to the "analytics.url" of the startup info. The desktops and the web post here too, not
// just Android.
constexpr const char* MobilePurchases = "/android_microtransactions/record_transaction.php";
constexpr const char* ApplePurchases = "/microtransactions_no_udid/record_transaction.php";

// For dictionaries in which the key has to be there even when the value is unknown: it is null
// then.
data::Value Known(const std::string& text) { return text.empty() ? data::Value() : data::Value(text); }

// Leaves the key out when the id is empty, where Known would give null. The dictionary is a
// handle, so the caller's own one gets the entry.
void AddKnown(const data::Dictionary& ids, const char* name, const std::string& id) {
    if (!id.empty()) ids.Set(name, id);
}

// What all platforms share.
class AbstractPlatformHelper : public PlatformHelper, public engine::Owner {
public:
    // The address is put together once, here, so a later change of the startup info has no effect
    // on it.
    AbstractPlatformHelper(const PlatformHelperServices& services, const char* className, const char* purchases)
        : _services(services), _logger(LoggerFactory::GetLogger(className)),
          _baseMtxUrl(
              AnalyticsServerUrl(Data::Opt<std::string>(services.Env.StartupInfo(), "analytics.url") + purchases)
                  .GetURL()) {}

    std::string GetUserId() const override { return _userId; }
    // Without storage the current id has to stand for the first one. InstalledPlatformHelper
    // overrides this.
    std::string GetRealUserId() override { return _userId; }
    std::string GetSource() const override { return {}; }
    std::string GetAdvertisingId() const override { return {}; }
    // Holds for the desktops and the web. Android and iOS answer false.
    bool DelayStartSession() const override { return true; }
    // Each call makes a new dictionary, which Android's GetQueryData relies on when it adds its
    // own keys to it.
    data::Dictionary GetAllAtributes() const override {
        auto& device = Device();
        return Data::Obj("deviceFamily", device.DeviceModel(), "deviceModel", device.DeviceModel(), "os",
                         device.OsVersion());
    }

    void RecordTransaction(std::uint32_t, const MTXTrackingData& purchase,
                           engine::Callback<void(bool)> callback) override {
        auto fields = purchase.GenerateRequestParams();
        // Has to come before the request is sent, as it may also take fields away: on iOS
        // "response" gives way to "transaction_data".
        Sign(fields);
        auto request = std::make_shared<net::NetworkRequest>(
            _baseMtxUrl, net::NetworkRequestOptions{.Method = net::NetworkRequestMethod::Post,
                                                    .ContentType = net::NetworkRequest::ContentTypeWWWForm,
                                                    .Body = fields,
                                                    .CompressBody = CompressRequests || IsAlwaysCompressed()});
        request->Timeout = 10000;
        // The callback below uses this helper, so the request names it as its owner.
        request->Owner = this;
        struct Purchase {
            std::string productId;
            engine::Callback<void(bool)> callback;
        };
        // The purchase is only a reference and may be gone when the answer comes, so its id is
        // copied. The shared pointer lets the lambda be copied without copying the callback.
        auto asked = std::make_shared<Purchase>(purchase.ProductId(), std::move(callback));
        request->Callback = [this, asked](const net::NetworkResponse& response) {
            // Without a callback the answer isn't even parsed.
            if (asked->callback) asked->callback(IsKnownProduct(response, asked->productId));
        };
        _services.Network.Load(std::move(request));
    }

protected:
    // Adds who buys.
    virtual void Sign(const data::Dictionary& fields) const = 0;

    // True on the desktops, which compress whatever CompressRequests says.
    virtual bool IsAlwaysCompressed() const { return false; }

    DeviceInfo& Device() const { return _services.System.DeviceInfo(); }
    // An identifier that can't be turned into text comes back empty.
    std::string Identifier(const char* name) const {
        return Data::CastOrConvertValue<std::string>(_services.Info.GetIdentifier(name)).value_or("");
    }

    // The player's id behind a social id that begins with "fb".
    static std::string FacebookIdIn(const std::string& socialId) {
        // "fb123" gives "123". A social id of another kind gives an empty text, and so does "fb"
        // alone.
        return socialId.starts_with("fb") ? socialId.substr(2) : "";
    }

    const PlatformHelperServices _services;
    const log::Logger _logger;
    // Set by the constructors of the subclasses. On Android it can change once more, when the
    // advertising id arrives.
    std::string _userId;

private:
    // The answer names the product once more.
    bool IsKnownProduct(const net::NetworkResponse& response, const std::string& productId) const {
        // A request that failed looks to the caller just like a product that the service doesn't
        // know: both are false.
        if (response.Result != net::NetworkResult::Success) return false;
        // Declared outside the try block so that the handler can log it. It is still empty there
        // if the body itself couldn't be read.
        std::string result;
        try {
            auto answer = response.GetJSONBody().AsDictionary();
            if (!answer || !Data::Has<std::string>(answer, "result")) return false;
            result = Data::Get<std::string>(answer, "result");
            // The "result" is a text that holds JSON of its own, so it is parsed a second time. If
            // it holds {"product":{"app_store_id":"gems10"}}, the answer is true for the product
            // "gems10" and false for "gems20".
            auto product = Data::Get<data::Dictionary>(data::JSON::Parse<data::Dictionary>(result), "product");
            return Data::Opt<std::string>(product, "app_store_id") == productId;
        } catch (const Error& error) {
            // A result that isn't JSON, or has no product in it, ends here and counts as a
            // refusal. The log shows it as it was received.
            _logger.Debug("Record transaction call refused the purchase: - {0}. Parse error: {1}", result,
                          error.Message());
            return false;
        }
    }

    const std::string _baseMtxUrl;
};

// Platforms on which the first id that was ever used outlives the run.
class InstalledPlatformHelper : public AbstractPlatformHelper, public persist::Persistable {
public:
    // The class name serves both the logger and the persistence entry, so each platform has to
    // pass its own.
    InstalledPlatformHelper(const PlatformHelperServices& services, const char* className, const char* purchases)
        : AbstractPlatformHelper(services, className, purchases),
          _handle(services.Persistence.Register(*this, className)) {}

    std::string GetRealUserId() override {
        // An empty id isn't stored, so a later call can still pick up the first real one. If "A"
        // is the id at the first call and "B" arrives afterwards, GetUserId gives "B" and this
        // goes on giving "A", in later runs too.
        if (_storedUserId.empty() && !_userId.empty()) {
            _storedUserId = _userId;
            // What gets written is _storedUserId, by way of persist(), so it has to be set before
            // this.
            _handle->Persist();
        }
        return _storedUserId;
    }

    // The version isn't looked at in recover, which knows just the one key.
    std::uint32_t PersistableVersion() const override { return 0; }
    void recover(const std::string&, std::uint32_t, const data::Dictionary& blob) override {
        // A blob without an id leaves the present one as it is.
        if (auto id = Data::Opt<std::string>(blob, "storedUserId"); !id.empty()) _storedUserId = id;
    }
    data::Dictionary persist(const std::string&) override { return Data::Obj("storedUserId", Known(_storedUserId)); }

protected:
    // Asked anew on each call, so it follows the social id when that changes during the run.
    std::string FacebookId() const { return FacebookIdIn(_services.State.SocialId().value_or("")); }

private:
    // Declared before _handle because the handle's Register call already gets this object: the
    // text has to exist by then.
    std::string _storedUserId;
    const std::shared_ptr<persist::PersistenceHandle> _handle;
};

// Chooses the id in this order: "idfa" from the startup info, the advertising id, the client's
// "userId".
class AndroidPlatformHelper : public InstalledPlatformHelper {
public:
    explicit AndroidPlatformHelper(const PlatformHelperServices& services)
        : InstalledPlatformHelper(services, "gs.analytics.AndroidPlatformHelper", MobilePurchases) {
        _userId = Data::Opt<std::string>(services.Env.StartupInfo(), "idfa");
        // An id from the startup info is final: the event below isn't registered, so the device's
        // own id can't replace it.
        if (!_userId.empty()) return;
        _userId = GetAdvertisingId();
        if (_userId.empty()) _userId = Identifier("userId");
        // The device may need some time to tell its id.
        Device().OnAdvertisingIDReady.Register(this, [this] {
            // Takes the place of the "userId" chosen above. An empty id changes nothing, and a
            // first id that is stored already stays.
            if (auto id = GetAdvertisingId(); !id.empty()) _userId = id;
        });
    }
    std::string GetPlatformName() const override { return "Android"; }
    std::string GetAdvertisingId() const override { return Device().AdvertisingIdentifier(); }
    bool DelayStartSession() const override { return false; }
    data::Dictionary GetQueryData() const override {
        auto data = GetAllAtributes();
        data.Set("macAddress", Known(Device().MacAddress()));
        data.Set("facebookId", Known(FacebookId()));
        return data;
    }
    data::Dictionary GetAllUserId() const override {
        // The three cases differ: the first two are null when unknown, "advertiser_id" is then an
        // empty text, and "facebookId" isn't there at all.
        auto ids = Data::Obj("androidId", Known(Identifier("userId")), "macAddress", Known(Device().MacAddress()),
                             "advertiser_id", GetAdvertisingId());
        AddKnown(ids, "facebookId", FacebookId());
        return ids;
    }

protected:
    // The key is the same on the web, while the desktops use "user_id".
    void Sign(const data::Dictionary& fields) const override { fields.Set("iphone_id", _userId); }
};

class iOSPlatformHelper : public InstalledPlatformHelper {
public:
    explicit iOSPlatformHelper(const PlatformHelperServices& services)
        : InstalledPlatformHelper(services, "gs.analytics.iOSPlatformHelper", ApplePurchases) {
        // The vendor's id comes first. The advertising id is used just where there is none.
        _userId = Device().VendorIdentifier();
        if (_userId.empty()) _userId = GetAdvertisingId();
    }
    std::string GetPlatformName() const override { return "iOS"; }
    std::string GetAdvertisingId() const override { return Device().AdvertisingIdentifier(); }
    bool DelayStartSession() const override { return false; }
    data::Dictionary GetQueryData() const override {
        auto& device = Device();
        return Data::Obj("deviceFamily", device.DeviceModel(), "os", device.OsVersion(), "deviceModel",
                         device.DeviceModel(), "idfv", Known(device.VendorIdentifier()), "idfa",
                         Known(GetAdvertisingId()), "facebookId", Known(FacebookId()));
    }
    data::Dictionary GetAllUserId() const override {
        // Unknown ids are left out here, while GetQueryData lists them as null.
        auto ids = data::Dictionary::New();
        AddKnown(ids, "idfv", Device().VendorIdentifier());
        AddKnown(ids, "idfa", GetAdvertisingId());
        AddKnown(ids, "facebookId", FacebookId());
        return ids;
    }

protected:
    void Sign(const data::Dictionary& fields) const override {
        // Add doesn't accept a key that is there already, so the purchase's extra values mustn't
        // contain "idfv".
        fields.Add("idfv", Device().VendorIdentifier());
        auto receipt = Data::Opt<std::string>(fields, "response");
        // The receipt goes out under another name, so the field has to be read before it is
        // removed. Without a receipt the request is still sent, with neither of the two fields.
        fields.Remove("response");
        if (receipt.empty())
            _logger.Error("Response Code is empty");
        else
            fields.Set("transaction_data", Readable(receipt));
    }

private:
    // Receipts of the old format are sent as the text that they hold.
    static std::string Readable(const std::string& receipt) {
        // The decoder takes the alphabet for links, while receipts come in the usual one: "ab+/"
        // becomes "ab-_". The receipt itself stays untouched, as it may have to be returned.
        std::string forLinks = receipt;
        std::ranges::replace(forLinks, '+', '-');
        std::ranges::replace(forLinks, '/', '_');
        try {
            std::string text = util::Base64URLSafe::Decode(forLinks);
            std::size_t first = text.find_first_not_of(" \t\r\n");
            // The old format shows in its first visible character. A receipt that starts with "ew"
            // decodes to a text that starts with "{", and the text is sent. One that starts with
            // "MIIT" decodes to "0" and is sent as it came. A blank text has no such character, so
            // npos is tested before the index is used.
            return first != text.npos && text[first] == '{' ? text : receipt;
        } catch (const FormatError&) {
            // What isn't Base64 goes out unchanged.
            return receipt;
        }
    }
};

// What the three desktops share. Their id comes from the client information alone and stays as it
// is for the whole run.
class StandalonePlatformHelper : public InstalledPlatformHelper {
public:
    StandalonePlatformHelper(const PlatformHelperServices& services, const char* className)
        : InstalledPlatformHelper(services, className, MobilePurchases) {
        _userId = Identifier("userId");
    }
    std::string GetSource() const override { return Identifier("source"); }
    data::Dictionary GetQueryData() const override {
        auto& device = Device();
        return Data::Obj("deviceFamily", device.DeviceModel(), "os", device.OsVersion(), "deviceModel",
                         device.DeviceModel(), "macAddress", Known(device.MacAddress()));
    }
    data::Dictionary GetAllUserId() const override {
        return Data::Obj("macAddress", Known(Device().MacAddress()), "userId", Known(_userId));
    }

protected:
    void Sign(const data::Dictionary& fields) const override { fields.Set("user_id", _userId); }
    bool IsAlwaysCompressed() const override { return true; }
};
// The desktop classes differ in the platform's name and in the name for log and storage.
class WindowsPlatformHelper : public StandalonePlatformHelper {
public:
    explicit WindowsPlatformHelper(const PlatformHelperServices& services)
        : StandalonePlatformHelper(services, "gs.analytics.WindowsPlatformHelper") {}
    std::string GetPlatformName() const override { return "Windows"; }
};
// Serves the editor as well, on whatever system that runs.
class OSXPlatformHelper : public StandalonePlatformHelper {
public:
    explicit OSXPlatformHelper(const PlatformHelperServices& services)
        : StandalonePlatformHelper(services, "gs.analytics.OSXPlatformHelper") {}
    std::string GetPlatformName() const override { return "OSX"; }
};
class LinuxPlatformHelper : public StandalonePlatformHelper {
public:
    explicit LinuxPlatformHelper(const PlatformHelperServices& services)
        : StandalonePlatformHelper(services, "gs.analytics.LinuxPlatformHelper") {}
    std::string GetPlatformName() const override { return "Linux"; }
};

// Knows the player by the Facebook id in the startup info alone. With any other social id the user
// id is empty. Nothing is stored between runs.
class WebPlatformHelper : public AbstractPlatformHelper {
public:
    explicit WebPlatformHelper(const PlatformHelperServices& services)
        : AbstractPlatformHelper(services, "gs.analytics.WebPlatformHelper", MobilePurchases) {
        _userId = FacebookIdIn(Data::Opt<std::string>(services.Env.StartupInfo(), "socialId"));
    }
    std::string GetPlatformName() const override { return Identifier("platformName"); }
    std::string GetSource() const override { return Identifier("source"); }
    data::Dictionary GetQueryData() const override {
        auto data = data::Dictionary::New();
        for (const char* name : {"platformName", "browserVersion", "browserName"})
            data.Set(name, _services.Info.GetIdentifier(name));
        return data;
    }
    // The browser takes the place of the device model and system that the base would report.
    data::Dictionary GetAllAtributes() const override { return GetQueryData(); }
    data::Dictionary GetAllUserId() const override { return Data::Obj("facebookId", Known(_userId)); }

protected:
    void Sign(const data::Dictionary& fields) const override { fields.Set("iphone_id", _userId); }
};
}

std::unique_ptr<PlatformHelper> PlatformHelperFactory::CreatePlatformHelper(const PlatformHelperServices& services) {
    // Asked before the platform, so the editor gets this helper even if the device info names a
    // phone.
    if (services.System.isEditor()) return std::make_unique<OSXPlatformHelper>(services);
    switch (services.System.DeviceInfo().Platform()) {
    case system::Platform::iOS: return std::make_unique<iOSPlatformHelper>(services);
    case system::Platform::Android: return std::make_unique<AndroidPlatformHelper>(services);
    case system::Platform::Web: return std::make_unique<WebPlatformHelper>(services);
    case system::Platform::StandaloneWindows: return std::make_unique<WindowsPlatformHelper>(services);
    case system::Platform::StandaloneOSX: return std::make_unique<OSXPlatformHelper>(services);
    case system::Platform::StandaloneLinux: return std::make_unique<LinuxPlatformHelper>(services);
    case system::Platform::Undefined: break;
    }
    // Reached for Undefined and for a value that the switch doesn't list.
    throw APIError("Can't create PlatformHelper");
}
}
