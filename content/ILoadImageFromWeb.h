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
    // For whoever needs many files before the player sees anything. As long as it is kept, a silent server holds nobody
    // up for long: what doesn't come is fetched when it is read.
    virtual std::shared_ptr<const void> GoOnWithout() { return nullptr; }
};

} // namespace Code
