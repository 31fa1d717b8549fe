/*
 * Works out where a downloaded bundle lies and asks the file system whether it is there, so a
 * deletion from outside needs no bookkeeping. A path joins the root, a folder from the address's
 * last part, and a file name made of the address's hash and the version.
 */
#include "engine/bundles/download_cache.h"
#include "engine/platform/files.h"

namespace engine {
namespace {

std::string Root() { return Files->Temporary() + "/Bundles"; }

// FNV-1a. A hash passed in is carried on, so the version continues the address's hash and one
// number stands for both.
std::uint64_t HashOf(std::string_view text, std::uint64_t hash = 0xcbf29ce484222325) {
    for (unsigned char each : text) hash = (hash ^ each) * 0x100000001b3;
    return hash;
}

// Where everything lies that comes from an address of that name.
std::string FolderOf(std::string_view address) {
    address = address.substr(0, address.find_first_of("?#"));
    auto name = address.substr(address.rfind('/') + 1);
    bool isUsable = !name.empty() && name != "." && name != ".." && IsPlainPath(name);
    return Root() + "/" + std::string(isUsable ? name : "unnamed");
}
}

bool DownloadCache::Ready() const { return Files->IsFolder(Files->Temporary()); }

const std::string& DownloadCache::FileOf(std::string_view address, std::string_view version) {
    std::uint64_t hash = HashOf(address);
    auto& file = _files[HashOf(version, hash)];
    // Built only once for each pair, as later calls find the text filled in.
    if (file.empty()) file = FolderOf(address) + "/" + std::to_string(hash) + "." + std::string(version);
    return file;
}

bool DownloadCache::Holds(std::string_view address, std::string_view version) {
    return !address.empty() && Files->Exists(FileOf(address, version));
}

std::vector<std::string> DownloadCache::Folders() const { return {Root()}; }

void DownloadCache::ClearOtherVersions(std::string_view address, std::string_view version) {
    std::string folder = FolderOf(address);
    for (auto& name : Files->List(folder))
        if (!name.ends_with("." + std::string(version))) Files->Delete(folder + "/" + name);
}
}
