#pragma once
#include "engine/base/enum.h"
#include <cstdint>
#include <optional>
#include <string>

namespace gs::configurationv2 {

// The reasons that the configuration service gives when it refuses. The numbers are its own.
ENGINE_ENUM(ConfigError, NONE, ERROR, HTTP_ERROR, IO_ERROR, SECURITY_ERROR, BAD_JSON, INTERNAL_ERROR, BAD_REQUEST,
            BAD_NAME, BAD_VERSION, ALREADY_EXISTS, OLD_VERSION, BAD_STATE, BAD_TRANSITION, BAD_DOC, BAD_XFORM,
            BAD_OBJECT, BAD_FILTER, ALREADY_DELETED, EMBEDDED_NOT_FOUND, ROOT_OVERLAP, ROOT_CONFLICT, EMPTY_VARIANT,
            ROOT_NOT_FOUND, BAD_PAG_OFFSET, BAD_PAG_LIMIT, INVALID_ROOT_NAME, LOCKED, WHITELIST_CONFLICT,
            SELECT_CONFLICT, NOTHING_SELECTED, BAD_EXPRESSION, BAD_ID, ROOT_NOT_EMPTY, ROOT_IN_USE, TEST_NOT_ABORTED,
            DOCUMENT_READONLY, BAD_TIMESTAMP, INVALID_GAME_NAME, TEST_EXPIRED, PUSH_IN_PROGRESS, BAD_ENVIRONMENT,
            BAD_SORT_KEY, BAD_SORT_DIR)

// The result of one step of fetching the configuration.
struct ConfigResult {
    ENGINE_INNER_ENUM(Code, Unchanged, Changed, Busy, GetTokenNetworkError, GetTokenHTTPError, GetTokenTimeout,
                      GetTokenError, RedeemNetworkError, RedeemHTTPError, RedeemTimeout, RedeemError, ConfigServerError)
    Code Result = Code::Unchanged;
    ConfigError Error = ConfigError::NONE;
    std::int32_t HTTPStatus = 0;
    std::optional<std::string> Message;

    bool IsSuccess() const { return Result <= Code::Changed; }
    bool IsBusy() const { return Result == Code::Busy; }

    // Being busy counts as an error too.
    bool IsError() const { return !IsSuccess(); }

    bool IsTimeout() const { return Result == Code::GetTokenTimeout || Result == Code::RedeemTimeout; }
};
}
