#include "content/LoadShownPicture.h"

#include "content/AsyncResourceLoaderService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "platform/FrameLoop.h"

namespace Code {

Task<QImage> LoadShownPicture(IAsyncSpriteCreateService& sprites, QString path, QSize room, std::stop_token stop)
{
    constexpr Seconds pause = 10s;
    for (;; co_await DelayRealtime(pause, stop))
        try {
            co_return co_await sprites.CreateSpriteFromUrlAsync(path, AssetsGroups::None, stop, {}, true, room);
        } catch (const DownloadError& error) { // it has been logged
            if (error.IsInVain)
                co_return QImage();
        }
}

} // namespace Code
