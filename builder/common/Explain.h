#pragma once

#include <QString>

#include <exception>

namespace Code {

// In the tool's language.
QString Explain(const std::exception& error);

} // namespace Code
