#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <array>
#include <optional>

namespace Code {

// The server's answer to every login.
struct AuthDto
{
    static constexpr std::array Needed{"token|error"};

    QString token;
    QString userId;
    std::optional<QString> error{};
    bool alreadyExist = false;
    std::optional<int> BonusCoffee{};
    std::optional<int> BonusDonut{};
};
BOOST_DESCRIBE_STRUCT(AuthDto, (), (token, userId, error, alreadyExist, BonusCoffee, BonusDonut))

// Only an answer with a token and without an error is a login; whatever else the server says gives nothing.
// Refusals are logged, except those of a login that is still under way.
enum class IfRefused
{
    Tell,
    IsNotYet
};
std::optional<AuthDto> LoginIn(std::optional<AuthDto> answer, IfRefused ifRefused = IfRefused::Tell);

} // namespace Code
