/*
 * Gives a UI test a started container with ui/ bound, fakes for translations and sprites, and a
 * frame loop that the test steps. A test builds QML with Make or takes factories from the
 * container, lets frames pass with StepFor, and reads back with Shown what a canvas displays.
 * Start comes after the constructor's bindings, and tests may bind more later.
 */
#pragma once

#include "FakeLocalization.h"
#include "FakeSprites.h"

#include "core/AppSettingsConfig.h"
#include "platform/FrameLoop.h"
#include "platform/SignalBus.h"
#include "platform/Templates.h"
#include "ui/UIBindings.h"
#include "ui/parts/IconsService.h"
#include "ui/screens/UIScreenService.h"

#include <QQmlComponent>
#include <QQmlContext>

#include <gmock/gmock.h>

namespace Code {

// The canvases and everything of ui/ on a loop that the test steps, without a window.
struct ScreenFixture : testing::Test
{
    ScreenFixture()
    {
        engine.addImportPath("qrc:/");
        app->BindInstance(templates);
        app->BindInstance<FakeLocalization, ILocalizationManager>(localization);
        app->BindInstance<FakeSprites, IAsyncSpriteCreateService>(sprites);
        app->BindInstance(signals_);
        app->BindInstance(settings);
        BindUI(*app);
        app->BindValue<SpriteLoader>([](const QString&) { return Finished(); });
        app->Start();
        Forget(app->Get<IconsService>().PreloadIcons());
    }
    ~ScreenFixture() override
    {
        // The pieces hold a raw pointer to the container in their context, so they go before it is
        // disposed of.
        pieces.clear();
        app->Dispose();
        localization.ChangeLocale({"ru", {}});
    }

    // Enough frames for any fade.
    void StepFor(Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;)
            loop.Step();
    }
    // A piece of a template, on the overlay canvas.
    QQuickItem& Make(const QByteArray& piece)
    {
        QQmlComponent component(&engine);
        // The address puts the piece beside the templates of Game, so relative paths resolve as
        // they do there.
        component.setData("import QtQuick\nimport Platform\nimport Game\n" + piece, QUrl("qrc:/Game/Piece.qml"));
        auto* context = new QQmlContext(engine.rootContext(), &engine);
        context->setContextProperty("container", QVariant::fromValue(static_cast<void*>(app.get())));
        auto* made = qobject_cast<QQuickItem*>(component.create(context));
        if (!made)
            throw std::runtime_error(component.errorString().toStdString());
        // A visual parent doesn't own the item; pieces does.
        made->setParentItem(&app->Get<UICanvasOverlay>());
        pieces.emplace_back(made);
        loop.Step();
        return *made;
    }
    QStringList Shown(UICanvas& canvas)
    {
        // Looks at direct children in their order on the canvas; hidden and nameless ones are left
        // out.
        QStringList names;
        for (const auto* item : canvas.Container().childItems())
            if (item->isVisible() && !item->objectName().isEmpty())
                names << item->objectName();
        return names;
    }

    // Members die in reverse order: app goes before the fakes and settings it was given, the
    // engine and the loop after them.
    FrameLoop loop;
    QQmlEngine engine;
    Templates templates{engine};
    FakeLocalization localization;
    FakeSprites sprites;
    SignalBus signals_;
    AppSettingsConfig settings;
    std::shared_ptr<Container> app = Container::Create();
    std::vector<std::unique_ptr<QQuickItem>> pieces;
};

} // namespace Code
