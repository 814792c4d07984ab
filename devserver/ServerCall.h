#pragma once

#include "devserver/Player.h"

#include <QUrlQuery>

namespace Code::Devserver {

class Backend;

struct Answer
{
    QByteArray body;
    QByteArray type = "application/json";
    int status = 200;
    std::map<QByteArray, QByteArray> headers{}; // beside these two
};

// Ends a call with an error status and a line that tells why.
class Refusal : public std::runtime_error
{
public:
    Refusal(int status, const QString& why) : std::runtime_error(why.toStdString()), _status(status) {}
    int Status() const { return _status; }

private:
    int _status;
};

// Refuses the call when the text isn't JSON; `what` names it in the reason.
Json::Value ReadJson(const QByteArray& text, const QString& what);

// One call of the game to the backend. It is read strictly: what is missing or of another type is refused by name.
class ServerCall
{
public:
    Backend& server;
    Player& player; // whose token came with it; only for routes that need one

    // Members of the body.
    int Int(const char* name) const;
    bool Bool(const char* name) const;
    QString Text(const char* name) const;
    Json::Value ObjectInText(const char* name) const; // a document packed into a text
    std::optional<QString> TextOrNull(const char* name) const;
    std::vector<int> Ints(const char* name) const;
    const Json::Value& Body() const { return _body; }
    // What the route's path has in braces, and the query.
    int IntInPath(const char* name) const;
    QString InPath(const char* name) const;
    int IntInQuery(const char* name) const;
    QString InQuery(const char* name) const;

    ServerCall(
        Backend& server, Player& player, Json::Value body, std::map<QString, QString> path, const QUrlQuery& query)
        : server(server), player(player), _body(std::move(body)), _path(std::move(path)), _query(query)
    {
    }

private:
    const Json::Value& Member(const char* name) const;

    Json::Value _body;
    std::map<QString, QString> _path;
    QUrlQuery _query;
};

// Routes that carry no token have a player of their own to find.
enum class Needs
{
    Token,
    Nothing
};

struct Route
{
    const char* method;
    const char* path; // "user/load_story/{story}/{slot}"
    Json::Value (*answer)(ServerCall& call);
    Needs needs = Needs::Token;
};

} // namespace Code::Devserver
