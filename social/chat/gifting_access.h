#pragma once
#include "gs/clients/gifting/gifting.h"

// Gifts within a group through the SDK: the group is the player's clan. Each request is answered once, with what the
// server says.
class GiftingAccess : public engine::Owner {
public:
    using Callback = std::function<void(bool success, const gs::data::Dictionary& data)>;

    // Without a client every request fails.
    explicit GiftingAccess(gs::gifting::Gifting* gifting) : _gifting(gifting) {}

    void Request(const std::string& groupId, const std::string& type, const gs::data::Dictionary& params,
                 Callback callback) {
        if (!_gifting) return callback(false, {});
        _gifting->Request(groupId, type, params, this, std::move(callback));
    }
    void Fulfill(const std::string& groupId, const std::string& requestId, Callback callback) {
        if (!_gifting) return callback(false, {});
        _gifting->Fulfill(groupId, requestId, this, std::move(callback));
    }
    void Accept(const std::string& groupId, const std::string& requestId, Callback callback) {
        if (!_gifting) return callback(false, {});
        _gifting->Accept(groupId, requestId, this, std::move(callback));
    }
    void GetItems(const std::string& groupId, Callback callback) {
        if (!_gifting) return callback(false, {});
        _gifting->GetItems(groupId, this, std::move(callback));
    }

private:
    gs::gifting::Gifting* _gifting;
};
