#pragma once

#include <QImage>

#include <functional>
#include <map>

namespace Code {

class Container;

// The fortune wheel on different evenings, by the names of these screens. `people` look over its rim.
std::map<QString, std::function<void()>> WheelScreens(Container& app, const QImage& people);

} // namespace Code
