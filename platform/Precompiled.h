#pragma once

// Libraries only: a change to one of our own headers must not rebuild everything.
#include <QtNetwork/QtNetwork>
#include <QtQuick/QtQuick>

#include <boost/describe.hpp>
#include <boost/mp11.hpp>
#include <simdjson.h>
#include <tsl/ordered_map.h>

#include <algorithm>
#include <chrono>
#include <coroutine>
#include <functional>
#include <memory>
#include <optional>
#include <ranges>
#include <stop_token>
#include <variant>
