#include "start/Game.h"

#include "core/CoreBindings.h"
#include "platform/AppLife.h"
#include "platform/GiveBackMemory.h"
#include "platform/SceneObjects.h"
#include "platform/TemplateCache.h"
#include "save/SaveLanes.h"
#include "start/Composition.h"
#include "ui/UIBindings.h"
#include "ui/kit/Fonts.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/popups/TryAgainPopup.h"

void qml_register_types_Platform();
void qml_register_types_Game();

namespace Code {

namespace {

constexpr auto Version = "1.0.0";

// Qt puts small drawings on one sheet, by itself as large as the window. They don't fill a quarter of it.
void KeepSheetOfDrawingsSmall()
{
    for (const auto* side : {"QSG_ATLAS_WIDTH", "QSG_ATLAS_HEIGHT"})
        qputenv(side, "1024");
}

} // namespace

Game::Game() : Game(ReadServerAddresses()) {}

Game::Game(const ServerAddresses& addresses) : Game(addresses, ReadAppSettings()) {}

Game::Game(const ServerAddresses& addresses, const AppSettingsConfig& settings)
{
    GiveBackPieces(_window);
    KeepSheetOfDrawingsSmall();
    KeepTemplatesOfBuild(QCoreApplication::applicationFilePath());
    qml_register_types_Platform();
    qml_register_types_Game();
    QCoreApplication::setApplicationVersion(Version);
    RegisterFonts();
    _engine.addImportPath("qrc:/");

    _application->BindInstance(_templates);
    _application->Bind<Scenes>().As<IScenes>();
    ComposeApplication(*_application, settings);
    _application->BindValue(addresses);
    _application->BindValue(SceneFailure{[this] { return AskToTryAgain(_application->Get<IPopupBuilderService>()); }});
    ComposeScenes(_application->Get<Scenes>());
}

Game::~Game()
{
    _application->Get<Scenes>().Dispose(); // it uses all the others
    _application->Dispose();
    FrameLoop::Current().Step(); // what was closed is destroyed at the end of a frame
    FrameLoop::Current().EndWaits();
}

void Game::Start(const QString& scene)
{
    _application->Start();
    _window.setTitle("Lamplight");
    _window.setColor("#120A0D");
    _window.resize(540, 960);
    ShowUI(*_application, _window);
    _application->Get<AppLife>().Follow(_window);
    Forget(Enter(scene));
}

// The window opens with the first screen in it, not empty.
Task<> Game::Enter(QString scene)
{
    Forget(_application->Get<IScenes>().Load(scene));
    co_await NextFrame();
    _window.show();
}

Task<> Game::FinishSaving()
{
    const auto& loop = FrameLoop::Current();
    const auto end = loop.RealTime() + LongestFarewell;
    do
        co_await NextFrame();
    while (!_application->Get<SaveLanes>().AreFree() && loop.RealTime() < end);
}

} // namespace Code
