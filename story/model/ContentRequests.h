#pragma once

#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/Progress.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "story/model/Models.h"

namespace Code {

// `path` begins with a slash: "/Chapters/12".
inline QString GetContentUrl(const IAppServerService& server, const QString& path)
{
    return server.GetAdminPanelUrl() + '/' + NameOf(server.AdminPanelRout()) + path;
}

// Fetches content and reads it on a worker. Nothing when the server sent nothing; JSON that doesn't fit is an error.
template <class T>
Task<Shared<T>> LoadContent(IRequestService& requests, QString url, Progress progress, std::stop_token stop)
{
    auto request = RequestData::Get(url);
    request.Progress = std::move(progress);
    request.Source = stop;
    const QByteArray bytes = co_await requests.SendDataRequest(std::move(request));
    try {
        co_return co_await OnWorker(
            [bytes]() -> Shared<T> {
                auto records = Json::Read<T>(bytes);
                return records ? std::make_shared<T>(std::move(*records)) : nullptr;
            },
            stop);
    } catch (const JsonError& error) {
        Log::Error(url + ": " + error.what());
        throw;
    }
}

} // namespace Code
