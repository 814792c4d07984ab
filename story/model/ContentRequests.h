#pragma once

#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/Progress.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "story/model/Models.h"

namespace Code {

// Fetches records from the content server and reads them on a worker. Nothing when the server sent nothing; JSON that
// doesn't fit is an error.
class ContentRequests
{
public:
    ContentRequests() = default;
    ContentRequests(const IAppServerService& server, IRequestService& requests) : _server(&server), _requests(&requests)
    {
    }

    // `path` begins with a slash: "/Chapters/12?locale=en".
    template <class T>
    Task<Shared<std::vector<T>>> GetList(const QString& path, Progress progress = {}, std::stop_token stop = {}) const
    {
        return Get<std::vector<T>>(path, std::move(progress), std::move(stop));
    }
    template <class T>
    Task<Shared<OrderedMap<int, std::vector<T>>>> GetListsByStory(const QString& path, std::stop_token stop = {}) const
    {
        return Get<OrderedMap<int, std::vector<T>>>(path, {}, std::move(stop));
    }

private:
    template <class T>
    Task<Shared<T>> Get(const QString& path, Progress progress, std::stop_token stop) const
    {
        const auto url = _server->GetAdminPanelUrl() + '/' + NameOf(_server->AdminPanelRout()) + path;
        return Load<T>(*_requests, url, std::move(progress), std::move(stop));
    }

    template <class T>
    static Task<Shared<T>> Load(IRequestService& requests, QString url, Progress progress, std::stop_token stop)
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
            const auto problem = url + ": " + error.what();
            Log::Error(problem);
            throw JsonError(problem.toStdString());
        }
    }

    const IAppServerService* _server = nullptr;
    IRequestService* _requests = nullptr;
};

} // namespace Code
