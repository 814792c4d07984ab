#pragma once

#include "FakeLocalization.h"
#include "FakeSprites.h"

#include "core/AppSettingsConfig.h"
#include "platform/FrameLoop.h"
#include "platform/SignalBus.h"
#include "platform/Templates.h"
#include "ui/IconsService.h"
#include "ui/UIBindings.h"
#include "ui/UIScreenService.h"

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
        Forget(app->Get<IconsService>().PreloadIcons(), "ScreenFixture");
    }
    ~ScreenFixture() override
    {
        app->Dispose();
        localization.ChangeLocale({"ru", {}});
    }

    // Enough frames for any fade.
    void StepFor(Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;)
            loop.Step();
    }
    QStringList Shown(UICanvas& canvas)
    {
        QStringList names;
        for (const auto* item : canvas.Container().childItems())
            if (item->isVisible() && !item->objectName().isEmpty())
                names << item->objectName();
        return names;
    }

    FrameLoop loop;
    QQmlEngine engine;
    Templates templates{engine};
    FakeLocalization localization;
    FakeSprites sprites;
    SignalBus signals_;
    AppSettingsConfig settings;
    std::shared_ptr<Container> app = Container::Create();
};

} // namespace Code
