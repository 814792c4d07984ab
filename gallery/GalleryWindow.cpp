/*
 * Puts the application together without starting it and shows its screens one by one, under short
 * names and with sample content. _screens maps each name to an opener: AddScreens() enters the
 * simple ones directly, and AddScreen() wraps those whose opening is a task, kept in _opening. The
 * page asks for a screen by signal, while SavePictures() and OpenAndCloseScreens() walk through
 * the same map and let time go by with Pass(). Speak() changes the language and rebuilds the
 * sample stories to match.
 */
#include "gallery/GalleryWindow.h"

#include "core/ServerAddresses.h"
#include "core/StringTables.h"
#include "economy/ads/PracticeAdWidget.h"
#include "economy/purchases/PurchaseErrorWidget.h"
#include "economy/purchases/PurchaseVerificationErrorWidget.h"
#include "economy/purchases/VerificationResult.h"
#include "economy/store/PaymentDataWidget.h"
#include "economy/store/RestoreTransactionsWidget.h"
#include "economy/store/UnavailableIOSShopWidget.h"
#include "economy/subscriptions/SubscriptionRewardWidgets.h"
#include "economy/subscriptions/SubscriptionWidgets.h"
#include "economy/subscriptions/SubscriptionsWidget.h"
#include "features/in_gallery_only/AssetBundlesDebugger.h"
#include "features/in_gallery_only/DeleteProfileWidget.h"
#include "features/in_gallery_only/GoldRushErrorWidget.h"
#include "features/in_gallery_only/InGameStoreScreen.h"
#include "gallery/GalleryDays.h"
#include "gallery/GalleryMenu.h"
#include "gallery/GallerySmallParts.h"
#include "gallery/GalleryStage.h"
#include "gallery/GalleryWheel.h"
#include "menu/bars/SocialWidget.h"
#include "menu/description/CoffeeWidget.h"
#include "menu/description/RestartProgressWidget.h"
#include "menu/settings/SettingsScreen.h"
#include "menu/snowfall/SnowfallEffectOrchestrationService.h"
#include "menu/widgets/ClearCacheWidget.h"
#include "menu/widgets/MenuWidget.h"
#include "platform/HttpRequest.h"
#include "platform/Images.h"
#include "platform/PictureSource.h"
#include "platform/Progress.h"
#include "platform/Scenes.h"
#include "start/Composition.h"
#include "ui/UIBindings.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/notices/MessageWidgets.h"
#include "ui/notices/RequestFailedWidgets.h"
#include "ui/parts/IconsService.h"
#include "ui/popups/PopupWindowSystem.h"
#include "ui/screens/ScreenBinding.h"

#include <QThreadPool>
#include <QTimer>
#include <QtCore/private/qabstractanimation_p.h>

namespace Code {

namespace {

// A source whose picture is there from the start: `came` is called inside Show(), before the
// caller has its result. It must be owned by a shared_ptr, or shared_from_this() throws.
struct SamplePicture : PictureSource, std::enable_shared_from_this<SamplePicture>
{
    explicit SamplePicture(const QImage& picture) : image(std::make_shared<const QImage>(picture)) {}
    Shown Show(Came came) override
    {
        came(image);
        return {shared_from_this()};
    }
    std::shared_ptr<const QImage> image;
};

// One story as the page's template reads it. Copies share their two pictures, so a copy is cheap.
struct SampleStory
{
    Q_GADGET
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString tags MEMBER tags)
    Q_PROPERTY(QString status MEMBER status)
    Q_PROPERTY(double progress MEMBER progress)
    Q_PROPERTY(Code::PictureSource* banner READ Banner)
    Q_PROPERTY(Code::PictureSource* title READ Title)
public:
    QString name, tags, status;
    double progress;
    std::shared_ptr<SamplePicture> banner, title;

private:
    // The template gets bare pointers, valid only while some copy of the story still holds the
    // picture.
    PictureSource* Banner() const { return banner.get(); }
    PictureSource* Title() const { return title.get(); }
};

void Show(const PopupBuilder& popup)
{
    Forget(popup.CreateAndShow());
}
// A plain function, so that popup buttons can take it as their handler.
void Close(IInfoPopupWidget& popup)
{
    popup.Close();
}
// Shows a waiting sign while a screen is being opened.
Task<> Wait(Task<> opening, Ref<SimpleLoadingScreenContainer> sign)
{
    sign->Show();
    // Waits for the end, good or bad, so the sign is also closed after a failure. The second await
    // below then passes that failure on.
    co_await Settled(opening);
    // The sign may be gone by now, for instance through CloseAll().
    if (sign)
        sign->Close();
    co_await opening;
}
Task<> CloseLater(Ref<UIElement> element)
{
    co_await Delay(4s);
    // Somebody may have closed it within the four seconds.
    if (element)
        element->Close();
}

} // namespace

