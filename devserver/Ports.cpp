#include "devserver/Ports.h"

namespace Code::Devserver {

Ports::Ports(quint16 port, int count, Handler handler, Door::Check check, Door::Refuse refuse)
    : _handler(std::move(handler))
{
    for (int i = 0; i < count; ++i) {
        auto* door = new Door(check, refuse, this);
        if (!door->listen(QHostAddress::LocalHost, port ? port + i : 0) &&
            !(i > 0 && door->listen(QHostAddress::LocalHost)))
            throw std::runtime_error("port " + std::to_string(port) + " is taken");
        bind(door);
        _ports.push_back({door, door->serverPort(), {}});
    }
}

QString Ports::Url(int address) const
{
    return QString("http://127.0.0.1:%1/").arg(_ports.at(address).number);
}

void Ports::Close(int address)
{
    auto& port = _ports.at(address);
    port.door->close();
    for (auto* const connection : port.door->findChildren<QTcpSocket*>())
        connection->abort();
    port.closed = std::make_unique<QTcpSocket>();
    port.closed->bind(QHostAddress::LocalHost, port.number, QTcpSocket::ShareAddress | QTcpSocket::ReuseAddressHint);
}

void Ports::Open(int address)
{
    auto& port = _ports.at(address);
    port.closed.reset();
    if (!port.door->isListening() && !port.door->listen(QHostAddress::LocalHost, port.number))
        throw std::runtime_error("port " + std::to_string(port.number) + " was taken meanwhile");
}

bool Ports::handleRequest(const QHttpServerRequest& request, QTcpSocket* socket)
{
    socket->setSocketOption(QAbstractSocket::LowDelayOption, 1); // or the body waits 40 ms for the head's receipt
    _handler(request, *socket);
    return true;
}

} // namespace Code::Devserver
