#pragma once

namespace Code {

// Whether the open story can be read on without a network, and the device keeps what its reader does. Answered by
// whoever opens stories.
class IPagesAhead
{
public:
    virtual ~IPagesAhead() = default;
    virtual bool HasNextPage() const = 0;
};

} // namespace Code
