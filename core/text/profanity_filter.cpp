/*
 * Finds and masks foul words in names, one blank-separated word at a time. A word is turned into
 * several readings: signs become the letters they resemble, lookalike letters become Latin ones,
 * and capitals become small. Each reading is compared with the listed words as a whole and
 * searched for the patterns. ContainsProfanity stops at the first hit, while ReturnClean puts
 * signs in place of what was found. The lists come from the ProfanityWords record and are prepared
 * once, on first use.
 */
#include "core/text/profanity_filter.h"
#include "core/text/word_pattern.h"
#include "core/util/text.h"
#include "engine/base/random.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"
#include "gs/data/text.h"
#include <unordered_set>

static const engine::Register<ProfanityWords> registered("ProfanityWords");

// With Missing::New the answer is never none, so Lists can read it without a check.
engine::Ref<ProfanityWords> ProfanityWords::instance() { return Shipped<ProfanityWords>("Profanity", Missing::New); }
void ProfanityWords::Describe(engine::Fields& fields) { ENGINE_FIELDS(Words, Patterns); }

namespace {
// The patterns are put in lower case here but the words are not. Readings are in lower case, so a
// listed word with a capital can only match through ReplaceSpecialChars, which keeps capitals.
struct Lists {
    std::unordered_set<std::string> words;
    WordPattern patterns;
    Lists() : patterns(gs::data::LowerCase(ProfanityWords::instance()->Patterns)) {
        for (auto word : engine::Split(ProfanityWords::instance()->Words, ';')) words.emplace(word);
    }
};
constinit engine::Global<std::unique_ptr<Lists>> lists;
const Lists& Loaded() {
    // Built once and then kept, so a later change to the record has no effect on a running game.
    if (!*lists) *lists = std::make_unique<Lists>();
    return **lists;
}

// Letters that a sign can stand for. The order counts: 13 is a b before a lone 1 becomes an i.
constexpr std::string_view looksLikeB = "b";
struct Fold {
    std::vector<std::string_view> signs;
    std::string_view letter;
};
const std::vector<Fold>& Folds() {
    // Each row is applied to the whole text before the next one, and sees what the earlier rows
    // left. "13ad" becomes "bad" in the second row, so the later rows for 1 and 3 find nothing.
    static const std::vector<Fold> folds{
        {{",", "|", ".", "=", "-", "_", ":", "/", "*", ";"}, ""},
        {{"13", "|3", "l3", "ß", "ẞ", "Β", "β"}, looksLikeB},
        {{"1)", "|)"}, "d"},
        {{"4", "@", "Á", "á", "À", "Â", "à", "â", "Ä", "ä", "Ã", "ã", "Å", "å", "α", "Δ", "Λ", "λ"}, "a"},
        {{"5", "$", "∫", "ş", "Ş"}, "s"},
        {{"1", "|", "/", "\\", "!", "Ì", "Í", "Î", "Ï", "ì", "í", "î", "ï"}, "i"},
        {{"0", "ø", "ó", "ò", "ô", "õ", "Ο", "ο", "Φ", "¤", "°"}, "o"},
        {{"ğ", "Ğ"}, "g"},
        {{"3", "€", "È", "è", "É", "é", "Ê", "ê", "∑", "ę", "Ę"}, "e"},
        {{"7", "+", "†", "τ"}, "t"},
        {{"2"}, "s"},
        {{"υ", "µ", "ù", "ú", "û", "Ú", "Ù", "ü"}, "u"},
        {{"æ"}, "ae"},
        {{"κ"}, "k"},
        {{"ƒ", "Ƒ"}, "f"},
        {{"®"}, "r"},
        {{"ρ", "Ρ", "¶", "þ"}, "p"},
        {{"η", "Π"}, "n"},
        {{"ω", "ψ", "Ψ"}, "w"},
        {{"Ç", "ç", "¢", "ć", "Ć", "ĉ", "Ĉ"}, "c"}};
    return folds;
}

// Letters of other scripts that look like ours.
constexpr std::pair<std::u32string_view, char> twins[] = {
    {U"аАΑ", 'a'},   {U"вВьЬΒ", 'b'}, {U"сС", 'c'},  {U"ԁ", 'd'},   {U"еЕёЁΕ", 'e'}, {U"нНһҺΗ", 'h'},
    {U"іІїЇΙ", 'i'}, {U"јЈ", 'j'},    {U"кКΚ", 'k'}, {U"мМΜ", 'm'}, {U"пΝ", 'n'},    {U"оОΟ", 'o'},
    {U"рРΡ", 'p'},   {U"ԛ", 'q'},     {U"г", 'r'},   {U"ѕЅ", 's'},  {U"тТΤ", 't'},   {U"ѵѴ", 'v'},
    {U"ԝ", 'w'},     {U"хХΧ", 'x'},   {U"уУΥ", 'y'}, {U"Ζ", 'z'}};

// Nobody sees them: joiners, marks of direction, soft hyphens, choices of a picture.
bool IsInvisible(char32_t letter) {
    return letter == 0xAD || letter == 0x34F || letter == 0x61C || letter == 0x180E || letter == 0xFEFF ||
           (letter >= 0x200B && letter <= 0x200F) || (letter >= 0x202A && letter <= 0x202E) ||
           (letter >= 0x2060 && letter <= 0x206F) || (letter >= 0xFE00 && letter <= 0xFE0F);
}

// The text as the eye reads it: without what can't be seen, in letters of usual width and of our own script.
std::string AsSeen(std::string_view text) {
    // Wide letters lie at a fixed distance from the usual ones: 0xFF01 - 0x21 is 0xFEE0, so the
    // wide A at 0xFF21 becomes 0x41, a plain "A".
    constexpr char32_t firstWide = 0xFF01, lastWide = 0xFF5E, wide = firstWide - U'!';
    std::string seen;
    for (std::size_t at = 0; at < text.size();) {
        // NextCharacter moves `at` on; the loop has no step of its own.
        char32_t letter = engine::NextCharacter(text, at);
        if (IsInvisible(letter)) continue;
        if (letter >= firstWide && letter <= lastWide) letter -= wide;
        for (auto& [letters, twin] : twins)
            if (letters.find(letter) != letters.npos) letter = char32_t(twin);
        engine::AppendCharacter(seen, letter);
    }
    return seen;
}
}

