/*
 * Turns a purchase into the fields that the tracking service gets, laying the record's own values
 * over a copy of the extra ones, so that the sender can sign the result without changing the
 * record.
 */
#include "gs/crm/analytics/mtx_tracking_data.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"

namespace gs::analytics {
namespace {

log::Logger Log() { return LoggerFactory::GetLogger("gs.analytics.DefaultAnalytics"); }

// The key stays in the request with a null value when the text is empty.
data::Value TextOrNull(const std::string& text) { return text.empty() ? data::Value() : data::Value(text); }
}

void MTXTrackingData::AddExtraValues(const data::Dictionary& values) { data::Data::AddAll(_extraValues, values); }

bool MTXTrackingData::IsValid() const {
    if (_productId.empty()) Log().Error("Product id is empty");
    if (MarketId.empty()) Log().Error("Market id is empty");
    return !_productId.empty();
}

data::Dictionary MTXTrackingData::GenerateRequestParams() const {
    // A Dictionary is a handle, so without the copy the fields set below would stay in
    // _extraValues.
    auto fields = _extraValues.Copy();
    fields.Set("app_id", TextOrNull(AppId));
    // The service's answer is matched against this same key.
    fields.Set("app_store_id", _productId);
    fields.Set("quantity", std::to_string(_quantity));
    fields.Set("response", TextOrNull(ResponseCode));
    fields.Set("store_transaction_id", TextOrNull(StoreTransactionId));
    fields.Set("market_id", TextOrNull(MarketId));
    // A price that isn't known is an empty field.
    fields.Set("loccountry_cd", LoccountryCd);
    fields.Set("loccurr_cd", LoccurrCd);
    fields.Set("loccurr_val", LoccurrVal);
    fields.Set("session_id", TextOrNull(SessionId));
    fields.Set("user_dttm", data::Format("{0}", UserDttm));
    // Unlike the texts above, an empty one is left out altogether.
    if (!Tavik.empty()) fields.Set("tavik", Tavik);
    if (ProductDetails) fields.Set("product_details", data::JSON::Stringify(ProductDetails));
    return fields;
}
}
