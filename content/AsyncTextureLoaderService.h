/*
 * Declares a loader of pictures by url that passes its requests to one resource loader, which
 * Construct must set before the first request and which must outlive it.
 */
#pragma once

#include "content/AsyncResourceLoaderService.h"
#include "content/IAsyncTextureLoaderService.h"

namespace Code {

class AsyncTextureLoaderService : public IAsyncTextureLoaderService
{
public:
    void Construct(AsyncResourceLoaderService& loader) { _loader = &loader; }
    Task<QImage> LoadTextureFromUrl(
        QString url, std::stop_token stop, Progress progress, bool wait, bool isLoop) override;
    Task<QImage> LoadTextureFromAdminPanelUrl(
        QString url, std::stop_token stop, Progress progress, bool wait, bool isLoop) override;

private:
    AsyncResourceLoaderService* _loader = nullptr;
};

} // namespace Code
