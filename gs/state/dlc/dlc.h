#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <string>
#include <vector>

namespace gs {

// How urgent a download is. The smallest number comes first; others than these will do, too.
struct DLCPriority {
    static constexpr int PRIORITY_LOW = 5;
    static constexpr int PRIORITY_MEDIUM = 0;
    static constexpr int PRIORITY_HIGH = -5;
};
}

namespace gs::dlc {

struct DLCError {
    static constexpr int GENERAL_ERROR = -1;
    static constexpr int ALREADY_STARTED_ERROR = -2;
    static constexpr int CONFIG_ERROR = -3;
    static constexpr int METADATA_ERROR = -4;
    static constexpr int MANIFEST_MISSING_ERROR = -5;
    static constexpr int MANIFEST_IO_ERROR = -6;
    static constexpr int MANIFEST_JSON_ERROR = -7;
    static constexpr int NO_SPACE_ERROR = -8;
    static constexpr int NO_CONTEXT_ERROR = -9;
    static constexpr int NO_WIFI_ERROR = -10;
    static constexpr int NOT_STARTED_ERROR = -11;
    static constexpr int CHECKSUM_ERROR = -12;
    static constexpr int FILE_NOT_FOUND_ERROR = -13;
    static constexpr int CONNECTION_ERROR = -112;
    static constexpr int TIMEOUT_ERROR = -113;
};

// What happened to a set of content or to one of its files. An event leaves out what it has nothing to say about.
struct DLCEventArgs {
    std::string RelativePath, AbsolutePath, ErrorMessage;

    // One of the numbers in DLCError.
    int ErrorCode = 0;

    std::string dlcId;
};

// Sets of files that are downloaded in the background and stay on the device. Each set has an id.
//     dlc.FileReady.Register(this, [this](const DLCEventArgs& file) { ... });
//     dlc.Start("crm", manifest, DLCPriority::PRIORITY_MEDIUM, true);
//     std::string path = dlc.ResolvePath("pictures/lion.png", true);
class DLC {
public:
    virtual ~DLC() = default;

    // Brings the files of a set onto the device. The manifest lists them, unless the configuration does that already:
    //     {"dlc": {"contentUrl": "https://example.org/", "files": [{"urlname": "lion.png", "name": "pictures/lion.png"}]}}
    // With "limits": {"file": 2000, "all": 90000} beside the files, larger ones are refused, and addresses may lead on only
    // to https. Without an id it is the set "default". A set that is still under way is only begun anew if the update is forced.
    virtual void Start(const std::string& dlcId, const data::Dictionary& manifest, int priority, bool forceUpdate) = 0;

    // Where a file lies on the device. Empty if it isn't there. With the priority, a downloaded file hides the one of the
    // same name that ships with the app.
    virtual std::string ResolvePath(const std::string& pathname, bool dlcPriority) = 0;

    virtual std::vector<std::string> GetDirectoryListing(const std::string& directory) = 0;
    virtual void SetFileDownloadPriority(const std::string& pathname, int priority, const std::string& dlcId) = 0;

    // Has the manifest of a set reported once more.
    virtual void FetchManifest(const std::string& dlcId) = 0;

    // The last one comes when nothing more of a set is under way, also after errors.
    engine::Handlers<const DLCEventArgs&> InitError, ManifestReady, ManifestError, FileReady, FileError, DLCFinished;
};
inline const di::Register<DLC> dlcInterface("gs.dlc.DLC");

// The way to the plugin that does the work.
class DLCAdapter {
public:
    virtual ~DLCAdapter() = default;
    virtual void Init() = 0;

    // The text is the set's configuration as JSON, or empty.
    virtual void Start(const std::string& processedId, const std::string& json, int priority, bool forceUpdate) = 0;

    virtual std::string ResolvePath(const std::string& pathname, bool dlcPriority) = 0;
    virtual std::vector<std::string> GetDirectoryListing(const std::string& directory) = 0;
    virtual void SetFileDownloadPriority(const std::string& pathname, int priority, const std::string& dlcId) = 0;
    virtual void ApplicationDidEnterBackground() = 0;
    virtual void FetchManifest(const std::string& dlcId) = 0;
};
inline const di::Register<DLCAdapter> dlcAdapterInterface("gs.dlc.DLCAdapter");

// For platforms without downloads: no file is ever there.
class NullDLC : public di::Service, public DLC {
public:
    void Start(const std::string&, const data::Dictionary&, int, bool) override {}
    std::string ResolvePath(const std::string&, bool) override { return {}; }
    std::vector<std::string> GetDirectoryListing(const std::string&) override { return {}; }
    void SetFileDownloadPriority(const std::string&, int, const std::string&) override {}
    void FetchManifest(const std::string&) override {}
};

class NullDLCAdapter : public di::Service, public DLCAdapter {
public:
    void Init() override {}
    void Start(const std::string&, const std::string&, int, bool) override {}
    std::string ResolvePath(const std::string&, bool) override { return {}; }
    std::vector<std::string> GetDirectoryListing(const std::string&) override { return {}; }
    void SetFileDownloadPriority(const std::string&, int, const std::string&) override {}
    void ApplicationDidEnterBackground() override {}
    void FetchManifest(const std::string&) override {}
};
}
