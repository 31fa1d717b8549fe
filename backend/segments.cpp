/*
 * Sorts a device into segments and answers with tokens, and with archives of deltas that lead from
 * a base to the roots it should have. For() puts one flag per segment into a token, together with
 * a fingerprint of the settings; Xforms() and WhitelistXforms() decode such tokens, apply the
 * flagged overlays to the roots and pack what differs. All of this reads the same shared file, so
 * a token holds until that file's contents change.
 */
#include "backend/segments.h"
#include "backend/operation.h"
#include "backend/zip.h"
#include "gs/data/binary_data.h"
#include "gs/data/config_token.h"
#include "gs/data/data.h"
#include "gs/data/fingerprint.h"
#include "gs/data/json.h"
#include "gs/data/jxform/jxform.h"
#include "gs/data/numeric_utils.h"
#include "gs/data/overlay_utils.h"
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>

namespace backend {

using gs::configurationv2::Token;
using gs::data::BinaryData;
using gs::data::Data;
using gs::data::JSON;

namespace {

// The codes that devices know.
[[noreturn]] void RefuseVersion() { throw Refusal{11, "OLD_VERSION", "The configuration has changed meanwhile"}; }
[[noreturn]] void RefuseBase() { throw Refusal{19, "EMBEDDED_NOT_FOUND", "Nobody knows this base"}; }

std::string DocumentOf(const Dictionary& root) { return BinaryData(root).Data(); }

std::string ArchiveOf(const Dictionary& roots) {
    std::map<std::string, std::string> documents;
    for (auto [name, root] : roots) documents[std::string(name)] = DocumentOf(root.As<Dictionary>());
    return ZipOf(documents);
}

// What turns the roots of one side into those of the other.
std::string DeltasBetween(const Dictionary& from, const Dictionary& to) {
    std::map<std::string, std::string> deltas;
    for (auto [name, root] : to) {
        // A root that the from side lacks is compared with an empty dictionary, so its delta
        // builds it from nothing.
        const Value* before = from.Find(name);
        gs::data::jxform::JXform delta(DocumentOf(before ? before->As<Dictionary>() : Dictionary::New()),
                                       DocumentOf(root.As<Dictionary>()), {.ComputeXformFP = true});
        if (delta.IsError()) throw Refusal{15, "BAD_XFORM", delta.ErrorMessage()};
        if (!delta.IsEmpty()) deltas[std::string(name)] = delta.ToByteArray();
    }
    return ZipOf(deltas);
}

bool Belongs(const Dictionary& segment, const Dictionary& client) {
    auto device = Data::Opt<std::string>(client, "deviceId");
    // The first of devices, share and if that a segment has decides alone: next to a share,
    // conditions aren't looked at.
    if (auto devices = Data::Opt<List>(segment, "devices")) {
        bool isNamed = false;
        for (const Value& each : devices) isNamed |= each.IsText() && each.Text() == device;
        return isNamed;
    }
    if (segment.Has("share")) {
        // The same devices each time, but others for each segment.
        auto number = gs::data::Fingerprint(Data::Get<std::string>(segment, "name") + device).ToLong();
        return number % 100 < Data::Get<int>(segment, "share");
    }
    // Each condition must hold, and one on something the client doesn't say fails. Without
    // conditions everybody belongs.
    for (auto [name, wanted] : Data::Opt<Dictionary>(segment, "if", Dictionary::New())) {
        const Value* said = client.Find(name);
        if (!said || !Data::ValuesEqual(*said, wanted)) return false;
    }
    return true;
}
}

List Segments::All() { return Data::Opt<List>(_file.Read(), "segments", List::New()); }
std::int64_t Segments::Version() { return BinaryData(_file.Read()).Fingerprint(); }

Segments::Flags Segments::FlagsOf(const Dictionary& client, bool isWhitelist) {
    Flags flags;
    for (const Value& each : All()) {
        auto segment = each.As<Dictionary>();
        // A segment of the other kind gets false instead of being left out, so a flag's position
        // is the segment's position in the file. With two plain segments and then one with
        // devices, the two calls give at most {1, 1, 0} and {0, 0, 1}.
        flags.push_back(segment.Has("devices") == isWhitelist && Belongs(segment, client));
    }
    return flags;
}

Dictionary Segments::Changed(const Dictionary& roots, const Flags& flags) {
    // The file's contents stay in memory between reads, so the overlays go onto a copy.
    Dictionary changed = Data::Clone(roots);
    List all = All();
    // Overlays go on in the order of the file, so a later segment works on what the earlier ones
    // made. A segment without a flag changes nothing.
    for (std::size_t i = 0; i < all.Count(); i++)
        if (i < flags.size() && flags[i])
            gs::data::OverlayUtils::Apply(changed, Data::Clone(Data::Get<Dictionary>(all[i], "overlay")), false);
    return changed;
}

std::optional<Segments::Wanted> Segments::For(const Dictionary& client) {
    if (!_file.Read().Has("roots")) return {};
    Flags flags = FlagsOf(client, false);
    Wanted wanted{Token{gs::util::NumericUtils::ToLongFromBase64URLSafe(CurrentBase()), Version(), flags}.Encode(),
                  List::New(), None};
    List all = All();
    for (std::size_t i = 0; i < flags.size(); i++)
        if (flags[i]) wanted.labels.Add(Data::Get<std::string>(all[i], "name"));
    Flags single = FlagsOf(client, true);
    // A device that no segment names keeps None here. Otherwise the first field is the fingerprint
    // of the other token, where that one has the base.
    if (std::ranges::find(single, true) != single.end())
        wanted.whitelist = Token{gs::data::Fingerprint(wanted.token).ToLong(), Version(), single}.Encode();
    return wanted;
}

Dictionary Segments::RootsFor(const Dictionary& client) {
    auto roots = Data::Get<Dictionary>(_file.Read(), "roots");
    return Changed(Changed(roots, FlagsOf(client, false)), FlagsOf(client, true));
}

// Bases.

std::pair<std::string, std::string> Segments::MakeBase(const std::string& text) {
    auto roots = Data::Get<Dictionary>(JSON::Parse<Dictionary>(text), "roots");
    return {BinaryData(roots).Base64URLSafe(), ArchiveOf(roots)};
}

std::string Segments::CurrentBase() {
    auto roots = Data::Get<Dictionary>(_file.Read(), "roots");
    // The name comes from the contents, so changed roots get a file of their own and the older
    // ones stay.
    std::string name = BinaryData(roots).Base64URLSafe();
    std::filesystem::path path = _folder + "/bases/" + name + ".json";
    if (!std::filesystem::exists(path)) {
        std::filesystem::create_directories(path.parent_path());
        if (!SharedFile::Replace(path, JSON::Stringify(roots))) throw gs::Error("The base can't be written");
    }
    return name;
}

Dictionary Segments::KeptBase(const std::string& name) {
    // Today's base may not have been written yet, so this does it before the search.
    CurrentBase();
    // The name comes from outside. As a number it can't lead elsewhere.
    std::string plain = gs::util::NumericUtils::ToBase64URLSafe(gs::util::NumericUtils::ToLongFromBase64URLSafe(name));
    std::ifstream stream(_folder + "/bases/" + plain + ".json", std::ios::binary);
    if (!stream) RefuseBase();
    return JSON::Parse<Dictionary>(std::string{std::istreambuf_iterator<char>(stream), {}});
}

std::string Segments::Base(const std::string& name) { return ArchiveOf(KeptBase(name)); }

// Deltas.

Segments::Flags Segments::Read(const std::string& token) {
    Token read = Token::Decode(token);
    // Flags are positions in the list, so after a change to the settings they could mean other
    // segments.
    if (read.XformsFP != Version()) RefuseVersion();
    return read.BitSet;
}

std::string Segments::Xforms(const std::string& base, const std::string& token) {
    auto roots = Data::Get<Dictionary>(_file.Read(), "roots");
    return DeltasBetween(KeptBase(base), Changed(roots, Read(token)));
}

std::string Segments::WhitelistXforms(const std::string& token, const std::string& whitelist) {
    // Starts where Xforms() ends for the same token, so these deltas fit after those.
    auto roots = Changed(Data::Get<Dictionary>(_file.Read(), "roots"), Read(token));
    return DeltasBetween(roots, Changed(roots, Read(whitelist)));
}
}
