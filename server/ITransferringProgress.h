#pragma once

#include "platform/Task.h"

#include <QString>

#include <boost/describe.hpp>

namespace Code {

// What the server says of an earlier account: true when its progress was already moved, false when it can be, nothing
// when there is no such account.
struct UIdData
{
    std::optional<bool> moved;
    QString deviceId;
};
BOOST_DESCRIBE_STRUCT(UIdData, (), (moved, deviceId))

// Takes over the progress of an earlier account: the device takes that account's device id, which the next guest login
// uses.
class ITransferringProgress
{
public:
    virtual ~ITransferringProgress() = default;
    // Nothing without an answer.
    virtual Task<std::optional<UIdData>> CheckUidModifiability(QString uid) = 0;
    // True once the server has marked the account as moved. Throws when that stays unknown.
    virtual Task<bool> ChangeUid(QString uid) = 0;
    virtual void RewriteDeviceId(const QString& id) = 0;
    virtual void DeleteDeviceAndUserId() = 0;
};

} // namespace Code
