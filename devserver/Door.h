#pragma once

#include "devserver/ServerCall.h"

#include <QTcpServer>
#include <QTcpSocket>

namespace Code::Devserver {

// By their names in lower case.
using Headers = std::map<QByteArray, QString>;

// Lets in programs of the user who has started the server, and nobody else's. What a request's headers forbid is
// refused before any more of it is read.
class Door : public QTcpServer
{
public:
    using Check = std::function<void(const Headers&)>; // throws Refusal
    using Refuse = std::function<void(QTcpSocket&, const Refusal&)>;

    Door(Check check, Refuse refuse, QObject* parent)
        : QTcpServer(parent), _check(std::move(check)), _refuse(std::move(refuse))
    {
    }

protected:
    void incomingConnection(qintptr handle) override;

private:
    struct Reading // of one visitor's requests, one after the other
    {
        QByteArray head;
        qint64 bodyLeft = 0;
    };
    void Look(QTcpSocket& visitor, Reading& reading) const;
    // How long the body is that follows.
    qint64 ReadHead(const QByteArray& head) const;

    Check _check;
    Refuse _refuse;
};

} // namespace Code::Devserver
