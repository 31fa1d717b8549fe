/*
 * Streams an archive from a server into an entry of the cache and tells the caller how that went.
 * Fetch opens the entry, hands its stream to the network request and closes it when the response
 * is in. The body of a refusal lands in that same entry, from which handleDownloadError reads the
 * reason, so the caller has to keep the entry until it has asked.
 */
#include "gs/config/configurationv2/archive_download.h"
#include "gs/config/configurationv2/config_cache.h"
#include "gs/core/net/network.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/state/file/file_system.h"

namespace gs::configurationv2 {

using data::Data;
using net::NetworkResult;
using Code = ConfigResult::Code;

void ArchiveDownload::Fetch(const Order& order, Answer answer) {
    _logger.Debug("download: url={0} path={1} operation={2}", order.url, order.name, order.operation);
    std::shared_ptr<std::ostream> stream;
    try {
        // From here on the old content of the entry is gone, whatever the server answers, so an
        // order must not name an entry that is still needed.
        stream = _cache.OpenWrite(order.name, true);
        if (!stream) throw IOError("The cache is switched off");
    } catch (const file::FileInUseError& error) {
        _logger.Warn("Sharing violation (download already in progress?) on path {0}", order.name);
        return answer({Code::Busy, ConfigError::NONE, 0, error.Message()}, nullptr);
    } catch (const Error& error) {
        _logger.Error("Exception: {0}", error.Message());
        return answer({Code::RedeemError, ConfigError::NONE, 0, error.Message()}, nullptr);
    }

    auto request = std::make_shared<net::NetworkRequest>(order.url);
    request->Owner = _owner;
    request->Timeout = order.timeout;
    request->IgnoreConnectivity = order.ignoreConnectivity;
    request->StreamUseAsync = order.isAsync;
    request->DownloadStream = stream;
    // 128 << 20 is 134217728. The shift is done in int before it is widened, and 2048 << 20 would
    // no longer fit.
    constexpr std::int64_t longest = 128 << 20;
    request->AnswerLimit = longest;
    struct Waiting {
        Order order;
        std::shared_ptr<std::ostream> stream;
        Answer answer;
    };
    // The callback runs after Fetch has returned, so it needs its own copy of the order. The text
    // of "operation" is not copied with it, only the pointer, and has to outlive the request.
    auto waiting = std::make_shared<Waiting>(Waiting{order, std::move(stream), std::move(answer)});
    request->Callback = [this, waiting](const net::NetworkResponse& response) {
        auto& [order, stream, answer] = *waiting;
        _logger.Debug("download: response.Result={0}", engine::NameOf(response.Result));
        if (response.Result == NetworkResult::Timeout) {
            _logger.Error("Timed out {0}", order.operation);
            auto text = data::Format("Timed out after {0}ms", order.timeout);
            return answer({Code::RedeemTimeout, ConfigError::NONE, 0, text}, &response);
        }
        // Like a timeout, this ends without CloseWrite, so the entry is not complete and can't be
        // used.
        if (response.Result != NetworkResult::Success) {
            _logger.Error("Error {0}: {1}", order.operation, response.ErrorMessage);
            return answer({Code::RedeemNetworkError, ConfigError::NONE, 0, response.ErrorMessage}, &response);
        }
        try {
            // Closed before the status is looked at, since handleDownloadError can read the body
            // of a refusal only from a complete entry.
            _cache.CloseWrite(order.name, stream);
        } catch (const Error& error) {
            _logger.Error("Error {0}: {1}", order.operation, error.Message());
            return answer({Code::RedeemError, ConfigError::NONE, 0, error.Message()}, &response);
        }
        if (response.Status != 200) return answer({Code::RedeemHTTPError, {}, response.Status}, &response);
        _lastError.clear();
        _logger.Debug("Downloaded {0} to {1}", order.url, order.name);
        answer({Code::Changed}, &response);
    };
    _network.Load(request);
}

// The message is the field "message" of a JSON body, else the whole body, else "Unknown error". An
// empty body with status 500 while "redeeming token" logs "Error redeeming token: 500: Unknown
// error".
ConfigResult ArchiveDownload::handleDownloadError(int status, const std::string& name, const char* operation) {
    ConfigResult result{Code::RedeemHTTPError, ConfigError::NONE, status, "Unknown error"};
    std::string text = _cache.ReadAllText(name).value_or("");
    if (!text.empty()) result.Message = text;
    if (text.starts_with('{')) {
        try {
            auto body = data::JSON::Parse<data::Dictionary>(text);
            result.Error = ConfigError(Data::Opt<int>(body, "code"));
            result.Message = Data::Opt<std::string>(body, "message", text);
        } catch (const Error&) {
            // Then the text itself is the message.
        }
    }
    std::string code = result.Error == ConfigError::NONE ? "" : ": " + std::string(engine::NameOf(result.Error));
    auto line = data::Format("Error {0}: {1}{2}: {3}", operation, status, code, *result.Message);
    // A server may wish for the same again with each answer.
    if (std::exchange(_lastError, line) != line) _logger.Error("{0}", line);
    return result;
}
}
