#pragma once

#include "content/AssetsGroups.h"
#include "platform/Progress.h"
#include "platform/Sound.h"

namespace Code {

// The stories' music and sounds. What was loaded once is kept until its group is cleared.
class IAsyncAudioClipsCreateService
{
public:
    virtual ~IAsyncAudioClipsCreateService() = default;
    // `url` as the content names it: "/audio/music/canal.mp3"; it becomes the clip's name, until the sound is
    // corrected. Null for an empty one; fails when the sound can't be had.
    virtual Task<std::shared_ptr<const Clip>> CreateAudioClipFromUrlAsync(
        QString url, AssetsGroups group, std::stop_token stop = {}, Progress progress = {}) = 0;
    virtual Task<> ClearAudioClipsInStorage() = 0;
    virtual Task<> ClearOnlyGroupsInStorage(std::vector<AssetsGroups> groups) = 0;
};

} // namespace Code