// Applies the rows one after the other, with `b` as the letter for whatever looks like a b. "$4nd"
// first becomes "$and", then "sand". The first row has an empty letter and so deletes its signs,
// which joins "s.a.n.d" to "sand" before the other rows look at it.
static std::string Folded(std::string_view word, std::string_view b) {
    std::string text(word);
    for (auto& fold : Folds()) {
        auto letter = fold.letter == looksLikeB ? b : fold.letter;
        std::string next;
        for (std::size_t at = 0; at < text.size();) {
            std::string_view rest = std::string_view(text).substr(at);
            auto sign = std::ranges::find_if(fold.signs, [rest](auto sign) { return rest.starts_with(sign); });
            bool isSign = sign != fold.signs.end();
            // What is no sign is copied byte by byte. In UTF-8 the later bytes of a character
            // never look like the start of another, so no sign is found in the middle of one.
            next += isSign ? letter : rest.substr(0, 1);
            at += isSign ? sign->size() : 1;
        }
        // Only now may the text be replaced, since `rest` and the search looked into it during the
        // pass.
        text = std::move(next);
    }
    return text;
}
std::string ProfanityFilter::ReplaceSpecialChars(std::string_view word) { return Folded(word, looksLikeB); }

// What looks like a b can also be an ß. "Scheibe" is harmless, so these are two readings. So are the letters that were
// written, and those that are seen.
std::vector<std::string> ProfanityFilter::Readings(std::string_view word) {
    std::vector<std::string> readings;
    for (auto& spelling : {std::string(word), AsSeen(word)}) {
        // Lower case comes after AsSeen, because a wide capital turns into a plain capital there.
        auto lower = gs::data::LowerCase(spelling);
        for (auto b : {looksLikeB, std::string_view("ß")}) {
            auto reading = Folded(lower, b);
            // Equal readings are kept once. "sand" has a single one, "Spaß" has two, "spab" and
            // "spaß", and four is the most.
            if (std::ranges::find(readings, reading) == readings.end()) readings.push_back(std::move(reading));
        }
    }
    return readings;
}

const WordPattern& ProfanityFilter::ProfanityMatcher() { return Loaded().patterns; }
bool ProfanityFilter::IsListed(const std::string& word) { return Loaded().words.contains(word); }

bool ProfanityFilter::ContainsProfanity(std::string_view text) {
    for (auto word : engine::Split(text, ' ')) {
        // This spelling keeps its capitals, which the readings below have lost.
        if (IsListed(ReplaceSpecialChars(word))) return true;
        for (auto& reading : Readings(word))
            if (IsListed(reading) || ProfanityMatcher().IsFoundIn(reading)) return true;
    }
    return false;
}

std::string ProfanityFilter::ReturnClean(std::string_view text) {
    std::string clean;
    // Without this, an empty name could come back as a blank.
    if (text.empty()) return clean;
    for (auto word : engine::Split(text, ' ')) clean += CleanWord(word) + " ";
    return clean;
}

// Tries the listed words first, in all spellings, and masks the whole word on a hit. Otherwise the
// first reading with a pattern match is returned with only the matches masked. The rest of that
// word then appears as it was read, in lower case and with signs turned into letters. A word
// without a hit comes back as it was written.
std::string ProfanityFilter::CleanWord(std::string_view word) {
    auto readings = Readings(word), spellings = readings;
    spellings.push_back(ReplaceSpecialChars(word));
    for (auto& spelling : spellings)
        if (IsListed(spelling)) return GetRandomChars(engine::CountCharacters(spelling));
    for (auto& reading : readings) {
        auto matches = ProfanityMatcher().FindAll(reading);
        if (matches.empty()) continue;
        // One replacement covers all places of a match, so a match that was found twice is handled
        // once.
        std::unordered_set<std::string_view> masked;
        for (auto& match : matches)
            if (masked.insert(match).second)
                reading = CGUtil::ReplaceAll(std::move(reading), match, GetRandomChars(engine::CountCharacters(match)));
        return reading;
    }
    return std::string(word);
}

// Starts at a random sign and goes round from there: a length of 4 that starts at "$" gives
// "$&@%!". A length of 0 gives just "!". The length must not be negative, as it would turn into a
// huge unsigned number.
std::string ProfanityFilter::GetRandomChars(int length) {
    constexpr std::string_view signs = "@%#$&";
    std::string mask;
    auto first = std::size_t(engine::Random->Range(0, int(signs.size()) - 1));
    for (std::size_t i = 0; i < std::size_t(length); i++) mask += signs[(first + i) % signs.size()];
    return mask + "!";
}
