#pragma once

#include "platform/Task.h"

namespace Code {

class IAppServerService;
class INetworkService;
class IRequestService;

// Finds out whether the server is silent, or can't be reached, while the player waits for something of it.
class ServerSilence
{
public:
    void Construct(const INetworkService& network, IRequestService& requests, const IAppServerService& server);
    // Ends as soon as it is certain; false when the work has ended before.
    Task<bool> IsCertain(Task<> work, std::stop_token stop) const;

private:
    const INetworkService* _network = nullptr;
    IRequestService* _requests = nullptr;
    const IAppServerService* _server = nullptr;
};

} // namespace Code
