#pragma once

#include "platform/Event.h"
#include "platform/HttpRequest.h"

namespace Code {

// What keeps a server from answering until somebody mends it.
enum class HttpObstacle
{
    None,
    NoSuchHost,
    ExpiredCertificate,
    UntrustedCertificate
};

// Tells of every answer that this frame loop gets, or that there is none, with the address that was asked: for programs
// that say what is wrong with a server.
const Event<const QString&, const HttpAnswer&, HttpObstacle>& HttpAnswers();

} // namespace Code
