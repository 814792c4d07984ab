/*
 * Tries for a picture until it comes, the file turns out to be there or missing without one, or an
 * error says that trying is in vain.
 */
#include "content/LoadShownPicture.h"

#include "content/AsyncResourceLoaderService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "platform/FrameLoop.h"

namespace Code {

Task<QImage> LoadShownPicture(IAsyncSpriteCreateService& sprites, QString path, QSize room, std::stop_token stop)
{
    constexpr Seconds pause = 10s;
    // The pause stands here because co_await isn't allowed in a catch handler.
    for (;; co_await DelayRealtime(pause, stop))
        try {
            const auto picture =
                co_await sprites.CreateSpriteFromUrlAsync(path, AssetsGroups::None, stop, {}, true, room);
            if (!picture.isNull() || sprites.IsThere(path) || sprites.IsMissing(path))
                co_return picture;
        } catch (const DownloadError& error) { // it has been logged
            if (error.IsInVain)
                co_return QImage();
        }
}

} // namespace Code
