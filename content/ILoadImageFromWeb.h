#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"

#include <QString>

namespace Code {

// Brings a picture of the content server to the device, once for all runs.
class ILoadImageFromWeb
{
public:
    virtual ~ILoadImageFromWeb() = default;
    // The path of the local file; null when there is none. Fails when the download was given up or called off.
    virtual Task<QString> LoadImageFromUrl(
        QString url, std::stop_token stop = {}, Progress progress = {}, bool wait = true) = 0;
};

} // namespace Code
