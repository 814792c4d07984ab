#pragma once

namespace Code {

// What can be read on without a network. Whoever opens stories knows.
class IPagesAhead
{
public:
    virtual ~IPagesAhead() = default;
    virtual bool HasNextPage() const = 0;
};

} // namespace Code
