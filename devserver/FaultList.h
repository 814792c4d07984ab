#pragma once

#include "devserver/GameServer.h"

#include <map>
#include <optional>

namespace Code::Devserver {

// The faults that are switched on, in the order in which they were.
class FaultList
{
public:
    void Add(const Fault& fault) { _faults.push_back({fault}); }
    void Clear() { _faults.clear(); }
    bool IsEmpty() const { return _faults.empty(); }
    // What the next request to this path runs into, if anything.
    std::optional<Fault> Take(const QString& path);

private:
    struct Entry
    {
        Fault fault;
        int seen = 0;
        std::map<QString, int> seenOfEach{};
    };
    std::vector<Entry> _faults;
};

} // namespace Code::Devserver
