#pragma once

namespace Code {

// The story log: what the player has read in each save slot, kept on the device.
class IStoryChronicleService
{
public:
    virtual ~IStoryChronicleService() = default;
    virtual void ClearData(int storyId, int slotId) = 0;
};

} // namespace Code
