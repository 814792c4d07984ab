#pragma once

#include "platform/Task.h"

#include <QImage>

namespace Code {

class IAsyncSpriteCreateService;

// A picture for as long as somebody shows it, so nothing else keeps it. As long as the server is silent it is tried
// again. Null when it can't be had.
Task<QImage> LoadShownPicture(IAsyncSpriteCreateService& sprites, QString path, QSize room, std::stop_token stop);

} // namespace Code
