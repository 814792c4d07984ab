#include "devserver/AnswerWriter.h"

namespace Code::Devserver {

namespace {

QByteArray Head(const Answer& answer)
{
    return "HTTP/1.1 " + QByteArray::number(answer.status) + (answer.status < 400 ? " OK" : " Refused") +
           "\r\nContent-Type: " + answer.type + "\r\nContent-Length: " + QByteArray::number(answer.body.size()) +
           "\r\n\r\n";
}

// Counts as withheld while it lives.
class Withholding
{
public:
    explicit Withholding(int& count) : _count(count) { ++_count; }
    ~Withholding() { --_count; }

private:
    int& _count;
};

} // namespace

void AnswerWriter::Write(QTcpSocket& socket, const Answer& answer, bool withBody)
{
    socket.write(Head(answer));
    if (withBody)
        Send(socket, answer.body);
}

void AnswerWriter::Spoil(QTcpSocket& socket, const Answer& answer, const Fault& fault)
{
    switch (fault.kind) {
    case Fault::Kind::Status:
        return Write(socket, {"a fault was asked for", "text/plain", fault.status});
    case Fault::Kind::BadJson:
        return Write(socket, {"{\"broken\": [1, "});
    case Fault::Kind::Silence:
        return Withhold(socket);
    case Fault::Kind::Slow:
        return Forget(WriteSlowly(&socket, answer, fault.lasts), "GameServer");
    case Fault::Kind::Late:
        return Forget(WriteLate(&socket, answer, fault.lasts), "GameServer");
    case Fault::Kind::Half:
        socket.write(Head(answer));
        Send(socket, answer.body.first(answer.body.size() / 2));
        [[fallthrough]];
    case Fault::Kind::HangUp:
        return socket.disconnectFromHost();
    }
}

void AnswerWriter::Send(QTcpSocket& socket, const QByteArray& body)
{
    socket.write(body);
    _written += body.size();
}

void AnswerWriter::Withhold(QTcpSocket& socket)
{
    ++_withheld;
    QObject::connect(&socket, &QTcpSocket::disconnected, [this, life = _life.get_token()] {
        if (!life.stop_requested())
            --_withheld;
    });
}

Task<> AnswerWriter::WriteSlowly(QPointer<QTcpSocket> socket, Answer answer, Seconds lasts)
{
    const Withholding rest(_withheld);
    const auto life = _life.get_token();
    constexpr int pieces = 20;
    socket->write(Head(answer));
    for (int i = 0; i < pieces && socket; ++i) {
        co_await DelayRealtime(lasts / pieces, life);
        const auto from = answer.body.size() * i / pieces;
        if (socket)
            Send(*socket, answer.body.mid(from, answer.body.size() * (i + 1) / pieces - from));
    }
}

Task<> AnswerWriter::WriteLate(QPointer<QTcpSocket> socket, Answer answer, Seconds lasts)
{
    const Withholding all(_withheld);
    co_await DelayRealtime(lasts, _life.get_token());
    if (socket)
        Write(*socket, answer);
}

} // namespace Code::Devserver
