/*
 * Asks for an address with the mark of the answer kept earlier, and puts that answer in place of a
 * 304, which brings no body. An answer becomes the kept one only when the caller passes it to
 * Keep.
 */
#include "server/KnownAnswer.h"

#include "platform/FrameLoop.h"

namespace Code {

Task<HttpAnswer> KnownAnswer::Ask(std::shared_ptr<KnownAnswer> known, HttpRequest request, std::stop_token stop)
{
    constexpr qint64 mostBytes = 64 << 20;
    if (!known)
        co_return co_await Send(std::move(request), std::move(stop));
    // A copy, since Keep may replace the kept answer while the download is awaited.
    const auto asked = known->_known;
    if (!asked.Mark.isEmpty())
        request.Headers["If-None-Match"] = asked.Mark;
    const auto askedAt = FrameLoop::Current().RealTime();
    auto answer = co_await Download(std::move(request), mostBytes, std::move(stop));
    if (answer.Code == 304 && !asked.Mark.isEmpty())
        answer = asked;
    answer.AskedAt = askedAt;
    known->_last = answer;
    co_return answer;
}

void KnownAnswer::Keep(const HttpAnswer& answer)
{
    // Compares the addresses of the buffers, not their contents: copies of a QByteArray share one
    // buffer until one is changed.
    if (_last.Body.constData() == answer.Body.constData()) // else another question has been answered since
        _known = _last;
}

} // namespace Code
