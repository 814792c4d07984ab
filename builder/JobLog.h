#pragma once

#include "platform/Event.h"
#include "platform/Text.h"

#include <QString>
#include <QTime>

#include <algorithm>
#include <set>

namespace Code {

// The tool's only voice: what a job does, in words for those who run it.
class JobLog
{
public:
    enum class Kind
    {
        Step,
        Failure,
        Done,  // the closing sentence
        Detail // a file or a bundle: there are hundreds
    };
    struct Line
    {
        QTime Time;
        Kind LineKind = Kind::Step;
        QString Text;
    };

    Event<const Line&> Written;
    Event<int, int> Progressed; // files so far, and of how many

    void Detail(const QString& text) const { Write(Kind::Detail, text); }
    void Tell(const QString& text) const { Write(Kind::Step, text); }
    void Fail(const QString& text) const { Write(Kind::Failure, text); }
    // A mistake that several jobs may meet is told once in a run.
    void Remark(const QString& text) const
    {
        if (_told.insert(text).second)
            Fail(text);
    }
    bool HasRemark(const QString& part) const
    {
        return std::ranges::any_of(_told, [&](const QString& text) { return text.contains(part); });
    }
    void BeginRun() { _told.clear(); }
    void Close(const QString& text) const { Write(Kind::Done, text); }

private:
    mutable std::set<QString> _told;

    // Texts may quote what came from the network, so characters that could garble a terminal are removed.
    void Write(Kind kind, const QString& text) const { Written(Line{QTime::currentTime(), kind, Printable(text, 0)}); }
};

} // namespace Code
