#pragma once
#include "core/engine.h"
#include "services/social/social_login.h"

// Nobody can sign in with friends yet. Players are known by their partner's profile.
class StubLogin : public Component, public ISocialLogin {};
