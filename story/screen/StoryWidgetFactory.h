#pragma once

#include "ui/screens/ScreenBinding.h"
#include "ui/screens/UIElement.h"

namespace Code {

struct OpenStory;

// Makes a widget of the story screen, which knows only the widget's interface. One that nothing is bound for is left
// out.
template <class Interface, class... Args>
class StoryWidgetFactory
{
public:
    virtual ~StoryWidgetFactory() = default;
    // On top of what `place` holds already. It may fill the place with its anchors. Args reach its Construct.
    virtual Interface& Create(QQuickItem& place, Args... args) = 0;
};

// The widget as an element of the screen, with OnCloseEvent, Close and Life.
template <class Interface>
UIElement& ElementOf(Interface& widget)
{
    return dynamic_cast<UIElement&>(widget);
}

namespace Details {

template <class Widget, class Factory>
class StoryWidgetMaker;

template <class Widget, class Interface, class... Args>
class StoryWidgetMaker<Widget, StoryWidgetFactory<Interface, Args...>> : public StoryWidgetFactory<Interface, Args...>
{
public:
    StoryWidgetMaker(Container& scene, QString path) : _scene(scene), _path(std::move(path)) {}
    Interface& Create(QQuickItem& place, Args... args) override
    {
        auto& made = _scene.Get<Templates>().template Create<Widget>(_path, _scene, std::move(args)...);
        made.setParentItem(&place);
        made.setParent(&place);
        return made;
    }

private:
    Container& _scene;
    QString _path;
};

} // namespace Details

// A story with an interface of its own, or one that it borrows from another story, brings templates like
// ReplicaWidget_42.qml. Each that is missing is replaced by the usual one.
QString FindStoryTemplate(Container& scene, const QString& name);
// Empty when the open story brings none of that name.
QString FindOwnTemplate(const OpenStory& open, const QString& name);
// Whether there is any template of that story's own interface.
bool HasOwnInterface(int storyId);

// Binds an element that has a factory of the usual kind, with the open story's own template where there is one.
template <class TElement>
void BindStoryScreen(Container& scene)
{
    using Factory = typename TElement::Factory;
    Behaviour::Link<TElement>();
    scene.Bind<Factory>().From([](Container& level) {
        auto factory = std::make_shared<Factory>();
        factory->UseTemplate(level, FindStoryTemplate(level, TemplateName<TElement>()));
        return factory;
    });
}

// BindStoryWidget<IReplicaWidget, ReplicaWidget>(scene): the story screen makes its lines from ReplicaWidget.qml. What
// is bound last counts.
template <class Interface, class Widget>
void BindStoryWidget(Container& scene, const QString& path = TemplateName<Widget>())
{
    using Maker = Details::StoryWidgetMaker<Widget, typename Interface::Factory>;
    Behaviour::Link<Widget>();
    scene.Bind<Maker>()
        .From([path](Container& level) { return std::make_shared<Maker>(level, FindStoryTemplate(level, path)); })
        .template As<typename Interface::Factory>();
}

} // namespace Code
