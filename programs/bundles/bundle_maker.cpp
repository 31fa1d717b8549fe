/*
 * Deals the files below the source folder out to the entries of the list, then turns each entry
 * into one bundle and a line of the bundle manifest, while its templates become lines of the asset
 * manifest. The dealing is finished before the first bundle is made, because size, checksum and
 * version are taken from the bytes of the whole bundle. Both manifests are collected as text and
 * written at the end.
 */
#include "programs/bundles/bundle_maker.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/bundles/bundle.h"
#include "engine/platform/files.h"
#include <cstdio>
#include <map>

using engine::Json;

namespace {

struct Entry {
    std::string name;
    std::vector<std::string> folders;
    bool isResident = true;
    int chapter = 1;
    // Paths relative to the source folder, filled in by Make and not by ReadList.
    std::vector<std::string> files;
};

std::vector<std::string> TextsOf(const Json* list) {
    std::vector<std::string> texts;
    // A missing list counts as an empty one, so an entry without folders gets no files.
    if (list)
        for (auto& item : list->items) texts.push_back(item.text);
    return texts;
}

std::vector<Entry> ReadList(const Json& json) {
    const Json* bundles = json.Find("bundles");
    if (!bundles) throw std::runtime_error("The list names no bundles");
    std::vector<Entry> entries;
    for (auto& bundle : bundles->items) {
        Entry entry;
        if (auto* name = bundle.Find("bundleName")) entry.name = name->text;
        // A missing name is still empty here and ends in the same error.
        if (entry.name.empty() || engine::ToLower(entry.name) != entry.name)
            throw std::runtime_error("The name of a bundle is written in lower case: '" + entry.name + "'");
        if (auto* resident = bundle.Find("resident")) entry.isResident = resident->boolean;
        if (auto* chapter = bundle.Find("chapter")) entry.chapter = int(chapter->number);
        entry.folders = TextsOf(bundle.Find("folders"));
        entries.push_back(std::move(entry));
    }
    return entries;
}

// How closely one of the folders names a file. -1: not at all.
int ClosenessOf(const std::vector<std::string>& folders, const std::string& file) {
    int closeness = -1;
    // The longest match wins: for Figures/Whale/Big.template, "Figures" gives 7 and
    // "Figures/Whale" 13. The added slash keeps "Figures" from claiming Figures2/Big.template.
    for (auto& folder : folders)
        if (file == folder || file.starts_with(folder + "/")) closeness = std::max(closeness, int(folder.size()));
    return closeness;
}

// 32 hexadecimal digits.
std::string VersionOf(std::string_view bytes) {
    std::uint64_t high = 0xcbf29ce484222325, low = 0x84222325cbf29ce4;
    // Unsigned, so that bytes above 127 give the same version whether or not char has a sign.
    for (unsigned char byte : bytes) {
        high = (high ^ byte) * 0x100000001b3;
        // Uses the high half that this byte has just changed, so the two lines can't swap places.
        low = (low + byte) * 0x9e3779b97f4a7c15 ^ high;
    }
    // 32 digits and the closing zero; the padding keeps leading zeros.
    char text[33];
    std::snprintf(text, sizeof text, "%016llx%016llx", (unsigned long long)high, (unsigned long long)low);
    return text;
}

void WriteIfChanged(const std::string& path, const std::string& bytes) {
    // A file that doesn't exist differs even from empty bytes, so it gets written.
    if (engine::Files->Read(path) == bytes) return;
    if (!engine::Files->Replace(path, bytes)) throw std::runtime_error(path + " can't be written");
}

std::string Quoted(const std::string& text) {
    std::string quoted;
    engine::AppendQuoted(quoted, text);
    return quoted;
}
}

void BundleMaker::Make() const {
    auto json = Json::Parse(list, "the list of bundles");
    auto entries = ReadList(json);
    auto byPath = TextsOf(json.Find("byPath"));
    for (auto& file : engine::Files->ListBelow(source)) {
        // Between equally close entries the earlier one in the list wins.
        auto closest =
            std::ranges::max_element(entries, {}, [&](auto& entry) { return ClosenessOf(entry.folders, file); });
        // If no entry matches, all have -1 and the first is still returned, hence the second test.
        // Such a file goes into no bundle.
        if (closest != entries.end() && ClosenessOf(closest->folders, file) >= 0) closest->files.push_back(file);
    }

    std::string assets, bundles;
    // Bare name to path, shared by all entries, so a clash between two bundles is found too.
    std::map<std::string, std::string> known;
    for (auto& entry : entries) {
        // The same files give the same bytes, whatever order the listing had.
        std::ranges::sort(entry.files);
        engine::BundleWriter writer;
        for (auto& file : entry.files) {
            if (entry.isResident)
                writer.Name(file);
            else
                writer.Add(file, engine::Files->Read(source + "/" + file).value_or(""));
            constexpr std::string_view ending = ".template";
            // Comes after the file has joined the bundle: templates found by path are packed as
            // well, but get no asset line.
            if (!file.ends_with(ending) || ClosenessOf(byPath, file) >= 0) continue;
            std::string path = file.substr(0, file.size() - ending.size());
            // Figures/Whale/Big is known as Big. Without a slash, rfind gives npos, plus one is 0,
            // and the whole path is the name.
            auto [other, isNew] = known.emplace(path.substr(path.rfind('/') + 1), path);
            if (!isNew) throw std::runtime_error(other->second + " and " + path + " have the same name");
            assets += (assets.empty() ? "" : ",\n") + std::string("        {\"AssetName\": ") +
                      Quoted(path + ".prefab") + ", \"BundleName\": " + Quoted(entry.name) + "}";
        }
        std::string bytes = writer.Bytes(), version = VersionOf(bytes), hash = version.substr(0, 8), url;
        if (entry.isResident) {
            WriteIfChanged(content + "/Bundles/" + prefix + entry.name, bytes);
        } else {
            // With the hash in its name, a changed bundle becomes a new file beside the old one.
            std::string file = prefix + entry.name + "." + hash;
            WriteIfChanged(downloads + "/" + file, bytes);
            url = address + "/" + file;
        }
        bundles += (bundles.empty() ? "" : ",\n") + std::string("        {\"Name\": ") + Quoted(entry.name) +
                   ", \"Hash\": " + Quoted(hash) + ", \"Size\": " + std::to_string(bytes.size()) +
                   ", \"Priority\": " + std::to_string(entry.chapter) + ", \"URL\": " + Quoted(url) +
                   ", \"CRC\": " + std::to_string(engine::ChecksumOf(bytes)) + ", \"Version\": " + Quoted(version) +
                   "}";
    }
    auto manifest = [](const char* name, const std::string& items) {
        return std::string("{\n    \"buildVersion\": 1,\n    \"") + name + "\": [\n" + items + "\n    ]\n}\n";
    };
    // Written last: if a bundle fails, the old manifests stay.
    WriteIfChanged(content + "/AssetManifest.json", manifest("assetList", assets));
    WriteIfChanged(content + "/BundleManifest.json", manifest("bundleList", bundles));
}
