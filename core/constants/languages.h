#pragma once

// Languages by the names of their files in content/Terms.

namespace GameConst {
constexpr auto LANGUAGE_DEFAULT = "English";
constexpr auto LANGUAGE_SPANISH = "Spanish";
constexpr auto LANGUAGE_GERMAN = "German";
constexpr auto LANGUAGE_JAPANESE = "Japanese";
constexpr auto LANGUAGE_ARABIC = "Arabic";
constexpr auto LANGUAGE_THAI = "Thai";
}
