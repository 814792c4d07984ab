#pragma once

#include "platform/Download.h"

namespace Code {

// What an address has answered, with the mark of that version: unless it has changed, it needn't come again.
class KnownAnswer
{
public:
    // As Send, for a question.
    static Task<HttpAnswer> Ask(std::shared_ptr<KnownAnswer> known, HttpRequest request, std::stop_token stop);
    // The answer made sense.
    void Keep(const HttpAnswer& answer);

private:
    FileAnswer _known, _last;
};

} // namespace Code
