#pragma once

#include "content/IAnimationFilesLoaderService.h"
#include "platform/skeleton/SkeletonData.h"

#include <memory>

namespace Code {

// What the files of an animation hold. A page that is missing takes only what it shows along; nothing, and a line in
// the log that says where, when the files are damaged or too large. For a worker.
struct SkeletonDataCreator
{
    static std::shared_ptr<const SkeletonData> Create(const SpineData& spineData);
};

} // namespace Code
