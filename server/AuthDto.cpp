#include "server/AuthDto.h"

#include "platform/Json.h"
#include "platform/Log.h"

namespace Code {

std::optional<AuthDto> ReadLogin(const QString& answer, IfRefused ifRefused)
{
    try {
        auto login = Json::Read<AuthDto>(answer);
        if (login && !login->error && !login->token.isEmpty())
            return login;
        if (login && login->error && ifRefused == IfRefused::Tell)
            Log::Warning("The server refused the login: " + *login->error);
    } catch (const JsonError& error) {
        Log::Error(QString("The answer to the login is unreadable: ") + error.what());
    }
    return {};
}

} // namespace Code
