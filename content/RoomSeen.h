#pragma once

#include <QtGlobal>

#include <algorithm>
#include <limits>

namespace Code {

// Whether further downloads find room on the device, as the last ones tell. That a small one has found some says
// nothing of those that were larger and found none.
class RoomSeen
{
public:
    void Note(qint64 size, bool isKept)
    {
        if (!isKept)
            _tooLarge = std::min(_tooLarge, size);
        else if (size >= _tooLarge)
            _tooLarge = None;
    }
    bool IsThere() const { return _tooLarge == None; }

private:
    static constexpr auto None = std::numeric_limits<qint64>::max();
    qint64 _tooLarge = None; // the smallest of them
};

} // namespace Code
