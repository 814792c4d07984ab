#pragma once

#include "platform/Download.h"

namespace Code {

// Keeps the answer of an address, with the mark that the server has given to that version of it. As long as it hasn't
// changed, the server only says so and doesn't send it again.
class KnownAnswer
{
public:
    // Sends the request as Send does, with the mark.
    static Task<HttpAnswer> Ask(std::shared_ptr<KnownAnswer> known, HttpRequest request, std::stop_token stop);
    // The answer could be read, and is the one to keep.
    void Keep(const HttpAnswer& answer);

private:
    FileAnswer _known, _last;
};

} // namespace Code
