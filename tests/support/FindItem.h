#pragma once

#include <QQuickItem>

namespace Code {

// The first within an item that is a T, and of that name if one is given.
template <class T = QQuickItem>
T* FindItem(const QQuickItem& within, const QString& name = {})
{
    for (auto* const child : within.childItems()) {
        if (auto* const wanted = dynamic_cast<T*>(child); wanted && (name.isEmpty() || child->objectName() == name))
            return wanted;
        if (auto* const found = FindItem<T>(*child, name))
            return found;
    }
    return nullptr;
}

} // namespace Code
