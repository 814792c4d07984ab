#pragma once

#include "platform/Task.h"

#include <QString>

namespace Code {

class ILoadImageFromWeb;

// The local path of a picture of the content server. Null when it can't be had: that is logged under `owner`, and no
// story or chapter fails for it. Only cancelling is an error.
Task<QString> LoadPicture(ILoadImageFromWeb& images, QString source, QString owner, std::stop_token token);

} // namespace Code
