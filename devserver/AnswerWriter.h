#pragma once

#include "devserver/GameServer.h"
#include "devserver/ServerCall.h"

#include <QPointer>
#include <QTcpSocket>

namespace Code::Devserver {

// Puts answers on the wire, whole or as networks spoil them.
class AnswerWriter
{
public:
    ~AnswerWriter() { _life.request_stop(); }

    void Write(QTcpSocket& socket, const Answer& answer, bool withBody = true);
    void WriteBeginning(QTcpSocket& socket, const Answer& answer, const QByteArray& beginning);
    Task<> WriteSlowly(QPointer<QTcpSocket> socket, Answer answer, Seconds lasts);
    Task<> WriteLate(QPointer<QTcpSocket> socket, Answer answer, Seconds lasts);
    // Zeros follow the beginning as fast as they are read, until the reader hangs up.
    void WriteWithoutEnd(QTcpSocket& socket, const QByteArray& beginning);
    // There is no answer, or it isn't whole yet.
    QMetaObject::Connection Withhold(QTcpSocket& socket);

    int Withheld() const { return _withheld; }
    qint64 Written() const { return _written; }

private:
    void Send(QTcpSocket& socket, const QByteArray& body);

    int _withheld = 0;
    qint64 _written = 0;
    std::stop_source _life;
};

} // namespace Code::Devserver
