#pragma once

#include "content/Translated.h"
#include "economy/SendQuietly.h"
#include "platform/JsonTables.h"
#include "platform/Progress.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "server/WebRequest.h"
#include "story/model/Models.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace Code {

struct ContentError : std::runtime_error
{
    enum class Reason
    {
        Silence,
        Refusal, // there is no such table
        Misfit   // something in the answer can't be read
    };
    ContentError(const QString& url, Reason why, const std::string& misfit)
        : std::runtime_error(url.toStdString() + ": " +
                             (why == Reason::Silence      ? "no answer"
                                 : why == Reason::Refusal ? "refused"
                                                          : misfit)),
          Url(url), Why(why)
    {
    }
    const QString Url;
    const Reason Why;
};

// Fetches records from the content server. Nothing when it has none; Cancelled when it was called off; ContentError
// when no answer can be read.
class ContentRequests
{
public:
    ContentRequests() = default;
    ContentRequests(const IAppServerService& server, IRequestService& requests) : _server(&server), _requests(&requests)
    {
    }

    // `path` begins with a slash: "/Bodies?chapterId=12".
    template <class T>
    Task<Shared<std::vector<T>>> GetList(const QString& path, Progress progress = {}, std::stop_token stop = {}) const
    {
        return Get<std::vector<T>>(Request(path, std::move(progress), std::move(stop)));
    }
    // For what the game can do without: GetList asks until it succeeds, this throws ContentError when the server has
    // refused twice.
    template <class T>
    Task<Shared<std::vector<T>>> GetSpareList(QString path, Progress progress = {}, std::stop_token stop = {}) const
    {
        return Get<std::vector<T>>(Request(path, std::move(progress), std::move(stop)), true);
    }

    // Fetches a table in Russian, as it was written, and puts the texts of this language into it
    // (content/Translated.h). `path` ends where the language follows: "/Items/12/?locale=". Programs that give up when
    // a request fails, such as the content builder, get the table as the server has it in this language.
    template <class Table>
    Task<Shared<Table>> GetTranslated(QString path, QString locale, Progress progress = {}, std::stop_token stop = {},
        Json::TableReader<Table> read = Json::Read<Table>) const
    {
        return GetInLanguages(std::move(path), std::move(locale), std::move(progress), std::move(stop), false, read);
    }
    template <class Table>
    Task<Shared<Table>> GetSpareTranslated(
        QString path, QString locale, Progress progress = {}, std::stop_token stop = {}) const
    {
        return GetInLanguages<Table>(
            std::move(path), std::move(locale), std::move(progress), std::move(stop), true, Json::Read<Table>);
    }

    // Sends the requests that `ask` makes ahead of time: whoever makes the same one within a minute gets its answer.
    // For content that will be needed in a moment, while something else is on its way.
    //
    //     ContentRequests::AskAhead([&] { Forget(_slides->GetSlidesDto(id, locale)); });
    static void AskAhead(const std::function<void()>& ask)
    {
        const QScopedValueRollback ahead(_isAhead, true);
        ask();
    }

    // The slides of a chapter. Their answer is kept, as they are asked for several times while a chapter opens, and at
    // its end. When the server refuses a translation, players get the Russian original.
    template <class T>
    Task<Shared<std::vector<T>>> GetSlides(int chapterId, const QString& locale, std::stop_token stop,
        std::function<void(const QString&)> answeredIn) const
    {
        const auto request = SlidesRequest(chapterId, locale, std::move(stop), std::move(answeredIn));
        return Get<std::vector<T>>(request, false, OriginalOf(request));
    }
    // The same where the player can do without. Nothing when the server refuses.
    template <class T>
    Task<std::optional<std::vector<T>>> GetSlidesQuietly(
        int chapterId, QString locale, std::stop_token stop, std::function<void(const QString&)> answeredIn = {}) const
    {
        const auto request = SlidesRequest(chapterId, locale, std::move(stop), std::move(answeredIn));
        auto slides = co_await AskQuietly<std::vector<T>>(*_requests, request);
        if (const auto original = OriginalOf(request); !slides && original)
            slides = co_await AskQuietly<std::vector<T>>(*_requests, *original);
        co_return slides;
    }

private:
    template <class Table>
    Task<Shared<Table>> GetInLanguages(QString path, QString locale, Progress progress, std::stop_token stop,
        bool isSpare, Json::TableReader<Table> read) const
    {
        const auto get = [=, this](const QString& language, std::stop_token stop) {
            const bool isOriginal = language == "ru";
            return Get<Table>(Request(path + language, isOriginal ? progress : Progress(), std::move(stop)),
                isSpare || !isOriginal, {}, read);
        };
        return _requests->GivesUp() ? get(locale, std::move(stop))
                                    : Translated<Shared<Table>>(std::move(locale), std::move(stop), get);
    }

