/*
 * Checks what the SDK finds out about the device it runs on: its identifiers, the platform's
 * figures, time zones, stored dates and store names. The device tests build a KivoDeviceInfo from
 * a startup descriptor and a Phone, whose advertising answer the test gives by hand. The time
 * tests set the engine's zone and wall clock and compare offsets around the change to summer time.
 * The tests without a fixture that depend on engine settings reset the engine first.
 */
#include "engine/platform/device.h"
#include "gs/core/platform/platform_options.h"
#include "gs/core/time_zone_utils.h"
#include "gs/core/util/date_time_extensions.h"
#include "gs/core/util/platform_utils.h"
#include "gs/data/calendar_date.h"
#include "gs/data/date_text.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/message_pack.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/core/errors.h"
#include "tests/gs/core/system/system_test.h"

using namespace gs;
using data::Data;

namespace {

// The answer of the maker's identity service. Without an answer the service fails.
constinit engine::Global<std::string> identity;
// Fails as long as the global identity is empty, which lets one class play both a working and a
// broken service.
class TavikManager : public tavik::IdentityProvider {
public:
    std::string GetTAVIK() override { return identity->empty() ? throw IOError("no identity") : *identity; }
};
// No test hands this class over. It is registered under a name, and its answer comes back through
// Tavik().
const engine::Register<TavikManager> tavikManager("gs.tavik.TavikManager");

// A phone whose advertising service answers what the test says.
class Phone : public system::KivoSystemAdapter {
public:
    // Keeps the callback instead of calling it, so that the test can answer later, once its
    // listener is registered.
    void RequestAdvertisingId(engine::OwnerRef, AdvertisingAnswer answer) override { this->answer = std::move(answer); }
    std::string GetMACAddress() const override { return "0A1B2C3D4E5F"; }
    AdvertisingAnswer answer;
};

class DeviceInfoTest : public FolderTest {
protected:
    // This id is the last resort, when the descriptor names no device.
    DeviceInfoTest() { engine::Device->SetUniqueId("u1"); }
    // Each call replaces the device info made before, so a reference from an earlier call is no
    // longer valid. The environment is local and ends on return, so the device info has to take
    // what it needs from it while it is constructed.
    system::KivoDeviceInfo& Info(const data::Dictionary& more = Data::Obj()) {
        auto startupInfo = Data::Obj("locale", "en", "store", "amazon");
        Data::AddAll(startupInfo, more);
        environment::DefaultEnvironment env;
        env.Init(startupInfo);
        return info.emplace(env, phone, "fr", "", tavik::InternalTavikHelper(env, phone));
    }
    Phone phone;
    std::optional<system::KivoDeviceInfo> info;
    LogLines log;
};

TEST_F(DeviceInfoTest, TheDescriptorNamesTheDeviceBeforeTheEngineDoes) {
    // The order is deviceIdentifier, socialId, then the engine's own id. A null deviceIdentifier
    // counts as missing, so "s1" wins in the second case.
    EXPECT_EQ(Info(Data::Obj("deviceIdentifier", "abc", "socialId", "s1")).DeviceIdentifier(), "abc");
    EXPECT_EQ(Info(Data::Obj("deviceIdentifier", nullptr, "socialId", "s1")).DeviceIdentifier(), "s1");
    EXPECT_EQ(Info().DeviceIdentifier(), "u1");
    // The instance's identifier is added after a dash, so two instances on one device differ: "u1"
    // becomes "u1-x", and the hardware address below gets the same ending.
    EXPECT_EQ(Info(Data::Obj("identifier", "x")).DeviceIdentifier(), "u1-x");
    EXPECT_EQ(info->MacAddress(), "0A1B2C3D4E5F-x");
}

TEST_F(DeviceInfoTest, TakesAnAdvertisingIdOnlyFromWhoAllowsIt) {
    // The id is kept only if tracking is allowed and there is no error. Listeners hear that the
    // matter is settled in all three cases, otherwise they would wait in vain for an id that was
    // refused.
    struct Case {
        bool tracking;
        const char* error;
        const char* id;
    } cases[] = {{true, "", "ad1"}, {false, "", ""}, {true, "no service", ""}};
    for (auto& [tracking, error, id] : cases) {
        int ready = 0;
        Info().OnAdvertisingIDReady.Register(engine::Nobody, [&] { ready++; });
        phone.answer("ad1", tracking, error);
        EXPECT_EQ(info->AdvertisingIdentifier(), id);
        EXPECT_EQ(ready, 1);
    }
}

TEST_F(DeviceInfoTest, AsksTheMakersIdentityServiceOnPhonesOnly) {
    // The identity is still empty, so the service throws, and the result is empty rather than the
    // device's id.
    EXPECT_EQ(Info().Tavik(), "") << "a service that fails stops nothing";
    *identity = "t1";
    EXPECT_EQ(Info().Tavik(), "t1");
    // Off the phone the service isn't consulted: identity still says "t1", but the device
    // identifier is used, from the engine or from the descriptor.
    engine::Device->IsMobile = false;
    EXPECT_EQ(Info().Tavik(), "u1");
    EXPECT_EQ(Info(Data::Obj("deviceIdentifier", "abc")).Tavik(), "abc");
}

using SystemAdapterTest = FolderTest;
TEST_F(SystemAdapterTest, ReadsThePlatform) {
    system::KivoSystemAdapter adapter;
    bool answered = false;
    // The adapter answers with an empty id and no error, and only in a later frame. A caller may
    // thus finish its own set-up after asking.
    adapter.RequestAdvertisingId(engine::Nobody, [&](const std::string& id, bool, const std::string& error) {
        answered = id.empty() && error.empty();
    });
    EXPECT_FALSE(answered);
    engine::RunFrames(2);
    EXPECT_TRUE(answered);

    // A machine without a network has no address.
    std::string address = adapter.GetMACAddress();
    // An address is written as pairs of capital hex digits without separators, like
    // "0A1B2C3D4E5F".
    EXPECT_TRUE(address.empty() ||
                (address.size() % 2 == 0 && address.find_first_not_of("0123456789ABCDEF") == std::string::npos))
        << address;
    EXPECT_NE(address, "000000000000") << "every machine's way to itself has that one";
    EXPECT_GE(adapter.GetDriveTotalSize(), adapter.GetDriveAvailableFreeSpace());

    // Megabytes here are millions of bytes, rounded to the nearest: 12,996,000 gives 13. Cutting
    // off would give 12, and so would units of 1,048,576 bytes, with 12.39.
    for (auto [bytes, megabytes] : {std::pair(12'340'000, 12), {12'996'000, 13}}) {
        engine::Device->SetMemoryInUse(bytes);
        EXPECT_EQ(adapter.GetProfiler().GetManagedHeapUsedSize(), megabytes);
    }
}

TEST(TimeZoneUtils, KnowsTheOffsetOfAnyDate) {
    engine::ResetEngine();
    // This is 1 July 2025.
    engine::Time->SetWallTime(1'751'328'000'000);
    // Offsets are in milliseconds and include summer time: Kolkata has 5.5 hours, which is
    // 19,800,000, and Paris has 2 hours in July. An unknown zone counts as 0 instead of failing.
    for (auto [zone, offset] : {std::pair("Asia/Kolkata", 19'800'000),
                                {"America/Sao_Paulo", -10'800'000},
                                {"Europe/Paris", 7'200'000},
                                {"No/Where", 0}}) {
        engine::Time->SetZone(zone);
        EXPECT_EQ(TimeZoneUtils::getTimeZoneOffsetMs(), offset);
        EXPECT_EQ(TimeZoneUtils::getTimeZoneOffset(zone), offset);
    }
    engine::Time->SetZone("Europe/Paris");
    EXPECT_EQ(TimeZoneUtils::getTimeZone(), "CEST");
    EXPECT_TRUE(TimeZoneUtils::isObservingDTS());

    // In Paris the clocks went forward on 30 March 2025 at 1:00 UTC, from 2:00 to 3:00.
    constexpr std::int64_t hour = 36'000'000'000;
    // Ticks last 100 nanoseconds, ten million to the second. The change lies 1,743,296,400 seconds
    // after the epoch, and an hour has 36,000,000,000 ticks.
    constexpr std::int64_t change = util::DateTimeExtensions::epoch0Ticks + 1'743'296'400 * 10'000'000ll;
    using data::DateTime;
    // A date marked Utc is taken as a moment. The moment of the change itself already belongs to
    // summer time.
    EXPECT_FALSE(TimeZoneUtils::isObservingDTS(DateTime{change - 1 * hour, DateTime::Utc}, "Europe/Paris"));
    EXPECT_TRUE(TimeZoneUtils::isObservingDTS(DateTime{change, DateTime::Utc}, "Europe/Paris"));
    // Without a kind the same ticks are read as the wall clock of the zone. They say 1:00, which
    // is before the jump at 2:00, so the offset is still one hour.
    EXPECT_EQ(TimeZoneUtils::getTimeZoneOffset(DateTime{change, DateTime::Unspecified}, "Europe/Paris"), 3'600'000)
        << "1:00 on the wall";
    EXPECT_EQ(TimeZoneUtils::getTimeZoneOffset(DateTime{change + 2 * hour, DateTime::Unspecified}, "Europe/Paris"),
              7'200'000)
        << "3:00 on the wall";
    // A Local date is read in the engine's zone, which is Paris since the call above: 3:00 less
    // two hours gives 1:00 UTC, the moment of the change.
    EXPECT_EQ(util::DateTimeExtensions::EpochMilliseconds({change + 2 * hour, DateTime::Local}), 1'743'296'400'000);
}

TEST(TimeZoneUtils, DatesAreStoredWithTheirKindAndMoment) {
    engine::ResetEngine();
    auto& messagePack = data::msgpack::MessagePack::Global();
    using data::DateTime;
    // St John's has a negative offset with half an hour, where hours and minutes must share the
    // sign. London in winter must be written as "+00:00", not "Z", or a Local date would come back
    // as Utc.
    for (auto [zone, winter, summer] : {std::tuple("America/St_Johns", "-03:30", "-02:30"),
                                        {"Europe/London", "+00:00", "+01:00"},
                                        {"Asia/Kathmandu", "+05:45", "+05:45"}}) {
        engine::Time->SetZone(zone);
        for (auto [month, offset] : {std::pair(1, winter), {7, summer}}) {
            // The 123,456,789 ticks are 12.3456789 seconds, so all seven decimals have to survive.
            DateTime date = util::AddTicks(util::CalendarDate::Midnight(2025, month, 15), 123'456'789);
            std::string text = data::Format("2025-0{0}-15T00:00:12.3456789", month);
            for (auto [kind, suffix] :
                 {std::pair(DateTime::Unspecified, ""), {DateTime::Utc, "Z"}, {DateTime::Local, offset}}) {
                date.In = kind;
                std::string bytes = messagePack.Write(date);
                // Reading the bytes as text shows the stored form: no ending without a kind, "Z"
                // for Utc and the offset of that very date for Local. Reading them as a date must
                // give back what was written.
                EXPECT_EQ(messagePack.ReadAs<std::string>(bytes), text + suffix) << zone;
                EXPECT_EQ(messagePack.ReadAs<DateTime>(bytes), date) << zone;
            }
            // Another device has written this. The moment stays the same.
            DateTime moved = messagePack.ReadAs<DateTime>(messagePack.Write("2025-07-01T12:00:00+02:00"));
            // 12:00 at +02:00 is 10:00 UTC, or five twelfths of a day. The result is a Local date,
            // whichever zone this device is in.
            EXPECT_EQ(data::ToUtc(moved).Ticks,
                      util::CalendarDate::Midnight(2025, 7, 1).Ticks + util::TicksPerDay / 12 * 5);
            EXPECT_EQ(moved.In, DateTime::Local);
        }
    }
}

TEST(DateTimeExtensions, CutsOffTowardsTheEpoch) {
    // A millisecond has 10,000 ticks. Minus 15,000 ticks are -1.5 ms and become -1, where rounding
    // down would give -2.
    for (auto [ticks, milliseconds] : {std::pair(9000, 0), {-9000, 0}, {-15000, -1}, {15000, 1}})
        EXPECT_EQ(util::DateTimeExtensions::EpochMilliseconds(
                      {util::DateTimeExtensions::epoch0Ticks + ticks, data::DateTime::Utc}),
                  milliseconds);
}

TEST(PlatformUtils, BelievesTheHostProgramFirst) {
    engine::ResetEngine();
    using util::PlatformUtils;
    engine::Device->Model = "P7";
    // With no capabilities set, the engine's device decides. Once the host program has given its
    // own, they replace both the platform and the device info.
    EXPECT_EQ(PlatformUtils::GetPlatform(), "android");
    EXPECT_TRUE(PlatformUtils::IsMobile());
    EXPECT_EQ(Data::Get<std::string>(PlatformUtils::GetDeviceInfo(), "deviceModel"), "P7");
    *PlatformUtils::gsCapabilities =
        util::GSCapabilities(Data::Obj("platform", "web", "deviceInfo", Data::Obj("deviceModel", "Browser")));
    EXPECT_FALSE(PlatformUtils::IsMobile());
    EXPECT_EQ(Data::Get<std::string>(PlatformUtils::GetDeviceInfo(), "deviceModel"), "Browser");
}

TEST(PlatformOptions, RefusesAnUnknownStore) {
    using platform::PlatformOptions;
    EXPECT_EQ(PlatformOptions::GetStore(PlatformOptions::STORE::SAMSUNG), "samsung");
    EXPECT_EQ(PlatformOptions::GetOS(PlatformOptions::OS::WEB), "web");
    // A value outside the enumeration gives nothing for the system, but throws for the store.
    EXPECT_FALSE(PlatformOptions::GetOS(PlatformOptions::OS(3)));
    EXPECT_EQ(ErrorOf([] { PlatformOptions::GetStore(PlatformOptions::STORE(6)); }), "The store 6 doesn't exist");
}
}
