#pragma once

#include "platform/Precompiled.h"

#include <gmock/gmock.h>

// Failed expectations show texts, not their bytes.
inline void PrintTo(const QString& text, std::ostream* to)
{
    *to << '"' << text.toStdString() << '"';
}
inline void PrintTo(const QByteArray& text, std::ostream* to)
{
    *to << '"' << text.toStdString() << '"';
}
