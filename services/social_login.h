#pragma once

// The account at a social network.
class ISocialLogin {
public:
    virtual ~ISocialLogin() = default;
};