// These are the shared tables, so a choice of language here holds for whoever else reads them.
GalleryLanguage::GalleryLanguage() : _tables(StringTables::Shared()) {}
QString GalleryLanguage::CurrentLocaleCode() const
{
    return _tables.Selected();
}
const std::vector<Locale>& GalleryLanguage::GetLocales()
{
    return _tables.Locales();
}
Locale GalleryLanguage::GetSelectedLocale() const
{
    // The selected code has to be among the locales, since the result of the search is used
    // unchecked.
    return *std::ranges::find(_tables.Locales(), CurrentLocaleCode(), &Locale::Code);
}
void GalleryLanguage::ChangeLocale(const Locale& locale)
{
    // Selected first, so that listeners already find the new texts when they are told.
    _tables.Select(locale.Code);
    OnLocaleChanged(locale.Code);
}
Task<QString> GalleryLanguage::GetLocalizedValue(QString key, ILocalizationManager::Tables table)
{
    // The texts are in memory, so the task is finished when it is returned.
    return Finished(GetLocalizedValueWithoutAsync(key, table));
}
QString GalleryLanguage::GetLocalizedValueWithoutAsync(const QString& key, ILocalizationManager::Tables) const
{
    // One lookup serves all tables, which is why the table's name is ignored.
    return _tables.find(key);
}

GalleryWindow::GalleryWindow(const QDir& art) : _art(art)
{
    _view.engine()->addImportPath("qrc:/");
    _view.setResizeMode(QQuickView::SizeRootObjectToView);
    _app->BindInstance(_templates);
    _app->Bind<Scenes>().As<IScenes>();
    ComposeApplication(*_app); // not started: nothing asks the server
    _app->BindValue(ServerAddresses());
    _app->BindInstance(_preferences);
    _app->BindInstance<GalleryLanguage, ILocalizationManager>(_language);
    Forget(_app->Get<IconsService>().PreloadIcons());
    // Comes before the page is loaded, so it writes to _screens directly; AddScreen() would
    // already need _page to list the names.
    AddScreens();

    _view.setSource(QUrl("qrc:/Gallery/Gallery.qml"));
    _page = _view.rootObject();
    NameScreens();
    // These signals are declared in the template and have no C++ member to point to, hence the
    // connection by name.
    connect(_page, SIGNAL(opened(QString)), this, SLOT(Open(QString)));
    connect(_page, SIGNAL(spoken(QString)), this, SLOT(Speak(QString)));
    // Sets properties of the page, so it has to follow the loading.
    Speak("ru");
    ShowUI(*_app, _view);
}

GalleryWindow::~GalleryWindow()
{
    // Done in the destructor's body, while the window, the language and the other members that
    // were bound are still alive.
    _app->Dispose();
}

void GalleryWindow::NameScreens()
{
    QStringList names;
    for (const auto& [name, open] : _screens)
        names << name;
    // The page gets a copy of the list, so this has to be called again whenever a screen is added.
    _page->setProperty("screens", names);
}

// For screens whose opening takes time. A name that is already taken gets the new opener.
void GalleryWindow::AddScreen(const QString& name, std::function<Task<>()> open)
{
    _screens[name] = [this, open = std::move(open)] {
        // Kept so that SavePictures() can wait for it. The next opening replaces it, so only the
        // latest can be waited for.
        _opening = Wait(open(), &_app->Get<SimpleLoadingScreenContainer::Factory>().Create());
        Forget(_opening);
    };
    NameScreens();
}

