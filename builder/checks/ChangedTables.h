#pragma once

#include "builder/checks/TableHashes.h"
#include "platform/Task.h"

#include <set>

namespace Code {

class IAppServerService;
class IRequestService;

// Compares what was built with the content server's tables as they are now.
class ChangedTables
{
public:
    void Construct(const IAppServerService& server, IRequestService& requests)
    {
        _server = &server;
        _requests = &requests;
    }

    // Those that have changed or are gone, by their addresses. What the server doesn't tell counts as the same, and so
    // does a translation that is gone.
    Task<std::set<QString>> Find(TableHashes before, std::stop_token token) const;

private:
    Task<bool> IsChanged(QString address, QString hash, std::stop_token token) const;

    const IAppServerService* _server = nullptr;
    IRequestService* _requests = nullptr;
};

} // namespace Code
