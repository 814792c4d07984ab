#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <vector>

namespace Code {

// Where the game's server and its content network are reached: base addresses with a slash at the end. By default the
// local server.
//
// The game looks for the quickest by asking each for its bare address (HEAD). A server must answer that well: one that
// has no such page (404) is never chosen. Name it as it is in the end: where http is sent on to https by 301 or 302,
// nobody can log in. A content network may refuse to show its folder (401, 403).
struct ServerAddresses
{
    QString Main = "http://127.0.0.1:8080/";
    QString Proxy = "http://127.0.0.1:8081/";
    QString Mirror1 = "http://127.0.0.1:8082/";
    QString Mirror2 = "http://127.0.0.1:8083/";
    std::vector<QString> Cdn = {"http://127.0.0.1:8080/ftp/", "http://127.0.0.1:8081/ftp/"};

    // Those that there are.
    std::vector<QString> Backend() const;
    // The local server of a developer: nothing that is bought or signed in there counts elsewhere.
    bool IsThisMachine() const;
};
BOOST_DESCRIBE_STRUCT(ServerAddresses, (), (Main, Proxy, Mirror1, Mirror2, Cdn))

} // namespace Code
