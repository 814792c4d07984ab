#pragma once

// Libraries, and of our own headers only what nearly every file includes: a change to one of these rebuilds everything.
#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "platform/Task.h"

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
