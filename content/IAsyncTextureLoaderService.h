#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"

#include <QImage>

namespace Code {

// Pictures that are shown once and not kept: those of letters and of the wheel of fortune.
class IAsyncTextureLoaderService
{
public:
    virtual ~IAsyncTextureLoaderService() = default;
    // `url` is a whole address.
    virtual Task<QImage> LoadTextureFromUrl(
        QString url, std::stop_token stop, Progress progress, bool wait, bool isLoop) = 0;
    // `url` is a path on the content server.
    virtual Task<QImage> LoadTextureFromAdminPanelUrl(
        QString url, std::stop_token stop, Progress progress, bool wait, bool isLoop) = 0;
};

} // namespace Code
