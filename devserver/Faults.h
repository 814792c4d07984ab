#pragma once

#include "devserver/AnswerWriter.h"

#include <span>

namespace Code::Devserver {

// A request that runs into a fault.
struct SpoiltCall
{
    AnswerWriter& writer;
    QTcpSocket& socket;
    const Answer& right; // what it would have been answered
    const Fault& fault;

    void Hear(const QByteArray& body, const QByteArray& type = "application/json", int status = 200,
        const std::map<QByteArray, QByteArray>& headers = {}) const
    {
        writer.Write(socket, {body, type, status, headers});
    }
};

struct FaultKind
{
    const char* name;
    bool isCarriedOut; // the server has done what it was asked for all the same
    void (*spoil)(const SpoiltCall& at);
};

extern const std::span<const FaultKind> FaultKinds;
// Refuses a name that there isn't.
const FaultKind& FindFault(const QString& name);

} // namespace Code::Devserver
