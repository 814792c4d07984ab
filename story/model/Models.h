#pragma once

#include <memory>
#include <optional>
#include <vector>

namespace Code {

// What a server or a bundle delivered: never changed afterwards, shared instead of copied, empty when nothing came.
template <class T>
using Shared = std::shared_ptr<const T>;

// All models of one kind in delivered order; absent when they aren't loaded or the story doesn't have that kind. Each
// lives as long as somebody holds it, also when the next chapter has replaced the list.
template <class T>
using Models = std::optional<std::vector<Shared<T>>>;

} // namespace Code