void GalleryWindow::AddStage()
{
    BindScreen<GalleryStage>(*_app, "qrc:/Gallery/GalleryStage.qml");
    // Ids of slides. Their thousands name the file of records: 103063 comes from 103.json.
    const std::map<QString, int> places{{"stage", 101001}, {"stage_blur", 103063}, {"stage_fog", 102001},
        {"stage_glitch", 101012}, {"stage_vignette", 103054}, {"stage_zoom", 103013}};
    for (const auto& [name, slide] : places)
        AddScreen(name, [this, slide = slide] {
            // The media folder is the one that contains the gallery's art.
            return _app->Get<GalleryStage::Factory>().Create().Open(QDir(_art.filePath("..")), slide);
        });
}

// Lets screens from another container stand on this window's canvases, where CloseAll() finds them
// like the gallery's own. The canvases and services still belong to this window, so the container
// must not be used after it.
void GalleryWindow::LendScreensTo(Container& container)
{
    container.BindInstance(_templates);
    container.BindInstance(_app->Get<UICanvas>());
    container.BindInstance(_app->Get<UICanvasElement>());
    container.BindInstance(_app->Get<UICanvasOverlay>());
    container.BindInstance(_app->Get<IPopupBuilderService>());
    container.BindInstance(_app->Get<IconsService>());
}

void GalleryWindow::Run()
{
    _view.resize(540, 960);
    _view.show();
    _loop.Run();
}

// Saves the page's parts and then the screens, in both languages, as files such as popup_ru.png.
// `wanted` is a prefix: "stage" also takes stage_blur, and an empty one takes everything. The
// result is false if the folder or any picture failed, but the rest is still saved.
bool GalleryWindow::SavePictures(QSize size, const QDir& folder, const QString& wanted)
{
    bool allSaved = folder.mkpath(".");
    _view.resize(size);
    _view.show();
    auto& animations = *QUnifiedTimer::instance(); // in templates they take real time, which nobody has here
    // The factor divides the speed, so 0.01 makes animations run a hundred times as fast: a sleep
    // of 17 ms counts as 1.7 s.
    animations.setSlowdownFactor(0.01);
    animations.setSlowModeEnabled(true);
    // Back to normal speed on whatever way the function is left, since the timer is shared by all
    // animations of this thread.
    const auto asBefore = qScopeGuard([&] { animations.setSlowModeEnabled(false); });
    for (const QString language : {"ru", "en"}) {
        const auto save = [&](const QString& name, int height) {
            // Three frames, about 50 ms, which count as some five seconds for the animations: they
            // can run out and be drawn before the picture is taken.
            for (int frame = 0; frame < 3; ++frame) {
                QThread::msleep(17);
                QCoreApplication::processEvents();
            }
            // Only the upper part: the page has been scrolled so that the wanted piece begins
            // there.
            const QImage picture = _view.grabWindow().copy(0, 0, _view.width(), height);
            allSaved &= picture.save(folder.filePath(name + "_" + language + ".png"));
        };
        // Before anything is looked up or opened, because screens take their texts when they are
        // created.
        Speak(language);
        const auto* parts = _page->property("parts").value<QQuickItem*>();
        const auto scrollTo = [&](QQuickItem* part) {
            QMetaObject::invokeMethod(_page, "scrollTo", Q_ARG(QVariant, QVariant::fromValue(part)));
        };
        for (auto* part : parts->childItems()) {
            if (!part->objectName().startsWith(wanted))
                continue;
            scrollTo(part);
            Pass(0.1s);
            // Heights are in the page's units and get a margin of 48. A part of 400 at a unit of
            // 0.5 gives (400 + 48) * 0.5 = 224 pixels.
            save(part->objectName(), int((part->height() + 48) * _page->property("unit").toDouble()));
        }
        scrollTo(parts->findChild<QQuickItem*>("stories")); // what the screens open over
        for (const auto& [name, open] : _screens) {
            if (!name.startsWith(wanted))
                continue;
            open();
            // Screens that AddScreen() did not register leave _opening as it was, so for them this
            // is still an earlier task.
            while (!_opening.IsDone())
                Pass(FrameLoop::Frame);
            // Enough for a screen to come in, yet short of the four seconds after which
            // CloseLater() takes the loading screens away, and of the toast's 2.
            Pass(1.6s);
            save(name, _view.height());
            CloseAll();
            // Lets the closed screen leave before the next one is opened, or it would still be in
            // the next picture.
            Pass(0.5s);
        }
    }
    return allSaved;
}

