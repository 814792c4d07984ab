// Shows every piece of the game's look on one page, and popups and screens with sample contents. With --pictures FOLDER
// it saves a picture of each, in Russian and in English, and ends.

#include "core/Composition.h"
#include "core/StringTables.h"
#include "platform/FrameLoop.h"
#include "platform/Images.h"
#include "platform/Progress.h"
#include "platform/Scenes.h"
#include "platform/Templates.h"
#include "ui/IconsService.h"
#include "ui/LoadingScreen.h"
#include "ui/UIScreenService.h"
#include "ui/kit/Fonts.h"
#include "ui/popups/IPopupBuilderService.h"

#include <QCommandLineParser>
#include <QDir>
#include <QEventLoop>
#include <QGuiApplication>
#include <QMap>
#include <QQuickView>

void qml_register_types_Platform();
void qml_register_types_Game();

namespace Code {

// The game's texts without its settings and its server.
class GalleryLanguage : public ILocalizationManager
{
public:
    bool IsLocaleSelected() const override { return true; }
    QString CurrentLocaleCode() const override { return _tables.Selected(); }
    const std::vector<Locale>& GetLocales() override { return _tables.Locales(); }
    Task<> Initialize(LanguageProvider&, ILocalizationSenderServer&) override { return Finished(); }
    void ChangeLocale(const Locale& locale) override
    {
        _tables.Select(locale.Code);
        OnLocaleChanged(locale.Code);
    }
    Locale GetSelectedLocale() const override { return {CurrentLocaleCode(), {}}; }
    Task<QString> GetLocalizedValue(QString key, Tables table) override
    {
        return Finished(GetLocalizedValueWithoutAsync(key, table));
    }
    QString GetLocalizedValueWithoutAsync(const QString& key, Tables) const override { return _tables.find(key); }

private:
    StringTables& _tables = StringTables::Shared();
};

class SampleStory
{
    Q_GADGET
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString tags MEMBER tags)
    Q_PROPERTY(QString status MEMBER status)
    Q_PROPERTY(double progress MEMBER progress)
    Q_PROPERTY(QImage banner MEMBER banner)
    Q_PROPERTY(QImage title MEMBER title)
    Q_PROPERTY(QImage art MEMBER art)
public:
    QString name, tags, status;
    double progress;
    QImage banner, title, art;
};

class Gallery : public QObject
{
    Q_OBJECT
public:
    // `art`: where the sample stories keep their pictures. Without it the screens show none.
    explicit Gallery(const QDir& art) : _art(art)
    {
        _view.engine()->addImportPath("qrc:/");
        _view.setResizeMode(QQuickView::SizeRootObjectToView);
        _app->BindInstance(_templates);
        _app->Bind<Scenes>().As<IScenes>();
        ComposeApplication(*_app); // not started: nothing asks the server
        _app->BindInstance<GalleryLanguage, ILocalizationManager>(_language);
        Forget(_app->Get<IconsService>().PreloadIcons(), "Gallery");

        _view.setSource(QUrl("qrc:/Game/Gallery.qml"));
        _page = _view.rootObject();
        _page->setProperty("screens", QStringList(_screens.keys()));
        connect(_page, SIGNAL(opened(QString)), this, SLOT(Open(QString)));
        connect(_page, SIGNAL(spoken(QString)), this, SLOT(Speak(QString)));
        Speak("ru");
        _app->Get<UIScreenService>().ShowIn(_view);
        _loop.Run();
    }
    ~Gallery() override { _app->Dispose(); }

