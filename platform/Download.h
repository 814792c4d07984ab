#pragma once

#include "platform/HttpRequest.h"

namespace Code {

// As Send, for a file that may have so many bytes; a larger one is a DataError. It is held in memory, and others come
// at the same time.
Task<HttpAnswer> Download(HttpRequest request, qint64 mostBytes, std::stop_token stop = {});

} // namespace Code
