/*
 * Carries screen objects from creation to destruction. When QML begins an object, classBegin hands
 * it to the linker of its class; componentComplete then enters it in the FrameLoop and wakes it.
 * Later, visibility changes become OnEnable and OnDisable, while Destroy only hides the object and
 * lists it for the loop.
 */
#include "platform/Behaviour.h"

#include "platform/FrameLoop.h"

#include <QQmlContext>
#include <QQmlEngine>

namespace Code {

namespace {

// Made on first use, so that AddLink also works while the statics of other files are still being
// set up.
std::unordered_map<const QMetaObject*, void (*)(Behaviour&, Container&)>& Links()
{
    static std::unordered_map<const QMetaObject*, void (*)(Behaviour&, Container&)> links;
    return links;
}

void* Given(const Behaviour& object, const char* name)
{
    const auto* context = qmlContext(&object);
    return context ? context->contextProperty(name).value<void*>() : nullptr;
}

// Exceptions can't pass through QML. So the first one is kept for Templates, which throws it once QML is done, and the
// other objects of that template do nothing any more.
void Guarded(const Behaviour& object, const auto& work)
{
    auto* failure = static_cast<std::exception_ptr*>(Given(object, "failure"));
    if (!failure)
        return work();
    if (*failure)
        return;
    try {
        work();
    } catch (...) {
        *failure = std::current_exception();
    }
}

} // namespace

Behaviour::Behaviour(QQuickItem* parent) : QQuickItem(parent) {}

Behaviour::~Behaviour()
{
    _life.request_stop();
    if (!FrameLoop::Exists())
        return;
    auto& loop = FrameLoop::Current();
    // Nulled instead of erased, so that a loop running over these lists keeps its place; it has to
    // skip nulls.
    std::ranges::replace(loop._behaviours, this, nullptr);
    std::ranges::replace(loop._marked, this, nullptr);
}

void Behaviour::SetActive(bool active)
{
    if (_active == active)
        return;
    _active = active;
    // A marked object stays hidden, even when it is made active again.
    setVisible(active && !_marked);
    emit activeChanged();
}

void Behaviour::Destroy()
{
    if (std::exchange(_marked, true))
        return;
    setVisible(false);
    FrameLoop::Current()._marked.push_back(this);
}

void Behaviour::DestroyNow()
{
    // Must come before delete: from the base destructor, OnDestroy would no longer reach the
    // derived class.
    TellDestroyed(*this);
    delete this;
}

void Behaviour::AddLink(const QMetaObject& type, Linker linker)
{
    Links()[&type] = linker;
}

void Behaviour::classBegin()
{
    QQuickItem::classBegin();
    QQmlEngine::setObjectOwnership(this, QQmlEngine::CppOwnership); // in the constructor this would leak
    auto* level = static_cast<Container*>(Given(*this, "container"));
    if (!level)
        return;
    _level = level->shared_from_this();
    // The most derived class with a link wins; the links of its bases don't run as well.
    for (auto* type = metaObject(); type; type = type->superClass()) // QML adds types of its own on top
        if (const auto link = Links().find(type); link != Links().end())
            return Guarded(*this, [&] { link->second(*this, *level); });
}

void Behaviour::componentComplete()
{
    QQuickItem::componentComplete();
    // _awake is set before Awake, so that visibility changes made in there are told, too. The last
    // call covers an object that was visible from the start.
    Guarded(*this, [this] {
        FrameLoop::Current()._behaviours.push_back(this);
        _awake = true;
        Awake();
        TellEnabled();
    });
}

void Behaviour::itemChange(ItemChange change, const ItemChangeData& value)
{
    QQuickItem::itemChange(change, value);
    if (change == ItemVisibleHasChanged)
        TellEnabled();
}

Task<> Behaviour::WaitUntil(std::function<bool()> isSo, std::stop_token stop)
{
    while (!isSo())
        co_await NextFrame(stop);
}

// An error in what a tap or a key sets off mustn't pass through Qt.
bool Behaviour::event(QEvent* event)
{
    if (event->type() == QEvent::DeferredDelete)
        return QQuickItem::event(event);
    // Stays true if the work throws: the event then counts as handled.
    bool isHandled = true;
    Code::Guarded(metaObject()->className(), [&] { isHandled = QQuickItem::event(event); });
    return isHandled;
}

void Behaviour::TellEnabled()
{
    if (!_awake || _told || _enabled == isVisible())
        return;
    // Set before the call: if OnEnable hides the object, the nested call sees a change and runs
    // OnDisable.
    _enabled = isVisible();
    _enabled ? OnEnable() : OnDisable();
}

void Behaviour::TellDestroyed(QQuickItem& item)
{
    // _told lets OnDestroy run once for each object, parents before their children.
    if (auto* behaviour = qobject_cast<Behaviour*>(&item); behaviour && !std::exchange(behaviour->_told, true)) {
        behaviour->_life.request_stop();
        behaviour->OnDestroy();
    }
    for (auto* child : item.childItems())
        TellDestroyed(*child);
}

} // namespace Code
