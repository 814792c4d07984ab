#pragma once

#include <QtGlobal>

namespace Code {

// What whoever runs a test may choose: how many random plays, and with which seed they begin.
inline int Setting(const char* name, int usual)
{
    return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : usual;
}

} // namespace Code
