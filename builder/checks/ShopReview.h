#pragma once

#include "story/model/ContentRequests.h"

namespace Code {

class JobLog;

// Tells the writer what the outfit shop and the fortune wheel would offer in vain. No bundle has it: players get it
// from the content server.
class ShopReview
{
public:
    void Construct(const IAppServerService& server, IRequestService& requests, const JobLog& log)
    {
        _content = {server, requests};
        _log = &log;
    }

    Task<> Read(std::stop_token token) const;

private:
    ContentRequests _content;
    const JobLog* _log = nullptr;
};

} // namespace Code
