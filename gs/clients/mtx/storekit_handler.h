#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include <optional>
#include <string>

namespace gs::mtx {

// The SDK's way to the platform's store.
class StorekitHandler {
public:
    virtual ~StorekitHandler() = default;
    engine::Handlers<> OnPurchaseSuccess, OnPurchaseFail, OnInitialized;

    virtual bool IsReady() const = 0;

    // One of the two purchase events tells how it ended.
    virtual void Purchase(const std::string& productId) = 0;

    // As players read it. None as long as it is unknown.
    virtual std::optional<std::string> GetPrice(const std::string& productId) const = 0;
};
inline const di::Register<StorekitHandler> storekitHandlerInterface("gs.mtx.StorekitHandler");

// A store that never opens. Each purchase fails at once.
class NullStorekitHandler : public di::Service, public StorekitHandler {
public:
    bool IsReady() const override { return false; }
    void Purchase(const std::string&) override { OnPurchaseFail.Invoke(); }
    std::optional<std::string> GetPrice(const std::string&) const override { return std::nullopt; }
};
}
