/*
 * Picks the first switched-on fault that a request meets, counting matches for each entry.
 */
#include "devserver/FaultList.h"

namespace Code::Devserver {

std::optional<Fault> FaultList::Take(const QString& path)
{
    for (auto entry = _faults.begin(); entry != _faults.end(); ++entry) {
        // With every = 3, the third and sixth matches get through.
        if (!path.contains(entry->fault.path) || ++entry->seen % std::max(1, entry->fault.every) != 0)
            continue;
        const auto fault = entry->fault;
        if (fault.each > 0 && ++entry->seenOfEach[path] > fault.each)
            continue;
        // With times = 0 the count drops below zero at once, so the fault stays.
        if (--entry->fault.times == 0)
            _faults.erase(entry);
        return fault;
    }
    return std::nullopt;
}

} // namespace Code::Devserver
