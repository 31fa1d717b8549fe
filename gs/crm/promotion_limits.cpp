/*
 * Checks what a service sends for promotions before it is used: answers, formulas, popup
 * descriptions, addresses, file names, pictures and links. Checks of answers and descriptions
 * throw, while those of addresses, names and pictures return false, an empty string or null, so
 * that a caller can pass over a single picture. Pictures have their sides read from the head first
 * and are decoded only if these are within the limit. The functions share no state.
 */
#include "gs/crm/promotion_limits.h"
#include "engine/base/text.h"
#include "engine/net/url.h"
#include "engine/platform/files.h"
#include "engine/render/drawing.h"
#include "engine/render/texture.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <filesystem>
#include <set>

namespace gs::crm {

using data::Data;

namespace {

// Text and numbers count 0, and each dictionary or list adds 1 to its deepest entry: {"a": [1]}
// gives 2, and an empty list 1.
int DepthOf(const data::Value& value) {
    int below = 0;
    if (auto tree = value.AsDictionary()) {
        for (auto [key, inner] : tree) below = std::max(below, DepthOf(inner));
        return below + 1;
    }
    if (auto list = value.AsList()) {
        for (const data::Value& inner : list) below = std::max(below, DepthOf(inner));
        return below + 1;
    }
    return 0;
}

void CheckNumber(const data::Dictionary& place, const char* name, int least, int most) {
    // A number that is missing passes, and so do the bounds themselves.
    auto number = Data::GetProperty<int>(place, name);
    if (number && (*number < least || *number > most))
        throw APIError(std::string("The ") + name + " of a popup can't be " + std::to_string(*number));
}

void CheckPlace(const data::Dictionary& place, int leastSide) {
    for (auto name : {"x", "y"}) CheckNumber(place, name, -Limits::Place, Limits::Place);
    for (auto name : {"width", "height"}) CheckNumber(place, name, leastSide, Limits::Side);
}

// The part of an address up to its path, with the scheme in lower case.
std::string_view ServerOf(std::string_view address) {
    std::size_t start = address.find("://");
    if (start == address.npos) return {};
    return address.substr(0, std::min(address.find_first_of("/?#", start + 3), address.size()));
}

unsigned TwoBytes(std::string_view bytes, std::size_t at) {
    // The high byte comes first: 0x01 and 0x2c give 300. Without the casts, a char above 0x7f
    // could count as negative.
    return unsigned(std::uint8_t(bytes[at])) << 8 | std::uint8_t(bytes[at + 1]);
}

// Whether the size in a JPEG's head is small enough. It must be found just where the decoder finds it, or a second one
// could hide behind the first.
bool IsSmallJpeg(std::string_view bytes) {
    std::size_t at = 2;
    while (at + 9 < bytes.size()) {
        if (std::uint8_t(bytes[at]) != 0xff) return false;
        unsigned kind = std::uint8_t(bytes[at + 1]);
        // Any number of these may stand before the kind.
        if (kind == 0xff) {
            at++;
            continue;
        }
        // Of c0 to cf, the kinds c4 and cc hold tables and c8 is reserved, so none of them carries
        // a size.
        bool isFrame = kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc;
        if (isFrame)
            return TwoBytes(bytes, at + 5) <= Limits::PictureSide && TwoBytes(bytes, at + 7) <= Limits::PictureSide;
        bool hasLength = kind >= 0xc0 && !(kind >= 0xd0 && kind <= 0xd9);
        if (!hasLength || TwoBytes(bytes, at + 2) < 2) return false;
        // The length includes its own two bytes but not the two of the marker: from 2, a length of
        // 16 leads to 20. Below 2 it would be invalid.
        at += 2 + TwoBytes(bytes, at + 2);
    }
    return false;
}

bool IsSmallPng(std::string_view bytes) {
    // After 8 bytes of signature and 4 of length, the name of the first chunk stands at 12, the
    // width at 16 and the height at 20.
    if (bytes.size() < 24 || bytes.substr(12, 4) != "IHDR") return false;
    // Each side has four bytes. The upper two must be zero, or 70000 would pass for 4464.
    for (std::size_t side : {16, 20})
        if (TwoBytes(bytes, side) || TwoBytes(bytes, side + 2) > Limits::PictureSide) return false;
    return true;
}

// It is decoded when it arrives, so that a broken one is known before anybody waits for it.
struct DecodedTexture : engine::Texture {
    explicit DecodedTexture(engine::Pixels pixels) {
        _width = pixels.width;
        _height = pixels.height;
        _pixels = std::move(pixels.rgba);
    }
};
}

data::Dictionary ReadAnswer(std::string_view body) {
    if (body.size() > Limits::AnswerBytes) throw APIError("The answer is too large");
    data::Dictionary answer;
    try {
        answer = data::JSON::Parse(body).AsDictionary();
    } catch (const Error&) {
        // Its text contains the whole answer.
    }
    // Catches text that couldn't be parsed as well as JSON whose outermost value is no dictionary.
    if (!answer) throw APIError("The answer can't be read");
    if (DepthOf(answer) > Limits::Depth) throw APIError("The answer is nested too deep");
    return answer;
}

void CheckFormulas(const data::List& formulas) {
    if (formulas && formulas.Count() > Limits::Formulas) throw APIError("There are too many formulas");
    if (formulas)
        for (const data::Value& formula : formulas)
            if (!formula.IsText() || formula.Text().size() > Limits::FormulaLength)
                throw APIError("A formula is too long");
}

void CheckPopup(const data::Dictionary& popup, const std::vector<std::string>& fetched) {
    // Requires both sizes, since CheckPlace accepts missing ones.
    for (auto name : {"width", "height"}) Data::Get<int>(popup, name);
    CheckPlace(popup, 1);
    auto type = Data::Opt<std::string>(popup, "type");
    if (type == "social_panel" || type == "sale_panel") return;
    if (type == "interactive" && fetched.empty()) throw APIError("A popup has no picture");
    auto assets = Data::Get<data::List>(popup, "assets");
    if (assets.Count() > Limits::Elements) throw APIError("A popup has too many elements");
    std::set<std::string> ids;
    for (const data::Value& asset : assets) {
        auto kind = Data::Get<std::string>(asset, "type");
        if (kind != "btn" && kind != "img") throw APIError("Invalid asset type - " + kind);
        // The factory loads just the files in its list, so a picture outside it would never
        // arrive.
        if (std::ranges::find(fetched, Data::Get<std::string>(asset, "url")) == fetched.end())
            throw APIError("A picture of a popup isn't fetched");
        // A size of -1 is that of the picture.
        CheckPlace(asset.AsDictionary(), -1);
        if (kind == "btn" && !ids.insert(Data::Get<std::string>(asset, "id")).second)
            throw APIError("Two buttons have the same id");
    }
}

std::string AddressIn(const data::Dictionary& part, std::string_view name) {
    const data::Value* address = part ? part.Find(name) : nullptr;
    return address && address->IsText() ? std::string(address->Text()) : "";
}

bool IsPictureAddress(std::string_view address, std::string_view server) {
    auto isOdd = [](char c) { return std::uint8_t(c) <= ' ' || c == '\\' || c == '\x7f'; };
    if (std::ranges::any_of(address, isOdd)) return false;
    auto from = ServerOf(address);
    if (from.empty() || from.find('@') != from.npos) return false;
    // With https any server will do; otherwise scheme and server must both be those of the given
    // one.
    return engine::ToLower(from).starts_with("https://") || engine::EqualsIgnoringCase(from, ServerOf(server));
}

std::string FileNameOf(std::string_view address) {
    std::string_view path = address;
    for (int part = 0; part < 3; part++) {
        std::size_t slash = path.find('/');
        if (slash == path.npos) return {};
        path.remove_prefix(slash + 1);
    }
    auto name = engine::PercentDecoded(path);
    if (!name || name->empty()) return {};
    // Whoever decodes it once more must not be led elsewhere either.
    for (std::optional<std::string> next = name, last; next && next != last; next = engine::PercentDecoded(*last)) {
        if (!engine::IsPlainPath(*next)) return {};
        last = next;
    }
    return *name;
}

bool IsInPlace(const std::string& path, const std::string& name) {
    if (name.empty() || !path.ends_with("/" + name)) return false;
    std::error_code failure;
    // Links are resolved in both paths, so a file that leads out of its folder is noticed. A file
    // that doesn't exist fails here too, which is how PathOf finds it missing.
    auto folder = std::filesystem::canonical(path.substr(0, path.size() - name.size()), failure);
    if (failure) return false;
    auto file = std::filesystem::canonical(path, failure);
    return !failure && file.string().starts_with(folder.string() + "/");
}

std::shared_ptr<engine::Texture> ReadPicture(std::string bytes) {
    bool isPng = bytes.starts_with("\x89PNG\r\n\x1a\n");
    // The sides are checked before decoding, because a few bytes can unpack into a huge picture.
    // Data that starts as neither PNG nor JPEG is refused.
    bool isSmall = isPng ? IsSmallPng(bytes) : bytes.starts_with("\xff\xd8") && IsSmallJpeg(bytes);
    if (!isSmall || std::int64_t(bytes.size()) > Limits::PictureBytes) return nullptr;
    try {
        engine::Drawing drawing(std::move(bytes), "a picture of a promotion");
        auto pixels = drawing.Draw(int(drawing.size.x), int(drawing.size.y));
        return pixels.rgba.empty() ? nullptr : std::make_shared<DecodedTexture>(std::move(pixels));
    } catch (const std::exception&) {
        return nullptr;
    }
}

void DropPicture(const std::string& path) {
    // Pictures that came with the app's own content are kept even if they can't be read.
    bool isShipped = path.starts_with(engine::Files->Content() + "/");
    if (!path.empty() && !isShipped) engine::Files->Delete(path);
}

bool MayOpen(std::string_view link, std::string_view appScheme) {
    std::size_t colon = link.find("://");
    if (colon == link.npos) return false;
    std::string scheme = engine::ToLower(link.substr(0, colon));
    // It may be written as in an address.
    auto own = appScheme.substr(0, std::min(appScheme.find(':'), appScheme.size()));
    // Without the test for an empty scheme, a link that starts with :// would match an app that
    // has none.
    return scheme == "http" || scheme == "https" || (!own.empty() && engine::EqualsIgnoringCase(scheme, own));
}
}
