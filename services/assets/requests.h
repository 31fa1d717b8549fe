#pragma once
#include "core/engine.h"
#include "engine/bundles/bundle_load.h"
#include <cstdint>
#include <string>

// What the asset manager has under way. Each request starts its work when it is made, and is then looked at once a
// frame until it is done or has failed.
class BaseRequest : public engine::Owner {
public:
    BaseRequest(std::string name, std::uint32_t id) : Name(std::move(name)), UID(id) {}
    virtual ~BaseRequest() = default;

    // The asset or the bundle, and the task that has asked for it.
    const std::string Name;
    const std::uint32_t UID;

    virtual bool IsDone() const = 0;
    virtual bool IsError() const = 0;
    virtual std::string Error() const { return {}; }
    virtual float Progress() const = 0;
};

// A template with its pictures drawn, so that a copy of it is whole in its first frame.
class AssetRequest : public BaseRequest {
public:
    using BaseRequest::BaseRequest;
    bool IsDone() const override { return _hasFailed || (_pictures && _pictures->Done()); }
    bool IsError() const override { return _hasFailed; }
    float Progress() const override;
    std::shared_ptr<Template> Asset() const { return _asset; }

    // They stay drawn as long as this is held.
    std::shared_ptr<engine::Pending> Pictures() const { return _pictures; }

protected:
    void LoadFrom(const std::string& path);

private:
    std::shared_ptr<engine::AssetLoad> _load;
    std::shared_ptr<Template> _asset;
    std::shared_ptr<engine::Pending> _pictures;
    bool _hasFailed = false;
};

// By its path below content/.
class ResourceAssetRequest : public AssetRequest {
public:
    ResourceAssetRequest(std::string name, std::uint32_t id);
};

// Out of a bundle. One that has vanished fails the request.
class BundleAssetRequest : public AssetRequest {
public:
    BundleAssetRequest(std::string name, const std::shared_ptr<engine::Bundle>& bundle, std::uint32_t id);

    // The file of a template that code calls "pfLion.prefab".
    static std::string FileOf(std::string_view asset);
};

class BundleRequest : public BaseRequest {
public:
    using BaseRequest::BaseRequest;
    bool IsDone() const override { return _load && _load->Done(); }

    // Also when nothing could be started.
    bool IsError() const override { return !_load || _load->Failed(); }
    float Progress() const override { return _load ? _load->Progress() : 0; }
    std::shared_ptr<engine::Bundle> Bundle() const { return _load ? _load->Result() : nullptr; }

protected:
    std::shared_ptr<engine::BundleLoad> _load;
};

// From the files of the app.
class FileBundleRequest : public BundleRequest {
public:
    FileBundleRequest(std::string name, const std::string& path, std::uint32_t id);
    std::string Error() const override { return IsError() ? "Load from file failed." : ""; }
};

// From the network or, once downloaded, from the cache. Only one real download runs at a time.
class WebBundleRequest : public BundleRequest {
public:
    static constexpr int WWWMax = 1;
    static bool CanDownload();

    // A size of 0 is unknown.
    WebBundleRequest(std::string name, const std::string& url, const std::string& version, std::uint32_t crc,
                     std::int64_t size, bool isCached, std::uint32_t id);
    ~WebBundleRequest() override;
    std::string Error() const override { return _load ? _load->Error() : ""; }

    // Ends it with an error that contains "user aborted".
    void Abort();

private:
    const bool _isCounted;
};