    void Show(QSize size)
    {
        _view.resize(size);
        _view.show();
    }
    bool SavePictures(const QDir& folder)
    {
        bool allSaved = folder.mkpath(".");
        for (const QString language : {"ru", "en"}) {
            const auto save = [&](const QString& name, int height) {
                const QImage picture = _view.grabWindow().copy(0, 0, _view.width(), height);
                allSaved &= picture.save(folder.filePath(name + "_" + language + ".png"));
            };
            Speak(language);
            for (auto* part : _page->property("parts").value<QQuickItem*>()->childItems()) {
                QMetaObject::invokeMethod(_page, "scrollTo", Q_ARG(QVariant, QVariant::fromValue(part)));
                Wait(5);
                save(part->objectName(), int(part->height()) + 48);
            }
            for (const auto& name : _screens.keys()) {
                Open(name);
                Wait(70);
                save(name, _view.height());
                CloseAll();
                Wait(30);
            }
        }
        return allSaved;
    }

public slots:
    void Open(const QString& name) { (this->*_screens.value(name))(); }
    void Speak(const QString& language)
    {
        _language.ChangeLocale({language, {}});
        const bool russian = language == "ru";
        _page->setProperty("russian", russian);
        _page->setProperty("stories",
            QVariantList{
                Story(1, russian ? "Фонарщица" : "The Lamplighter", russian ? "Мистика, Романтика" : "Mystery, Romance",
                    0.45),
                Story(2, russian ? "Письма с орбиты" : "Letters from Orbit",
                    russian ? "Фантастика, Приключения" : "Science fiction, Adventure", 0.2),
                Story(4, russian ? "Последний трамвай" : "The Last Tram", russian ? "Мистика, Уют" : "Mystery, Cosy",
                    0.7),
                Story(3, russian ? "Чайный дом у перевала" : "The Tea House at the Pass", russian ? "Уют" : "Cosy", -1),
            });
    }

private:
    void OpenPopup()
    {
        const auto close = [](IInfoPopupWidget& popup) { popup.Close(); };
        Forget(_app->Get<IPopupBuilderService>()
                   .NewAnimatedPopup("popup")
                   .WithTitle("UnlockSlotWidget.Header")
                   .WithTopCloseButton()
                   .AddContent("UnlockSlotWidget.Description")
                   .AddCurrencyButton("FortuneWheel.SpinFree", PopupCurrencyIconType::Donut, "50", close)
                   .AddButton("UnlockSlotWidget.SubscriptionButton",
                       {PopupButtonType::Primary, PopupIconType::Subscription, PopupIconType::Disabled}, close)
                   .AddDefaultCloseButton("Button.Close")
                   .CreateAndShow(),
            "Gallery");
    }
    void OpenError()
    {
        Forget(_app->Get<IPopupBuilderService>()
                   .NewAnimatedPopup("popup_error")
                   .WithErrorTitle("NetworkFailed.Header")
                   .AddContent("NetworkErrorWidget.Description")
                   .AddUidContent("7f3a-11c9")
                   .AddPrimaryButton("GameUpdateWidget.Ok", [](auto& popup) { popup.Close(); })
                   .WithCloseButtons("CustomLogs.ReportWidget.Support")
                   .CreateAndShow(),
            "Gallery");
    }
    void OpenLoading(bool withBanner)
    {
        auto& screen = _app->Get<LoadingScreen::Factory>().Create(true);
        screen.UpdateProgress({0.64f, {}});
        screen.PercentText().SetText("64%");
        screen.OperationText().SetText(_language.GetLocalizedValueWithoutAsync("Loading.Preparation", {}));
        screen.StatusText().SetText(_language.GetLocalizedValueWithoutAsync("Auth.Hint1", {}));
        if (withBanner) {
            screen.SetBanner(Art("story/1/banner.webp"));
            screen.SetBannerTitle(Art("story/1/title_banner.webp"));
        }
        Forget(CloseLater(&screen), "Gallery");
    }
    void OpenMenuLoading() { OpenLoading(false); }
    void OpenStoryLoading() { OpenLoading(true); }
    static Task<> CloseLater(Ref<UIElement> screen)
    {
        co_await Delay(4s);
        if (screen)
            screen->Close();
    }
    void CloseAll()
    {
        for (auto* item : _app->Get<UICanvasOverlay>().Container().childItems())
            if (auto* element = qobject_cast<UIElement*>(item))
                element->Close();
    }

    QVariant Story(int id, const QString& name, const QString& tags, double progress) const
    {
        const QString folder = QString("story/%1/").arg(id);
        const QString language = _language.CurrentLocaleCode() == "ru" ? "" : "_en";
        return QVariant::fromValue(SampleStory{name, tags, tags, progress, Art(folder + "banner_low.webp"),
            Art(folder + "title_banner_low" + language + ".webp"), Art(folder + "poster.webp")});
    }
    QImage Art(const QString& name) const
    {
        QFile file(_art.filePath(name));
        return file.open(QIODevice::ReadOnly) ? DecodeImage(file.readAll()) : QImage();
    }
    void Wait(int frames)
    {
        for (const auto end = _loop.FrameCount() + frames; _loop.FrameCount() < end;)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

    const QDir _art;
    FrameLoop _loop;
    QQuickView _view;
    Templates _templates{*_view.engine()};
    GalleryLanguage _language;
    std::shared_ptr<Container> _app = Container::Create();
    QQuickItem* _page = nullptr;
    const QMap<QString, void (Gallery::*)()> _screens{
        {"popup", &Gallery::OpenPopup},
        {"popup_error", &Gallery::OpenError},
        {"loading", &Gallery::OpenStoryLoading},
        {"loading_menu", &Gallery::OpenMenuLoading},
    };
};

} // namespace Code

int main(int argc, char** argv)
{
    QGuiApplication app(argc, argv);
    QCommandLineParser arguments;
    arguments.addHelpOption();
    arguments.addOption({"pictures", "Save a picture of each piece and screen there, and end.", "FOLDER"});
    arguments.addOption({"art", "Where the sample stories keep their pictures.", "FOLDER",
        app.applicationDirPath() + "/../../devserver/content/media/img"});
    arguments.process(app);

    qml_register_types_Platform();
    qml_register_types_Game();
    Code::RegisterFonts();
    Code::Gallery gallery(arguments.value("art"));
    if (arguments.isSet("pictures")) {
        gallery.Show({1080, 1920});
        return gallery.SavePictures(arguments.value("pictures")) ? 0 : 1;
    }
    gallery.Show({540, 960});
    return app.exec();
}

#include "gallery.moc"
