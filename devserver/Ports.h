#pragma once

#include "devserver/Door.h"

#include <QAbstractHttpServer>
#include <QHttpServerRequest>
#include <QPointer>

#include <functional>
#include <memory>
#include <vector>

namespace Code::Devserver {

// The ports of one server, each of which can be closed and opened again.
class Ports : public QAbstractHttpServer
{
public:
    using Handler = std::function<void(const QHttpServerRequest&, QTcpSocket&)>;

    Ports(quint16 port, int count, Handler handler, Door::Check check, Door::Refuse refuse);

    QString Url(int address) const;
    // Its connections break off, new ones are refused.
    void Close(int address);
    void Open(int address);

private:
    bool handleRequest(const QHttpServerRequest& request, QTcpSocket* socket) override;
    void missingHandler(const QHttpServerRequest&, QTcpSocket*) override {}

    struct Port
    {
        Door* door;
        quint16 number;
        std::unique_ptr<QTcpSocket> closed; // holds the number while nobody listens
    };
    std::vector<Port> _ports;
    Handler _handler;
};

} // namespace Code::Devserver
