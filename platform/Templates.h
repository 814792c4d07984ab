#pragma once

#include "platform/Behaviour.h"

#include <QQmlEngine>

namespace Code {

// Makes objects from the QML files that come with the application. What a template's behaviours need comes from the
// given container; the extra arguments, matched by type, are for this one instance.
class Templates
{
public:
    explicit Templates(QQmlEngine& engine) : _engine(engine) {}

    // `path` is "LoginScreen" or "qrc:/Platform/Something.qml".
    template <class T, class... Extra>
    T& Create(const QString& path, Container& container, Extra... extra)
    {
        auto level = Container::Create(container.shared_from_this());
        (level->BindValue(std::move(extra)), ...);
        auto* made = Make(path, TypeName<T>(), std::move(level));
        if (auto* wanted = dynamic_cast<T*>(made))
            return *wanted;
        delete made;
        throw std::runtime_error("the template " + path.toStdString() + " is not a " + std::string(TypeName<T>()));
    }
    // Loads a template in the background that is sure to be needed soon, so that it opens more quickly.
    void ReadAhead(const QString& path);
    QQmlEngine& Engine() { return _engine; }

private:
    Behaviour* Make(const QString& path, std::string_view wanted, std::shared_ptr<Container> level);

    QQmlEngine& _engine;
    std::unordered_map<std::string, std::unique_ptr<QQmlComponent>> _loaded;
};

} // namespace Code
