/*
 * Asks the loader for a picture's path and turns a blank address or a failed load into a null one,
 * so that only cancelling leaves as an exception.
 */
#include "story/model/LoadPicture.h"

#include "content/ILoadImageFromWeb.h"
#include "platform/Log.h"

namespace Code {

Task<QString> LoadPicture(ILoadImageFromWeb& images, QString source, QString owner, std::stop_token token)
{
    if (source.trimmed().isEmpty())
        co_return QString();
    try {
        const QString path = co_await images.LoadImageFromUrl(source, token);
        if (path.isEmpty())
            Log::Error(owner + ": there is no picture " + source);
        co_return path;
    } catch (const Cancelled&) {
        // Passed on here, so that it isn't logged as a failed load.
        throw;
    } catch (const std::exception& error) {
        Log::Error(owner + ": the picture " + source + " could not be loaded: " + error.what());
        co_return QString();
    }
}

} // namespace Code
