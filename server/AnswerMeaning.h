#pragma once

#include "platform/HttpRequest.h"

namespace Code {

// What a status code means to whoever has asked. Everybody goes by this, nobody judges a code by themselves.
enum class AnswerMeaning
{
    Done,
    Refused, // the same request would be refused each time
    Owned,   // 409: bought before; where nothing is sold, refused
    Login,   // 401, 403: not with this token
    Banned,  // 423: nothing more for this player
    Later,   // 408, 429: not now
    Unclear, // no answer, or only one of a gateway before the server: it may have been done
};

constexpr AnswerMeaning MeaningOf(int code)
{
    using enum AnswerMeaning;
    switch (code) {
    case 401:
    case 403: return Login;
    case 408:
    case 429: return Later;
    case 409: return Owned;
    case 423: return Banned;
    }
    return code >= 200 && code < 300 ? Done : code >= 400 && code < 500 ? Refused : Unclear;
}

// An answer that broke off or makes no sense counts as none.
inline AnswerMeaning MeaningOf(const HttpAnswer& answer)
{
    const bool isWhole = answer.IsSuccess() || answer.Outcome == HttpOutcome::ProtocolError;
    return isWhole ? MeaningOf(answer.Code) : AnswerMeaning::Unclear;
}

constexpr bool IsRefusal(AnswerMeaning meaning)
{
    return meaning == AnswerMeaning::Refused || meaning == AnswerMeaning::Owned;
}

// The same request, with the same token, would be answered so again.
constexpr bool IsFinal(AnswerMeaning meaning)
{
    return IsRefusal(meaning) || meaning == AnswerMeaning::Login || meaning == AnswerMeaning::Banned;
}

// Takes a page, or the way to one, for a broken connection: providers, hotels and airports send that in the server's
// place.
inline HttpAnswer OfServer(HttpAnswer answer)
{
    if (answer.IsSuccess() && QByteArrayView(answer.Body).trimmed().startsWith('<'))
        return {.Error = "somebody else has answered, with a page"};
    return answer.Code / 100 == 3 ? HttpAnswer{.Error = answer.Error} : answer;
}

} // namespace Code
