/*
 * Lets an answer through only if it is a login, and logs a refusal that came with an error, unless
 * told not to.
 */
#include "server/AuthDto.h"

#include "platform/Log.h"

namespace Code {

std::optional<AuthDto> LoginIn(std::optional<AuthDto> answer, IfRefused ifRefused)
{
    if (answer && !answer->error && !answer->token.isEmpty())
        return answer;
    if (answer && answer->error && ifRefused == IfRefused::Tell)
        Log::Warning("The server refused the login: " + *answer->error);
    return {};
}

} // namespace Code
