#include "devserver/Ports.h"

#include <QTcpServer>

namespace Code::Devserver {

Ports::Ports(quint16 port, int count, Handler handler) : _handler(std::move(handler))
{
    for (int i = 0; i < count; ++i) {
        auto number = listen(QHostAddress::LocalHost, port ? port + i : 0);
        if (!number && i > 0)
            number = listen(QHostAddress::LocalHost);
        if (!number)
            throw std::runtime_error("port " + std::to_string(port) + " is taken");
        _ports.push_back({number, {}});
    }
}

QString Ports::Url(int address) const
{
    return QString("http://127.0.0.1:%1/").arg(_ports.at(address).number);
}

void Ports::Close(int address)
{
    auto& port = _ports.at(address);
    auto* const server = servers().at(address);
    server->close();
    for (auto* const connection : server->findChildren<QTcpSocket*>())
        connection->abort();
    port.closed = std::make_unique<QTcpSocket>();
    port.closed->bind(QHostAddress::LocalHost, port.number, QTcpSocket::ShareAddress | QTcpSocket::ReuseAddressHint);
}

void Ports::Open(int address)
{
    auto& port = _ports.at(address);
    port.closed.reset();
    auto* const server = servers().at(address);
    if (!server->isListening() && !server->listen(QHostAddress::LocalHost, port.number))
        throw std::runtime_error("port " + std::to_string(port.number) + " was taken meanwhile");
}

bool Ports::handleRequest(const QHttpServerRequest& request, QTcpSocket* socket)
{
    socket->setSocketOption(QAbstractSocket::LowDelayOption, 1); // or the body waits 40 ms for the head's receipt
    _handler(request, *socket);
    return true;
}

} // namespace Code::Devserver
