#pragma once
#include "services/plugins/plugin_context.h"

// What a player shares: texts, an address, and the paths of pictures.
struct NativeShareWrapper {
    std::string Title, Message, Url;
    std::vector<std::string> Images;
};

class INativeShareService {
public:
    virtual ~INativeShareService() = default;
    virtual void Share(const NativeShareWrapper& content) = 0;
};

// Opens the sheet on which a player picks whom to share something with. Each share has one of its own, which lives until
// the player has decided.
class NativeShare : public IPluginContextListener {
public:
    static constexpr auto NATIVE_SHARE_RESULT_COMPLETED = "NATIVE_SHARE_COMPLETE";
    static constexpr auto NATIVE_SHARE_RESULT_FAILED = "NATIVE_SHARE_FAILED";
    static constexpr auto NATIVE_SHARE_RESULT_CANCELLED = "NATIVE_SHARE_CANCELLED";

    // On a platform that can't share it is an APIError.
    NativeShare();

    void Share(const NativeShareWrapper& content) { _nativeShareService->Share(content); }
    void OnEventReceived(const PluginEvent& event) override;
    void OnLogReceived(const PluginLog& log) override;

private:
    std::unique_ptr<PluginContext> _context;
    std::unique_ptr<INativeShareService> _nativeShareService;
};
