#pragma once
#include "gs/core/di/service.h"
#include <iosfwd>
#include <memory>
#include <optional>
#include <string>

namespace gs::configurationv2 {

// Keeps what the configuration consists of, such as archives from the server, each under a name.
//     auto stream = cache.OpenWrite(name, true);
//     *stream << bytes;
//     cache.CloseWrite(name, stream);
class ConfigCache {
public:
    virtual ~ConfigCache() = default;

    // Opens an entry to read it from its start. One that isn't there is an error, or none if no errors are wanted.
    virtual std::unique_ptr<std::istream> OpenRead(const std::string& name, bool throwErrors) = 0;

    // Begins an entry anew; what it held is gone. It is complete after CloseWrite.
    virtual std::shared_ptr<std::ostream> OpenWrite(const std::string& name, bool throwErrors) = 0;
    virtual void CloseWrite(const std::string& name, const std::shared_ptr<std::ostream>& stream) = 0;

    virtual std::optional<std::string> ReadAllText(const std::string& name) = 0;

    // Unless they may overwrite, these two leave a destination that is there already.
    virtual void Copy(const std::string& source, const std::string& destination, bool overwrite) = 0;
    virtual void Move(const std::string& source, const std::string& destination, bool overwrite) = 0;

    virtual void Delete(const std::string& name) = 0;
    virtual bool Exists(const std::string& name) = 0;
};
inline const di::Register<ConfigCache> configCacheInterface("gs.configurationv2.ConfigCache");
}
