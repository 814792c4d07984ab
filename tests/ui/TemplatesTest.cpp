/*
 * Loads the QML templates from the resources one by one and fails if one can't be created or if Qt
 * prints a message meanwhile. To make that possible, the container first gets the bindings of the
 * application and its scenes, then the values that the factories would pass to single templates. A
 * walk over three folders calls Load for each file, with a message handler that collects into a
 * list. A new template that asks for another argument therefore needs a binding here as well.
 */
#include "ScreenFixture.h"

#include "characters/CharactersBindings.h"
#include "core/ServerAddresses.h"
#include "economy/purchases/practice/PracticeSheet.h"
#include "features/FeaturesBindings.h"
#include "features/conspiracy/BaseConspiracyPopup.h"
#include "features/conspiracy/ConspiracyConfig.h"
#include "features/fortune_wheel/ui/FortuneIntermediatePrize.h"
#include "features/mail/MailRecords.h"
#include "features/profile/PromocodeActivatedWidget.h"
#include "gallery/GalleryPeople.h"
#include "gallery/GallerySmallParts.h"
#include "menu/MainMenuViewModel.h"
#include "menu/MenuBindings.h"
#include "menu/cards/StoryCardData.h"
#include "menu/description/RestartProgressWidget.h"
#include "menu/login/LoginSceneBindings.h"
#include "menu/widgets/StoryWidget.h"
#include "outfits/OutfitShop.h"
#include "outfits/ui/OutfitsUIBindings.h"
#include "platform/Preferences.h"
#include "platform/Scenes.h"
#include "start/Composition.h"
#include "story/StoryBindings.h"
#include "story/WardrobeStoryScreenFactory.h"
#include "story/screen/IReplicaWidget.h"
#include "story/screen/IStoryPanels.h"
#include "tests/story/FakeGameplay.h"
#include "tests/story/FakeSlots.h"
#include "ui/screens/ScreenBinding.h"
#include "wardrobe/WardrobeBindings.h"

#include <QDirIterator>
#include <QQmlComponent>
#include <QQmlContext>

namespace Code {

namespace {

// Lies outside the fixture because a Qt message handler is a plain function and can't capture
// anything.
QStringList messages;

// Doesn't look at the kind of message: a debug line fails a template just as a warning does.
void Collect(QtMsgType, const QMessageLogContext&, const QString& message)
{
    messages << message;
}

} // namespace

// Outlives the screens.
struct StoryOfTemplates
{
    FakeGameplay gameplay;
};

// Bases are built from left to right and destroyed the other way round, so gameplay is there
// before the container and still there after it.
struct TemplatesTest : StoryOfTemplates, ScreenFixture
{
    // As the factories do, but without the arguments that they add.
    void Load(const QString& path)
    {
        // The context is declared before the object and so is destroyed after it, which bindings
        // in the template rely on.
        QQmlContext context(engine.rootContext());
        context.setContextProperty("container", QVariant::fromValue(static_cast<void*>(app.get())));
        QQmlComponent component(&engine, QUrl("qrc" + path));
        // The object dies at the end of Load, while the caller still collects, so messages from
        // its destruction count too.
        const std::unique_ptr<QObject> made(component.create(&context));
        EXPECT_TRUE(made) << component.errorString().toStdString();
        loop.Step();
    }
};

TEST_F(TemplatesTest, EveryTemplateLoadsWithoutAMessage)
{
    app->BindValue(true); // whether a loading screen may offer the log
    ComposeApplication(*app);
    FakeSlots slotsService;
    BindSlots(*app, slotsService);
    BindLoginScene(*app);
    BindMainMenuScene(*app);
    BindOutfitsUIOfMenu(*app);
    BindStoryScene(*app);
    BindWardrobeOfStoryScene(*app);
    BindFeaturesOfStoryScene(*app);
    // From here on come arguments for single templates. Mostly empty values are enough, as the
    // test asks whether a template loads and not what it shows.
    app->BindValue(ReplicaArgs{.Slide = std::make_shared<SlideModel>()});
    app->BindValue(TitleCardArgs());
    app->BindValue(PracticeGoods());
    app->BindValue(OutfitEntry());
    app->BindValue(Chapters{std::make_shared<ChapterModel>()});
    // The search gets a function that hands back the chapter it is given at once, so nothing has
    // to be waited for.
    app->BindValue(RestartProgressWidget::FindBeginning(
        [](Shared<ChapterModel> chapter) { return Finished(std::move(chapter)); }));
    app->Bind<Scenes>().As<IScenes>();
    app->BindValue(ServerAddresses());
    Preferences preferences("");
    app->BindInstance(preferences);
    app->BindInstance<FakeLocalization, ILocalizationManager>(localization);
    app->BindValue<QString>("header");
    app->BindValue<QString>("message");
    app->BindInstance<FakeGameplay, IGameplayService>(gameplay);
    app->BindInstance(gameplay.open);
    BindCharactersOfScene(*app);
    BindScreen<GalleryPeople>(*app, "qrc:/Gallery/GalleryPeople.qml");
    BindScreen<StoryWidget>(*app);
    app->BindValue(LetterModel());
    app->BindValue(ConspiratorData());
    app->BindValue(ConspiracyInfoPopup::TutorText);
    app->BindValue(FortuneMarkNews());
    app->BindValue(PromoCodeResponseData());
    app->BindValue(ChoiceModel());
    app->BindValue<Shared<SlideModel>>(std::make_shared<SlideModel>());
    app->Bind<CallingWheel>().As<IFortuneViewNotification>();
    Behaviour::Link<BlinkView>();
    app->BindValue(Shared<StoryModel>());
    app->BindValue(WardrobeStoryScreenFactoryArgs{.StoryModel = std::make_shared<StoryModel>()});
    const auto card = std::make_shared<StoryCardData>();
    card->StoryModel = std::make_shared<StoryModel>();
    app->BindValue(card);
    // The model takes its currency service out of the container at this point, so the line has to
    // follow the bindings of that service.
    app->BindValue(MainMenuViewModel(app->Get<ICurrencyService>(), {}));
    int loaded = 0;
    for (const QString folder : {":/Game", ":/Gallery", ":/Platform"}) {
        // Counting stands in the loop's head, so files that are skipped by continue are counted as
        // well.
        for (QDirIterator files(folder, {"*.qml"}, QDir::Files); files.hasNext(); ++loaded) {
            const QString path = files.next();
            QFile file(path);
            ASSERT_TRUE(file.open(QIODevice::ReadOnly));
            // A file of the same name beside the tests marks a template that belongs to them, and
            // it is left out.
            const bool ofTests = QFile::exists(SOURCE_FOLDER "/tests/ui/" + files.fileName());
            if (ofTests || file.readLine().startsWith("pragma Singleton"))
                continue;
            SCOPED_TRACE(path.toStdString());
            messages.clear();
            // Installing returns the previous handler, which is put back before the check, so that
            // later output goes its usual way again.
            const auto before = qInstallMessageHandler(Collect);
            Load(path);
            qInstallMessageHandler(before);
            EXPECT_TRUE(messages.isEmpty()) << messages.join('\n').toStdString();
        }
    }
    // Guards against a walk that finds nothing, for instance after a folder was renamed, and would
    // pass without testing anything.
    EXPECT_GT(loaded, 20);
}

} // namespace Code
