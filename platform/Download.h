#pragma once

#include "platform/HttpRequest.h"

namespace Code {

struct FileAnswer : HttpAnswer
{
    QByteArray Mark{}; // of this version of the file, its ETag; null from a server that sends none
};

// Like Send, for a file that may have so many bytes; a larger one is a DataError. Ask for no more than needed: the file
// is held in memory, beside others that come at the same time.
Task<FileAnswer> Download(HttpRequest request, qint64 mostBytes, std::stop_token stop = {});

} // namespace Code
