#pragma once

#include <QPointer>

namespace Code {

// Points to something of a screen that may vanish, by its own type or by an interface of it. Until the end of the
// frame in which it was destroyed it still reads as present, afterwards as absent.
template <class T>
class Ref
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : _object(object), _life(AsQObject(object)) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : Ref(other.Get())
    {
    }

    T* Get() const { return _life ? _object : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return !_life.isNull(); }
    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }

private:
    static QObject* AsQObject(T* object)
    {
        if constexpr (std::is_convertible_v<T*, QObject*>)
            return object;
        else
            return dynamic_cast<QObject*>(object);
    }

    T* _object = nullptr;
    QPointer<QObject> _life;
};

} // namespace Code
