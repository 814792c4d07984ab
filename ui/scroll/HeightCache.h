#pragma once

#include <QString>

#include <functional>
#include <vector>

namespace Code {

// Where each row of a long list lies, counted downwards from the list's top.
class HeightCache
{
public:
    // `heightOf` measures one row.
    void Build(int count, const std::function<double(int)>& heightOf);

    int Count() const { return int(_heights.size()); }
    double TotalHeight() const { return _heights.empty() ? 0 : _tops.back() + _heights.back(); }
    double GetTop(int index) const { return _tops[index]; }
    double GetHeight(int index) const { return _heights[index]; }
    double GetBottom(int index) const { return _tops[index] + _heights[index]; }

    // The rows of which something is seen between two edges; a row that only touches an edge isn't. Without rows 0 and
    // -1.
    int FindFirstVisible(double offset) const;
    int FindLastVisible(double offset, double viewportHeight) const;

private:
    std::vector<double> _heights, _tops;
};

} // namespace Code
