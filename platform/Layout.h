#pragma once

#include <QQuickItem>

namespace Code {

// Columns and rows arrange their children with the next frame. This does it at once, for whoever needs to know the
// height of something before it is shown.
inline void LayoutNow(QQuickItem& item)
{
    for (auto* child : item.childItems())
        LayoutNow(*child);
    item.ensurePolished();
}

} // namespace Code
