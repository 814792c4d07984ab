#pragma once

#include "platform/FrameLoop.h"
#include "platform/Json.h"

namespace Code {

// Reads JSON from bytes on a worker thread, so that a large text holds up no frame. The record comes back at the
// beginning of a frame; nothing for `null` and blank input. Fails with JsonError.
// Nothing in the game calls it at present: requests (IRequestService::Ask) and bundles read theirs on workers by
// themselves. It is for code that gets its bytes from elsewhere.
class JsonParser
{
public:
    template <class T>
    static std::optional<T> Parse(const QByteArray& bytes)
    {
        return Json::Read<T>(bytes);
    }
    template <class T>
    static Task<std::optional<T>> LoadAsync(QByteArray bytes, std::stop_token ct = {})
    {
        if (bytes.isEmpty())
            return Finished<std::optional<T>>(std::nullopt);
        return OnWorker([bytes = std::move(bytes)] { return Parse<T>(bytes); }, std::move(ct));
    }
};

} // namespace Code
