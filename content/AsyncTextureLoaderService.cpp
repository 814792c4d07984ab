/*
 * Downloads a picture through the resource loader, from a plain url or one of the admin panel, and
 * decodes it; nothing is kept here.
 */
#include "content/AsyncTextureLoaderService.h"

#include "platform/Images.h"

namespace Code {

namespace {

Task<QImage> Decoded(Task<QByteArray> download, std::stop_token stop)
{
    const QByteArray bytes = co_await download;
    // A download without bytes ends as a null picture and never reaches the decoder, which would
    // have nothing to work on.
    if (bytes.isNull())
        co_return QImage();
    co_return co_await DecodeImageAsync(bytes, stop);
}

} // namespace

Task<QImage> AsyncTextureLoaderService::LoadTextureFromUrl(
    QString url, std::stop_token stop, Progress, bool wait, bool isLoop)
{
    return Decoded(_loader->LoadResourceAsync(std::move(url), stop, wait, isLoop), stop);
}

Task<QImage> AsyncTextureLoaderService::LoadTextureFromAdminPanelUrl(
    QString url, std::stop_token stop, Progress, bool wait, bool isLoop)
{
    return Decoded(_loader->LoadResourceFromAdminPanelUrlAsync(std::move(url), stop, wait, isLoop), stop);
}

} // namespace Code