    template <class T>
    Task<Shared<T>> Get(RequestData request, bool isSpare = false, std::optional<RequestData> original = {},
        Json::TableReader<T> read = Json::Read<T>) const
    {
        if (_isAhead) {
            request.Source = {}; // it goes on when whoever asks ahead has gone
            _requests->AskAhead(std::move(request));
            co_return nullptr;
        }
        request.IsEndedByRefusal = isSpare || original;
        for (bool isSecond = false;; isSecond = true) {
            try {
                co_return co_await Load<T>(*_requests, request, read);
            } catch (const ContentError& error) {
                const bool isLast = !request.IsEndedByRefusal || (isSecond && !original);
                if (isLast || error.Why != ContentError::Reason::Refusal)
                    throw;
            }
            if (isSecond)
                co_return co_await Get<T>(*original, isSpare, {}, read);
            co_await DelayRealtime(1s, request.Source); // a table that is just being changed may be refused by mistake
        }
    }

    // The request for the Russian original that is read when this translation is refused; nothing if it asks for no
    // translation.
    std::optional<RequestData> OriginalOf(RequestData request) const
    {
        if (_requests->GivesUp())
            return std::nullopt;
        static const QRegularExpression language("locale=(?!ru)\\w+");
        const auto url = request.Url;
        if (request.Url.replace(language, "locale=ru") == url)
            return std::nullopt;
        return request;
    }

    RequestData Request(const QString& path, Progress progress, std::stop_token stop) const
    {
        auto request = RequestData::Get(_server->GetAdminPanelUrl() + '/' + NameOf(_server->AdminPanelRout()) + path);
        request.Progress = std::move(progress);
        request.Source = std::move(stop);
        return request;
    }

    RequestData SlidesRequest(int chapterId, const QString& locale, std::stop_token stop,
        std::function<void(const QString&)> answeredIn) const
    {
        auto request = Request(QString("/Slides/%1?locale=%2").arg(chapterId).arg(locale), {}, std::move(stop));
        request.AnsweredIn = std::move(answeredIn);
        request.IsKept = true;
        return request;
    }

    template <class T>
    static Task<Shared<T>> Load(IRequestService& requests, RequestData request, Json::TableReader<T> read)
    {
        const auto url = request.Url;
        const auto stop = request.Source;
        request.RequestResponseDataType = RequestResponseDataType::Bytes;
        const auto misfit = std::make_shared<std::string>();
        auto answer =
            co_await requests.Ask<std::optional<T>>(std::move(request), [misfit, read](const QByteArray& bytes) {
                try {
                    Json::Room room = ContentBudget::Tables;
                    return Json::ReadTable<T>(bytes, room, read);
                } catch (const JsonError& error) {
                    if (!std::exchange(*misfit, error.what()).empty())
                        throw LastingError(error); // the answer itself is at fault: asking again wouldn't help
                    throw;
                }
            });
        ThrowIfStopped(stop);
        if (answer.Status == RequestProcessStatus::Cancelled)
            throw Cancelled(); // called off is not "nothing is there"
        using enum ContentError::Reason;
        if (answer.Status == RequestProcessStatus::Error)
            throw ContentError(url, answer.IsRefused() ? Refusal : misfit->empty() ? Silence : Misfit, *misfit);
        auto records = std::move(answer.Record).value_or(std::nullopt);
        co_return records ? std::make_shared<T>(std::move(*records)) : nullptr;
    }

    static inline bool _isAhead = false;
    const IAppServerService* _server = nullptr;
    IRequestService* _requests = nullptr;
};

} // namespace Code
