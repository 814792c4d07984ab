#pragma once

#include "platform/Task.h"

#include <QString>

#include <map>

namespace Code {

// Many ask for the same at the same time. One of them does the work, the others wait for its end and look whether it is
// there then: if not, because the first was called off, the next one does it.
class Underway
{
public:
    Task<> UntilEnded(QString what, std::stop_token stop)
    {
        for (auto other = _ends.find(what); other != _ends.end() && !other->second.IsDone(); other = _ends.find(what))
            co_await Within(other->second, stop);
    }
    template <class T>
    Task<T> Begin(const QString& what, Task<T> work)
    {
        _ends.insert_or_assign(what, Settled(work));
        return work;
    }

private:
    std::map<QString, Task<>> _ends;
};

} // namespace Code