// Opens and closes each screen several times in a row. It goes on after a single step of the loop,
// without waiting for _opening, so screens are also closed while they are still being opened.
void GalleryWindow::OpenAndCloseScreens(int times)
{
    for (const auto& [name, open] : _screens)
        for (int opening = 0; opening < times; ++opening) {
            open();
            _loop.Step();
            CloseAll();
            Pass(0.35s); // popups take their time to go
        }
    // Draws the page once more and then has the engine collect what the closed screens have left
    // in its scripts.
    _view.grabWindow();
    _view.engine()->collectGarbage();
}

void GalleryWindow::Open(const QString& screen)
{
    // at() throws for an unknown name; the page takes its names from the list that NameScreens()
    // gave it.
    _screens.at(screen)();
}

void GalleryWindow::Speak(const QString& language)
{
    // First of all, because Story() asks for the current language to choose its pictures and
    // status.
    _language.ChangeLocale({language, {}});
    const bool russian = language == "ru";
    _page->setProperty("russian", russian);
    // The list is built anew each time: names, tags and title pictures all depend on the language.
    _page->setProperty("stories",
        QVariantList{
            Story(1, russian ? "Фонарщица" : "The Lamplighter",
                russian ? "Мистика, Романтика" : "Supernatural, Romance", 0.45),
            Story(2, russian ? "Письма с орбиты" : "Letters from Orbit",
                russian ? "Фантастика, Приключения" : "Science fiction, Adventure", 0.2),
            Story(4, russian ? "Последний трамвай" : "The Last Tram", russian ? "Мистика, Уют" : "Supernatural, Cosy",
                0.7),
            Story(3, russian ? "Чайный дом у перевала" : "The Tea House at the Pass", russian ? "Уют" : "Cosy", -1),
        });
}

