#pragma once

namespace Code {

class Container;

void BindEconomy(Container& application);

} // namespace Code
