#pragma once

namespace Code {

// &TypeKey<T> names a type at run time, also one that is only declared (typeid wants it whole).
template <class T>
inline constexpr char TypeKey = 0;

} // namespace Code
