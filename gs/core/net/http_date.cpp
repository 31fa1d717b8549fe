#include "gs/core/net/http_date.h"
#include "engine/base/clock.h"
#include "gs/core/util/date_time_extensions.h"
#include "gs/data/errors.h"
#include <ctime>
#include <iomanip>
#include <optional>
#include <sstream>

namespace gs::net {
namespace {

// A blank stands for any number of them. Names are read in English, whatever the locale.
constexpr const char* formats[] = {" %a , %d %b %Y %H:%M:%S GMT", " %a , %d-%b-%y %H:%M:%S GMT",
                                   " %a %b %d %H:%M:%S %Y"};

std::optional<std::tm> Read(const std::string& text, const char* format) {
    std::istringstream stream(text);
    stream.imbue(std::locale::classic());
    std::tm date{};
    stream >> std::get_time(&date, format);
    bool isWhole = !stream.fail() && (stream >> std::ws).eof();
    return isWhole ? std::optional(date) : std::nullopt;
}
}

data::DateTime HttpDate::Parse(const std::string& dateStr) {
    for (const char* format : formats)
        if (auto date = Read(dateStr, format)) {
            std::int64_t local = engine::ToLocalTime(std::int64_t(timegm(&*date)) * 1000);
            return {util::DateTimeExtensions::epoch0Ticks + local * 10'000, data::DateTime::Local};
        }
    throw FormatError("This is no date of a web server: " + dateStr);
}

std::string HttpDate::ToString(data::DateTime date) {
    std::time_t seconds = util::DateTimeExtensions::EpochMilliseconds(date) / 1000;
    std::tm parts{};
    gmtime_r(&seconds, &parts);
    std::ostringstream text;
    text.imbue(std::locale::classic());
    text << std::put_time(&parts, "%a, %d %b %Y %H:%M:%S GMT");
    return text.str();
}
}
