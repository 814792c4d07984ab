/*
 * Stacks measured row heights into running tops and finds the visible rows by binary search, which
 * relies on tops that never decrease, so no height may be negative.
 */
#include "ui/scroll/HeightCache.h"

#include <algorithm>

namespace Code {

void HeightCache::Build(int count, const std::function<double(int)>& heightOf)
{
    _heights.clear();
    _tops.clear();
    for (int i = 0; i < count; ++i) {
        _tops.push_back(i > 0 ? GetBottom(i - 1) : 0);
        _heights.push_back(heightOf(i));
    }
}

int HeightCache::FindFirstVisible(double offset) const
{
    const auto below = std::ranges::upper_bound(_tops, offset);
    int first = std::max(0, int(below - _tops.begin()) - 1);
    if (first + 1 < Count() && GetBottom(first) <= offset)
        ++first;
    return first;
}

int HeightCache::FindLastVisible(double offset, double viewportHeight) const
{
    // With tops 0, 10 and 30, a lower edge at 10 gives row 0: lower_bound already counts the row
    // starting there as below.
    const auto below = std::ranges::lower_bound(_tops, offset + viewportHeight);
    return _tops.empty() ? -1 : std::max(0, int(below - _tops.begin()) - 1);
}

} // namespace Code
