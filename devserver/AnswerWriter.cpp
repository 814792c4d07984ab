#include "devserver/AnswerWriter.h"

namespace Code::Devserver {

namespace {

QByteArray Head(const Answer& answer)
{
    return "HTTP/1.1 " + QByteArray::number(answer.status) + (answer.status < 400 ? " OK" : " Refused") +
           "\r\nContent-Type: " + answer.type + "\r\nContent-Length: " + QByteArray::number(answer.body.size()) +
           (answer.language.isEmpty() ? "" : "\r\nContent-Language: " + answer.language) + "\r\n\r\n";
}

// A text becomes a list, a number or a truth a text that is none.
Json::Value WithOtherTypes(const Json::Value& json)
{
    if (json.IsObject()) {
        auto members = json.Members();
        for (auto& [key, value] : members)
            value = WithOtherTypes(value);
        return Json::Value::Object(std::move(members));
    }
    if (json.IsArray()) {
        auto items = json.Items();
        for (auto& item : items)
            item = WithOtherTypes(item);
        return Json::Value::Array(std::move(items));
    }
    return json.IsText() ? Json::Value::Array({"other"}) : Json::Value("other");
}

QByteArray WithOtherTypes(const QByteArray& answer)
{
    try {
        return Json::Write(WithOtherTypes(Json::Read<Json::Value>(answer).value_or(nullptr)));
    } catch (const JsonError&) {
        return "\"other\""; // it was a picture
    }
}

constexpr auto ForeignPage = "<!DOCTYPE html>\n<html><body><h1>Welcome! Please accept our terms.</h1></body></html>\n";

bool IsOpen(const QPointer<QTcpSocket>& socket)
{
    return socket && socket->state() == QTcpSocket::ConnectedState;
}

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
        Withhold(socket);
        return;
    case Fault::Kind::Slow:
        return Forget(WriteSlowly(&socket, answer, fault.lasts));
    case Fault::Kind::Late:
        return Forget(WriteLate(&socket, answer, fault.lasts));
    case Fault::Kind::Half:
        socket.write(Head(answer));
        Send(socket, answer.body.first(answer.body.size() / 2));
        [[fallthrough]];
    case Fault::Kind::HangUp:
        return socket.disconnectFromHost();
    case Fault::Kind::Says:
        return Write(socket, {fault.says});
    case Fault::Kind::Page:
        return Write(socket, {ForeignPage, "text/html"});
    case Fault::Kind::Cut:
        return Write(socket, {answer.body.first(answer.body.size() / 2), answer.type, answer.status});
    case Fault::Kind::Types:
        return Write(socket, {WithOtherTypes(answer.body)});
    }
}

void AnswerWriter::Send(QTcpSocket& socket, const QByteArray& body)
{
    socket.write(body);
    _written += body.size();
}

QMetaObject::Connection AnswerWriter::Withhold(QTcpSocket& socket)
{
    ++_withheld;
    return QObject::connect(&socket, &QTcpSocket::disconnected, [this, &socket, life = _life.get_token()] {
        // Whoever gave up waiting has still got no answer. Closing the address is one.
        if (!life.stop_requested() && socket.error() != QTcpSocket::RemoteHostClosedError)
            --_withheld;
    });
}

Task<> AnswerWriter::WriteSlowly(QPointer<QTcpSocket> socket, Answer answer, Seconds lasts)
{
    const auto life = _life.get_token();
    const auto withheld = Withhold(*socket);
    constexpr int pieces = 20;
    socket->write(Head(answer));
    for (int i = 0; i < pieces; ++i) {
        co_await DelayRealtime(lasts / pieces, life);
        if (!IsOpen(socket))
            co_return;
        const auto from = answer.body.size() * i / pieces;
        Send(*socket, answer.body.mid(from, answer.body.size() * (i + 1) / pieces - from));
    }
    QObject::disconnect(withheld);
    --_withheld;
}

Task<> AnswerWriter::WriteLate(QPointer<QTcpSocket> socket, Answer answer, Seconds lasts)
{
    const auto withheld = Withhold(*socket);
    co_await DelayRealtime(lasts, _life.get_token());
    if (!IsOpen(socket))
        co_return;
    QObject::disconnect(withheld);
    --_withheld;
    Write(*socket, answer);
}

} // namespace Code::Devserver