// Registers the bindings at once, but creates screens only when their openers run. The openers
// therefore take their texts in the language of that moment.
void GalleryWindow::AddScreens()
{
    _screens["popup"] = [this] {
        // The price has to be put into the text here, so the button gets a finished text and not a
        // key like its neighbours.
        const auto price = _language("UnlockSlotWidget.HardCurrencyButton").replace("{0}", "50");
        Show(NewPopup()
                .WithTitle("UnlockSlotWidget.Header")
                .WithTopCloseButton()
                .AddContent("UnlockSlotWidget.Description")
                .AddButton(ToConstantLocalizedString(price),
                    {PopupButtonType::Primary, PopupIconType::Donut, PopupIconType::Disabled}, Close)
                .AddButton("UnlockSlotWidget.SubscriptionButton",
                    {PopupButtonType::Primary, PopupIconType::Subscription, PopupIconType::Disabled}, Close)
                .AddDefaultCloseButton("Button.Close"));
    };
    _screens["popup_price"] = [this] {
        Show(NewPopup()
                .AddContent("Store.OutfitPurchaseConfirmationPopup.Description")
                .AddCurrencyButton("PurchaseError.Buy", PopupCurrencyIconType::Donut, "50", Close)
                .AddPrimaryButton("RedirectToWheelPopup.Button", Close));
    };
    _screens["popup_error"] = [this] {
        // The id is given twice, once to be read and once for the button that copies it; the two
        // must agree.
        auto popup = NewPopup()
                         .WithErrorTitle("NetworkFailed.Header")
                         .WithCloseButtons()
                         .AddContent("NetworkErrorWidget.Description")
                         .AddUidContent("7f3a-11c9");
        Show(AddCopyUidButton(popup, "7f3a-11c9"));
    };
    _screens["popup_scroll"] = [this] {
        QString hints;
        // Fifteen hints in a row, with blank lines between them, give the scroll something long to
        // hold. trimmed() removes the blank lines after the last one.
        for (int hint = 1; hint <= 15; ++hint)
            hints += _language(QString("Auth.Hint%1").arg(hint)) + "\n\n";
        Show(NewPopup()
                .WithTitle("HowToPlay.Header")
                .AddScroll(ToConstantLocalizedString(hints.trimmed()))
                .AddPrimaryButton("GameUpdateWidget.Ok", Close));
    };
    _screens["loading"] = [this] { OpenLoading(true); };
    _screens["loading_menu"] = [this] { OpenLoading(false); };
    _screens["settings"] = [this] { _app->Get<SettingsScreen::Factory>().Create(false); };
    _screens["waiting"] = [this] {
        auto& waiting = _app->Get<SimpleLoadingScreenContainer::Factory>().Create();
        waiting.Show();
        // Closes itself after four seconds, like the loading screens.
        Forget(CloseLater(&waiting));
    };
    _screens["toast"] = [this] {
        auto& toast = _app->Get<PopupWindowSystem::Factory>().Create(_language("UIDCopied"));
        toast.SetTimer(2);
        toast.Show(true);
    };
    _screens["toast_icon"] = [this] {
        auto& toast = _app->Get<IconPopupWindowSystem::Factory>().Create(_language("Auth.Hint3"));
        Forget(toast.LoadIcon(_art.absoluteFilePath("story/1/poster.webp")));
        toast.Show(true);
    };
    _screens["message"] = [this] {
        _app->Get<MessageItemWidget::Factory>().Create(
            _language("HowToPlay.Header"), _language("HowToPlay.Description"));
    };
    BindScreen<MessageWidget>(*_app);
    _screens["message_short"] = [this] {
        _app->Get<MessageWidget::Factory>().Create(_language("SeasonCompletedPopup.Description"));
    };
    // Its answer is always yes, so the wheel among the small parts is seen calling.
    _app->Bind<CallingWheel>().As<IFortuneViewNotification>();
    BindScreen<GallerySmallParts>(*_app, "qrc:/Gallery/GallerySmallParts.qml");
    _screens["small_parts"] = [this] {
        // A copy, so the frame rate is switched on for this screen alone and the application's own
        // settings stay as they are.
        auto settings = _app->Get<AppSettingsConfig>();
        settings.EnableFramerateCounter = true;
        _app->Get<GallerySmallParts::Factory>().Create(settings);
    };
    BindScreen<GalleryMenu>(*_app, "qrc:/Gallery/GalleryMenu.qml");
    _screens["menu_pieces"] = [this] {
        QList<QImage> pictures;
        for (int story = 1; story <= 4; ++story)
            pictures << Art(QString("story/%1/poster.webp").arg(story));
        _app->Get<GalleryMenu::Factory>().Create(pictures);
    };
    _screens["practice_ad"] = [this] { _app->Get<PracticeAdWidget::Factory>().Create(true); };
    _screens["subscription_offer"] = [this] { _app->Get<SubscriptionsWidget::Factory>().Create(); };
    _screens["subscription_cancel"] = [this] { _app->Get<UnsubscribeConfWidget::Factory>().Create(); };
    _screens["subscription_cancelled"] = [this] { _app->Get<UnsubscribeCompliteWidget::Factory>().Create(); };
    _screens["subscription_resume"] = [this] { _app->Get<SubscribeConfWidget::Factory>().Create(); };
    _screens["subscription_reward"] = [this] {
        _app->Get<GetRewardForSubscriptionWidget::Factory>().Create().Show(3, 30);
    };
    _screens["subscription_reward_now"] = [this] {
        _app->Get<GetInstantlyRewardForSubscriptionWidget::Factory>().Create().Show(50);
    };
    _screens["subscription_runs"] = [this] { _app->Get<AvailableLaterWidget::Factory>().Create(); };
    BindScreen<ClearCacheWidget>(*_app);
    _screens["clear_cache"] = [this] { _app->Get<ClearCacheWidget::Factory>().Create().Show(); };
    // The side menu is created through a factory for a named resource, unlike the screens around
    // it.
    BindResourceFactory<MenuWidget::MenuWidgetFactory>(*_app, "MenuWidget");
    _screens["side_menu"] = [this] { _app->Get<MenuWidget::MenuWidgetFactory>().Create(); };
    _screens["social"] = [this] { _app->Get<SocialWidget::Factory>().Create(); };
    _screens["purchase_failed"] = [this] { _app->Get<PurchaseErrorWidget::Factory>().Create(); };
    _screens["purchase_unconfirmed"] = [this] {
        auto& widget = _app->Get<PurchaseVerificationErrorWidget::Factory>().Create();
        Forget(widget.SetHeader(int(VerificationResult::NotValidatedError)));
    };
    _screens["purchases_restored"] = [this] {
        _app->Get<RestoreTransactionsWidget::Factory>().Create().Init(
            _language("Settings.Success.Exclamation"), _language("RetoreTransactions.Success"));
    };
    _screens["payment_data"] = [this] { _app->Get<PaymentDataWidget::Factory>().Create(); };
    BindScreen<InGameStoreScreen>(*_app);
    _screens["store_in_story"] = [this] { _app->Get<InGameStoreScreen::Factory>().Create(true); };
    _screens["shop_closed"] = [this] { _app->Get<UnavailableIOSShopWidget::Factory>().Create(); };
    // merge() adds only names that are not taken yet; an existing opener would stay. The picture
    // is read once, here, and shared by all the wheel's screens.
    _screens.merge(WheelScreens(*_app, Art("shop/wheel_box.webp")));
    _screens["coffee"] = [this] { _app->Get<CoffeeWidget::Factory>().Create(false); };
    _screens["coffee_stats"] = [this] { _app->Get<CoffeeWidget::Factory>().Create(true); };
    BindScreen<RestartProgressWidget>(*_app);
    _screens["restart"] = [this] {
        // Three made-up chapters whose id is also their order. The callback just returns the
        // chosen one as a finished task, so no progress is reset.
        Chapters chapters;
        for (int chapter = 1; chapter <= 3; ++chapter)
            chapters.push_back(std::make_shared<ChapterModel>(ChapterDto{.id = chapter, .order = chapter}, nullptr));
        _app->Get<RestartProgressWidget::Factory>().Create(
            chapters, [](Shared<ChapterModel> chapter) { return Finished(std::move(chapter)); });
    };
    _app->Bind<SnowfallEffect>();
    _app->Bind<SnowfallEffectOrchestrationService>();
    // Snow is switched on in a service and is no screen of its own, which is why CloseAll() has to
    // end it separately.
    _screens["snowfall"] = [this] { _app->Get<SnowfallEffectOrchestrationService>().Enable(); };
    BindScreen<GalleryDays>(*_app, "qrc:/Gallery/GalleryDays.qml");
    _screens["days"] = [this] {
        _app->Get<GalleryDays::Factory>().Create(
            _language("DailyBonusWidget.Entry.Label.Free"), _language("DailyBonusWidget.Entry.Label.Premium"));
    };
    // From here on come widgets that can be created without any arguments: one call binds each and
    // registers its opener.
    AddNotice<GoldRushErrorWidget>("gold_rush_over");
    AddNotice<WarningWidget>("warning");
    AddNotice<ComingSoonWidget>("coming_soon");
    AddNotice<AssetBundlesDebugger>("stopwatch");
    AddNotice<UnavailableAdsWidget>("unavailable_ads");
    AddNotice<AdsFailedPopup>("ads_failed");
    AddNotice<AmazonAuthWillBeLaterPopup>("login_later");
    AddNotice<NetworkFailedWidget>("network_failed");
    AddNotice<RequestErrorWidget>("request_error");
    AddNotice<DeleteProfileWidget>("delete_profile");
}

