#pragma once

#include <QScreen>
#include <QWindow>

namespace Code {

// The size that a window opens with: as wished, or smaller in the same shape where the screen hasn't the room.
inline QSize FitOnScreen(QSize wished, QSize room)
{
    constexpr double withoutTitle = 0.92;
    const bool fits = wished.width() <= room.width() && wished.height() <= room.height();
    return fits ? wished : wished.scaled(room * withoutTitle, Qt::KeepAspectRatio);
}

inline void FitOnScreen(QWindow& window)
{
    window.resize(FitOnScreen(window.size(), window.screen()->availableSize()));
}

} // namespace Code
