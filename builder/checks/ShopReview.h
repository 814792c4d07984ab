#pragma once

#include "builder/common/Remarks.h"
#include "story/model/ContentRequests.h"

namespace Code {

// Tells the writer what the outfit shop and the fortune wheel would offer in vain. No bundle has it: players get it
// from the content server.
class ShopReview
{
public:
    void Construct(const IAppServerService& server, IRequestService& requests) { _content = {server, requests}; }

    Task<Remarks> Read(std::stop_token token) const;

private:
    ContentRequests _content;
};

} // namespace Code
