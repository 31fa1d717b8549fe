#pragma once

// Tells where every coin and gift came from, and where it went.
class IAuditLogger {
public:
    virtual ~IAuditLogger() = default;
};
