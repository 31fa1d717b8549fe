#include "gs/core/security/authentication.h"
#include "engine/base/text.h"
#include "gs/core/environment/environment.h"
#include "gs/core/net/network_request.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include <openssl/evp.h>
#include <openssl/hmac.h>

namespace gs::security {
namespace {
const di::Register<NullAuthentication> registeredNull("gs.security.NullAuthentication");
const di::Register<HMACAuthentication, environment::Environment, system::SystemServices>
    registered("gs.security.HMACAuthentication");

std::string Base64(const unsigned char* bytes, std::size_t count) {
    std::string text((count + 2) / 3 * 4 + 1, '\0');
    EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes, int(count));
    text.pop_back();
    return text;
}
}

HMACAuthentication::HMACAuthentication(environment::Environment& env, system::SystemServices& sys)
    : _sys(sys), _appVersion(sys.AppVersion()), _gameId(data::Data::Get<std::string>(env.StartupInfo(), "gameId")) {}

void HMACAuthentication::UpdateIdentifier(const std::optional<std::string>& identifier) {
    _identifier = identifier.value_or("");
    _secretKey = _identifier + SECRET_KEY_SEPARATOR + _gameId + SECRET_KEY_SEPARATOR + _appVersion;
}

engine::OrderedMap<std::string> HMACAuthentication::SignRequest(const net::NetworkRequest& request) {
    std::string date = engine::ToText(_sys.EpochMilliseconds() / 1000);
    std::string method = request.Method == net::NetworkRequestMethod::Post ? "POST" : "GET";
    std::string signedText = request.RawBodyString + date + request.Url + method + request.ContentType().value_or("") +
                             request.ContentEncoding().value_or("");
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    if (!HMAC(EVP_sha256(), _secretKey.data(), int(_secretKey.size()),
              reinterpret_cast<const unsigned char*>(signedText.data()), signedText.size(), digest, &length))
        throw Error("The request can't be signed");
    std::string authorization = "GS-HMAC-SHA256 Credential=\"" + _identifier +
                                "\",SignedHeaders=\"x-gs-date;x-gs-url;x-gs-method;content-type;content-encoding\""
                                ",Signature=\"" +
                                Base64(digest, length) + "\"";
    return {{"Authorization", authorization},
            {"X-GS-Date", date},
            {"X-GS-Url", request.Url},
            {"X-GS-Method", method},
            {"X-GS-GameVersion", _appVersion}};
}
}
