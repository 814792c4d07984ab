/*
 * Turns QML files into behaviours, and keeps each compiled component by its path to use it again.
 * Each object gets a context of its own, which leads to its container and to a place for an
 * exception, thrown on here once QML has returned.
 */
#include "platform/Templates.h"

#include "platform/SceneObjects.h"

#include <QQmlComponent>
#include <QQmlContext>

namespace Code {

namespace {
QUrl Address(const QString& path)
{
    return path.startsWith("qrc:") ? path : "qrc:/Game/" + path + ".qml";
}
}

void Templates::ReadAhead(const QString& path)
{
    auto& component = _loaded[path.toStdString()];
    if (!component)
        component = std::make_unique<QQmlComponent>(&_engine, Address(path), QQmlComponent::Asynchronous);
}

Behaviour* Templates::Make(const QString& path, std::string_view wanted, std::shared_ptr<Container> level)
{
    auto& component = _loaded[path.toStdString()];
    // One that is still loading in the background, or has failed, gives way to one loaded on the
    // spot. If that fails too, the entry stays unready, and the next call tries again.
    if (!component || !component->isReady()) {
        auto loaded = std::make_unique<QQmlComponent>(&_engine, Address(path));
        if (loaded->isError())
            throw std::runtime_error("no template for " + std::string(wanted) + " at " + path.toStdString() + ": " +
                                     loaded->errorString().toStdString());
        component = std::move(loaded);
    }
    auto context = std::make_unique<QQmlContext>(_engine.rootContext());
    context->setContextProperty("container", QVariant::fromValue(static_cast<void*>(level.get())));
    std::exception_ptr failure;
    context->setContextProperty("failure", QVariant::fromValue(static_cast<void*>(&failure)));
    std::unique_ptr<QObject> made(component->create(context.get()));
    // The context outlives this call, but the local variable behind the pointer doesn't.
    context->setContextProperty("failure", {});
    if (failure) {
        made.reset();
        std::rethrow_exception(failure);
    }
    auto* behaviour = qobject_cast<Behaviour*>(made.get());
    if (!behaviour)
        throw std::runtime_error(path.toStdString() + ": " + component->errorString().toStdString());
    if (auto* scene = level->Find<SceneObjects>())
        scene->Add(*behaviour, &Behaviour::TellDestroyed);
    // From here on the context lives as long as the object whose bindings use it.
    context.release()->setParent(behaviour);
    made.release();
    return behaviour;
}

} // namespace Code
