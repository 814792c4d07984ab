#pragma once

#include "content/bundles/FoundAsset.h"
#include "platform/Task.h"
#include "platform/skeleton/SkeletonData.h"

namespace Code {

// A skeletal animation: `description` is the asset "…_skeletondata.asset", which names the files beside it. Null, and
// logged, when something is wrong with them.
Task<Shared<SkeletonData>> ReadSkeletonFromBundle(FoundAsset description);

} // namespace Code
