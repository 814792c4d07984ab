#pragma once

#include "platform/services/ITikTokBusiness.h"
#include "platform/services/ServiceRecord.h"

namespace Code {

// Stands in where the SDK doesn't exist: starts at once and notes everything in tiktok.jsonl.
class RecordedTikTokBusiness : public ITikTokBusiness
{
public:
    explicit RecordedTikTokBusiness(const QString& folder = {}) : _record("tiktok", folder) {}

    void InitializeSdk(const Config& config, Completion completion) override
    {
        _record.Write("InitializeSdk", config.AndroidAppId);
        completion(true, 0, {});
    }
    void TrackContentsEvent(const QString& name, const QString& eventId, const QString& value) override
    {
        _record.Write("TrackContentsEvent", Json::Value::Object({{"name", name}, {"id", eventId}, {"value", value}}));
    }

private:
    ServiceRecord _record;
};

} // namespace Code
