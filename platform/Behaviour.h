#pragma once

#include "platform/Ref.h"
#include "platform/Task.h"

#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

#include <functional>
#include <memory>
#include <stop_token>

namespace Code {

class Container;

// The base of everything that lives on the screen. Its life: Construct (gets what it needs, from the container) → Awake
// (all of its template has been made) → placed by its owner → Start, before its first frame, once it is active → Update
// and LateUpdate in every frame → OnDestroy, at the end of the frame in which Destroy was called.
// C++ owns it: QML never deletes what it was handed.
class Behaviour : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(bool active READ IsActive WRITE SetActive NOTIFY activeChanged)
    QML_ELEMENT
public:
    explicit Behaviour(QQuickItem* parent = nullptr);
    ~Behaviour() override;

    // The object's own switch. isVisible() is also false while a parent is hidden.
    bool IsActive() const { return _active; }
    void SetActive(bool active);

    // Takes effect at the end of the frame. Until then a Ref to it still finds it, but it is hidden and takes no room
    // in its layout.
    void Destroy();
    // Destroys it at once. For the end of the program, when no frame follows.
    void DestroyNow();
    // Stops when the object is destroyed. Its own member coroutines end with it by themselves; tweens, and tasks of
    // others that use the object, must be given this token.
    std::stop_token Life() const { return _life.get_token(); }

    // Says how T gets what it needs: T::Construct with arguments from the nearest container. Once for each class, in
    // the folder's bindings.
    template <class T>
    static void Link();

signals:
    void activeChanged();

protected:
    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

    // Checks the condition once a frame, and never after the object's end. Returns at once when it is true already.
    Task<> WaitUntil(std::function<bool()> isSo, std::stop_token stop = {});

    bool event(QEvent* event) override;
    void classBegin() override;
    void componentComplete() override;
    void itemChange(ItemChange change, const ItemChangeData& value) override;

private:
    friend class FrameLoop;
    friend class Templates;
    using Linker = void (*)(Behaviour&, Container&);
    static void AddLink(const QMetaObject& type, Linker linker);
    static void TellDestroyed(QQuickItem& item);
    void TellEnabled();

    std::stop_source _life;
    std::shared_ptr<Container> _level; // keeps alive what the object was given, also when its scene is gone
    bool _active = true;
    bool _awake = false;
    bool _enabled = false;
    bool _started = false;
    bool _marked = false;
    bool _told = false;
};

} // namespace Code

#include "platform/Container.h"

template <class T>
void Code::Behaviour::Link()
{
    AddLink(T::staticMetaObject, [](Behaviour& object, Container& level) { level.Inject(static_cast<T&>(object)); });
}
