#pragma once

namespace Code {

// Everybody who keeps something of the player's in memory.
class IPlayerMemory
{
public:
    virtual ~IPlayerMemory() = default;
    // Somebody else is logged in, or nobody: forgets all and begins with what the device keeps of them.
    virtual void BeginPlayer() = 0;
};

} // namespace Code
