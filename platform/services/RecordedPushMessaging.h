#pragma once

#include "platform/services/IPushMessaging.h"
#include "platform/services/ServiceRecord.h"

namespace Code {

// Stands in where no notifications exist: gives this device a token at once, sends nothing, notes it in push.jsonl.
class RecordedPushMessaging : public IPushMessaging
{
public:
    explicit RecordedPushMessaging(const QString& folder = {}) : _record("push", folder) {}

    void Start() override { _record.Write("Start", {}); }
    Task<QString> GetToken() override
    {
        _record.Write("GetToken", {});
        return Finished(QString("local-" + QSysInfo::machineUniqueId()));
    }

private:
    ServiceRecord _record;
};

} // namespace Code
