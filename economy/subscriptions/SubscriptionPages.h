#pragma once

#include <QString>

#include <optional>

namespace Code {

class IAppServerService;
struct ServerAddresses;
struct SubscriptionInfo;

// Where a phone's store lets its customers end their subscriptions. The local server has such pages too.
class SubscriptionPages
{
public:
    void Construct(const ServerAddresses& addresses, IAppServerService& appServerService);

    // Nothing, with a line in the log, for a subscription that is from no store or has no product.
    std::optional<QString> Find(const SubscriptionInfo& subscription) const;

private:
    const ServerAddresses* _addresses = nullptr;
    IAppServerService* _appServerService = nullptr;
};

} // namespace Code
