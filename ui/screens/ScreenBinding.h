#pragma once

#include "platform/Templates.h"

namespace Code {

// The template from which the factories of an element make it. It is loaded when the first one is made.
template <class TElement>
struct ResourcePrefabProvider
{
    QString Path;
};

template <class TElement>
QString TemplateName()
{
    constexpr auto name = TypeName<TElement>();
    return QString::fromLatin1(name.substr(name.rfind(':') + 1).data(), qsizetype(name.size() - name.rfind(':') - 1));
}

// Binds a factory that makes its elements from a template of its own.
template <class TFactory>
void BindResourceFactory(Container& container, const QString& path)
{
    Behaviour::Link<typename TFactory::Element>();
    container.Bind<TFactory>().From([path](Container& level) {
        auto factory = std::make_shared<TFactory>();
        factory->UseTemplate(level, path);
        return factory;
    });
}

// For elements with several factories and one template: BindScreenPrefab<StoreScreen>, then each factory.
template <class TElement>
void BindScreenPrefab(Container& container, const QString& path = TemplateName<TElement>())
{
    container.BindValue(ResourcePrefabProvider<TElement>{path});
}
template <class TFactory>
void BindResourceScreenFactory(Container& container)
{
    using Element = typename TFactory::Element;
    Behaviour::Link<Element>();
    container.Bind<TFactory>().From([](Container& level) {
        auto factory = std::make_shared<TFactory>();
        factory->UseTemplate(level, level.Get<ResourcePrefabProvider<Element>>().Path);
        return factory;
    });
}

// The usual case: BindScreen<LoginScreen>(container) makes LoginScreen::Factory serve LoginScreen.qml.
template <class TElement>
void BindScreen(Container& container, const QString& path = TemplateName<TElement>())
{
    BindResourceFactory<typename TElement::Factory>(container, path);
}

} // namespace Code