// Defined in this source file, so it can be used only here.
template <class TWidget>
void GalleryWindow::AddNotice(const QString& name)
{
    BindScreen<TWidget>(*_app);
    _screens[name] = [this] { _app->Get<typename TWidget::Factory>().Create(); };
}

PopupBuilder GalleryWindow::NewPopup()
{
    return _app->Get<IPopupBuilderService>().NewAnimatedPopup("gallery");
}

void GalleryWindow::OpenLoading(bool withBanner)
{
    auto& screen = _app->Get<LoadingScreen::Factory>().Create(true);
    // The bar and the text are set separately: 0.64 and "64%" have to be changed together.
    screen.UpdateProgress({0.64f, {}});
    screen.PercentText().SetText("64%");
    screen.OperationText().SetText(_language("Loading.Preparation"));
    screen.StatusText().SetText(_language("Auth.Hint1"));
    if (withBanner) {
        screen.SetBanner(Art("story/1/banner.webp"));
        // In Russian this is title_banner.webp, in English title_banner_en.webp.
        screen.SetBannerTitle(Art("story/1/title_banner" + Spoken() + ".webp"));
    }
    Forget(CloseLater(&screen));
}

void GalleryWindow::CloseAll()
{
    _app->Get<SnowfallEffectOrchestrationService>().Dispose();
    // The three canvases have different types, so the list names the common base. childItems()
    // returns a copy, and elements may leave the canvas while the loop runs. Children that are no
    // UIElement are left alone.
    for (UICanvas* canvas : std::initializer_list<UICanvas*>{
             &_app->Get<UICanvas>(), &_app->Get<UICanvasElement>(), &_app->Get<UICanvasOverlay>()})
        for (auto* item : canvas->Container().childItems())
            if (auto* element = qobject_cast<UIElement*>(item))
                element->Close();
}

