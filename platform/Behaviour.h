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

// The base of everything that lives on the screen. Its life: Construct (what it needs, from the container) → Awake (its
// whole template stands) → placed by its owner → Start, before its first frame, once it is active → Update and
// LateUpdate in every frame → OnDestroy, at the end of the frame in which Destroy was called.
// C++ owns it: QML never deletes what it was handed.
class Behaviour : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(bool active READ IsActive WRITE SetActive NOTIFY activeChanged)
    QML_ELEMENT
public:
    explicit Behaviour(QQuickItem* parent = nullptr);
    ~Behaviour() override;

    // The object's own switch. isVisible() also tells of its parents.
    bool IsActive() const { return _active; }
    void SetActive(bool active);

    // Takes effect at the end of the frame. Until then references still read it as present, but it has left its layout.
    void Destroy();
    // At once, for when no frame follows: the program ends.
    void DestroyNow();
    // Stops when the object is destroyed. The waits of its own member coroutines end with it by themselves; tweens, and
    // tasks of others that touch the object, carry it.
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

    // Looks once a frame, never after the object's end; doesn't wait when it is already so.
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
