/*
 * Makes StubLogin the default for SocialLoginService and writes a SocialRequest as text.
 */
#include "services/social/stub_login.h"
#include "app/store/redeemable_item.h"
#include "gs/data/format.h"
#include "services/service_factory.h"

static const Register<StubLogin> registered("StubLogin");
static const DefaultService<ISocialLogin, StubLogin> usual("SocialLoginService");

std::string SocialRequest::ToString() const {
    // Gift may be null, and the text then ends with an empty GiftType.
    return gs::data::Format("[SocialRequest RequestId={0}, SenderId={1}, Message={2}, CreationTime={3}, GiftType={4}]",
                            RequestId, SenderId, Message, CreationTimeUTC, Gift ? Gift->ToString() : "");
}
