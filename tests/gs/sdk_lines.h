#pragma once
#include "gs/data/format.h"
#include "gs/data/log.h"

// Collects what the SDK logs from warnings on, a line each.
struct SDKLines : gs::log::LogManager {
    SDKLines() { gs::LoggerFactory::SetManager(this); }
    bool IsLogEnabled(const std::string&, gs::log::LogLevel level) override { return level >= gs::log::LogLevel::Warn; }
    void Log(gs::log::LogLevel, const std::string&, std::string_view format,
             std::span<const gs::data::Value> arguments) override {
        text += arguments.empty() ? std::string(format) : gs::data::FormatValues(format, arguments);
        text += '\n';
    }

    // What came since the last call.
    std::string Take() { return std::exchange(text, {}); }
    std::string text;
};
