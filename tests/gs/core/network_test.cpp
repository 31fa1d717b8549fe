/*
 * Checks how requests turn their bodies and queries into text, how responses read theirs, and how
 * long the back-off waits between attempts. A request encodes and possibly compresses its body
 * when it is built from options, so the tests compare Body, the bytes to send, with RawBodyString,
 * the text before compression. The last test needs a running system; the others work on plain
 * objects.
 */
#include "gs/core/net/network_request.h"
#include "gs/core/net/network_response.h"
#include "gs/core/net/network_utils.h"
#include "gs/core/util/exponential_back_off.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/core/errors.h"
#include "tests/gs/core/system/system_test.h"
#include <zlib.h>

using namespace gs;
using data::Data;
using net::NetworkRequest;
using net::NetworkRequestOptions;

namespace {

std::string Unpacked(const std::string& bytes) {
    // The text must fit in 10000 bytes, because inflate is called just once. It is cut to its real
    // length afterwards.
    std::string text(10000, '\0');
    z_stream stream{};
    // 15 is the largest window, and adding 16 makes zlib expect a gzip header instead of its own.
    inflateInit2(&stream, 15 + 16);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(text.data());
    stream.avail_out = uInt(text.size());
    inflate(&stream, Z_FINISH);
    text.resize(stream.total_out);
    inflateEnd(&stream);
    return text;
}

TEST(NetworkRequest, BodiesAreWrittenByTheirType) {
    auto Json = [](std::size_t size) {
        NetworkRequestOptions options;
        options.ContentType = NetworkRequest::ContentTypeJson;
        // The quotes around a JSON string add two characters, so the body has exactly the size
        // asked for. Bodies of more than 200 are compressed.
        options.Body = std::string(size - 2, 'x');
        return NetworkRequest("a", options);
    };
    EXPECT_EQ(Json(200).ContentEncoding(), "identity");
    NetworkRequest packed = Json(201);
    EXPECT_EQ(packed.ContentEncoding(), "gzip");
    EXPECT_EQ(packed.ContentType(), "application/json");
    EXPECT_EQ(Unpacked(packed.Body), packed.RawBodyString);

    NetworkRequest late("a");
    // A body set after construction is sent as it is, even though its 502 characters are over the
    // limit.
    late.SetJSONBody(std::string(500, 'x'));
    EXPECT_EQ(late.ContentEncoding(), "identity");
    EXPECT_EQ(late.Body, late.RawBodyString);
    EXPECT_THROW(late.SetJSONBody(data::Value::Hold<std::function<void()>>([] {})), data::DataError);

    NetworkRequestOptions form;
    form.ContentType = NetworkRequest::ContentTypeWWWForm;
    // Null members are left out. The inner dictionary is written as a form itself, e=1, and then
    // escaped as a value.
    form.Body = Data::Obj("a", 1, "b", nullptr, "c", "x y", "d", Data::Obj("e", 1));
    EXPECT_EQ(NetworkRequest("a", form).Body, "a=1&c=x%20y&d=e%3D1");

    NetworkRequestOptions plain;
    plain.ContentType = std::nullopt;
    plain.Body = "text";
    EXPECT_FALSE(NetworkRequest("a", plain).ContentType());
    // Without a content type only a string will do.
    plain.Body = 5;
    EXPECT_EQ(ErrorOf([&] { NetworkRequest("a", plain); }), "Body isn't either a JSON or a WWWForm or a string");
}

TEST(NetworkRequest, AddsTheQueryToTheAddress) {
    for (auto [url, expected] :
         {std::pair("a", "a?x=a%20b%26c"), {"a?", "a?x=a%20b%26c"}, {"a?b=2", "a?b=2&x=a%20b%26c"}}) {
        NetworkRequest request(url);
        request.Query["x"] = "a b&c";
        EXPECT_EQ(request.BuildUrl(), expected);
    }
    EXPECT_THROW(NetworkRequest("").BuildUrl(), NullReferenceError);
    NetworkRequest request("u");
    EXPECT_EQ(request.ToString(), "Url: u\nQuery: {}\nBody: \nCompressed: True");
    request.RequestId = 7;
    EXPECT_TRUE(request.ToString().ends_with("\nId: 7"));
    // Here an inner dictionary becomes JSON, unlike in a form body, and booleans are written with
    // a capital. Only ToQueryString escapes the values; GenerateUrlWithQuery leaves them as they
    // are.
    auto members = Data::Obj("a", 1, "b", nullptr, "c", "x y", "d", Data::Obj("e", 1), "f", true);
    EXPECT_EQ(NetworkUtils::ToQueryString(members, true), "a=1&c=x%20y&d=%7B%22e%22%3A1%7D&f=True");
    EXPECT_EQ(NetworkUtils::GenerateUrlWithQuery("u", members), "u?a=1&c=x y&d={\"e\":1}&f=True");
    EXPECT_EQ(NetworkUtils::GenerateUrlWithQuery("u", nullptr), "u");
    LogLines log;
    // Four of the five members remain, as the null one is left out, and a line is logged.
    // ToNameValueCollection keeps it, without a value.
    EXPECT_EQ(NetworkUtils::ToWWWForm(members).size(), 4u);
    EXPECT_EQ(log.Take().size(), 1u);
    EXPECT_FALSE(NetworkUtils::ToNameValueCollection(members)[1].second);
}

TEST(NetworkResponse, ReadsItsBodyByItsType) {
    struct Case {
        const char* type;
        const char* body;
        const char* json;
    } cases[] = {
        {"application/json; charset=utf-8", "{\"a\":1}", "{\"a\":1}"},
        {"Application/JSON", "{\"a\":1}", "null"},
        {"application/json", "{\"a\":", "null"},
        {"text/plain", "{}", "null"},
    };
    for (auto& [type, body, json] : cases) {
        net::NetworkResponse response(1);
        response.SetHeaders({{"Content-Type", type}, {"X-GS-ClientId", "c1"}});
        response.Body = body;
        EXPECT_EQ(data::JSON::Stringify(response.GetJSONBody()), json) << type;
        EXPECT_EQ(response.Header("x-gs-clientid"), "c1");
    }
    net::NetworkResponse response(1);
    // This byte alone isn't valid UTF-8, so the body is read as Latin-1. Valid UTF-8 is kept.
    response.Body = "caf\xE9";
    EXPECT_EQ(response.GetStringBody(), "café");
    response.Body = "café";
    EXPECT_EQ(response.GetStringBody(), "café");
}

class BackOffTest : public SystemTest {};
TEST_F(BackOffTest, WaitsLongerEachTimeUpToALimit) {
    StartSystem();
    util::ExponentialBackOff backOff(*sys);
    // Delays are random, so many rounds are needed to test the bounds.
    for (int round = 0; round < 50; round++) {
        // The bounds fit a delay of 10000 that doubles each time, give or take half: the fifth is
        // 160000, hence 80000 to 240000. From the sixth on they stay at 150000 to 300000.
        for (auto [low, high] : {std::pair(5000, 15000),
                                 {10000, 30000},
                                 {20000, 60000},
                                 {40000, 120000},
                                 {80000, 240000},
                                 {150000, 300000},
                                 {150000, 300000}}) {
            int delay = backOff.NextBackOff();
            EXPECT_TRUE(delay >= low && delay < high) << delay;
        }
        // Takes the next round back to the first range.
        backOff.Reset();
    }
}
}