// Answers take no time here. One that never comes holds up nothing for long.
void GalleryWindow::Pass(Seconds time)
{
    // Wakes the wait for events every 100 ms. Without it, a wait in which nothing arrives would
    // never get back to checking `patience`.
    QTimer wakeUp;
    wakeUp.start(100);
    // Two seconds for the whole call, not for each frame: once they are used up, later frames no
    // longer wait for requests.
    const QDeadlineTimer patience(2000);
    // Counted in the loop's own time, so waiting for an answer is not meant to use up `time`; each
    // step brings the end nearer.
    for (const auto end = _loop.RealTime() + time; _loop.RealTime() < end; _loop.Step()) {
        // Work handed to the thread pool is finished before the frame goes on, so its results do
        // not depend on how fast the machine is.
        QThreadPool::globalInstance()->waitForDone();
        while (HttpTraffic::Now().Waiting > 0 && !patience.hasExpired())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    // Delivers what the last step has left in the queue, also when `time` is 0 and the loop did
    // not run.
    QCoreApplication::processEvents();
}

// Wraps a sample story for the template. The status is the same for every story and changes only
// with the language.
QVariant GalleryWindow::Story(int id, const QString& name, const QString& tags, double progress) const
{
    const QString folder = QString("story/%1/").arg(id);
    const QString status = Spoken().isEmpty() ? "Сезон 1, серия 2 (2 из 3)" : "Season 1, chapter 2 (2 of 3)";
    return QVariant::fromValue(
        SampleStory{name, tags, status, progress, std::make_shared<SamplePicture>(Art(folder + "banner_low.webp")),
            std::make_shared<SamplePicture>(Art(folder + "title_banner_low" + Spoken() + ".webp"))});
}

// The ending that picture files carry for the current language: none for Russian, "_en" for any
// other. Story() also uses the empty ending to recognise Russian.
QString GalleryWindow::Spoken() const
{
    return _language.CurrentLocaleCode() == "ru" ? "" : "_en";
}

QImage GalleryWindow::Art(const QString& name) const
{
    QFile file(_art.filePath(name));
    // A missing file gives an empty image, so a screen still opens, only without that picture.
    return file.open(QIODevice::ReadOnly) ? DecodeImage(file.readAll()) : QImage();
}

} // namespace Code

#include "GalleryWindow.moc"
