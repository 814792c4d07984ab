#pragma once

#include <QThreadPool>

namespace Code {

// The one thread that writes all files of a class, so that no older text lands over a newer one. Each class has its
// own: whoever waits for its files doesn't wait for another's.
template <class Owner>
QThreadPool& WriterOf()
{
    static QThreadPool writer;
    writer.setMaxThreadCount(1);
    return writer;
}

} // namespace Code
