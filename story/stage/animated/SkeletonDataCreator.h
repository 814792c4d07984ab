#pragma once

#include "content/IAnimationFilesLoaderService.h"
#include "platform/skeleton/SkeletonData.h"

#include <memory>

namespace Code {

// Reads an animation from its files. When a page of its pictures is missing, only what is on that page isn't shown.
// Null, with a line in the log that says where, when the files are damaged or too large. It takes long: call it on a
// worker.
struct SkeletonDataCreator
{
    static std::shared_ptr<const SkeletonData> Create(const SpineData& spineData);
};

} // namespace Code
