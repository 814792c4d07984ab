#pragma once

#include "platform/FrameLoop.h"
#include "platform/Preferences.h"
#include "platform/Templates.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/screens/UIElement.h"

#include <QDir>
#include <QQuickView>

namespace Code {

class StringTables;

// The game's texts without its settings and its server.
class GalleryLanguage : public ILocalizationManager
{
public:
    GalleryLanguage();
    bool IsLocaleSelected() const override { return true; }
    QString CurrentLocaleCode() const override;
    const std::vector<Locale>& GetLocales() override;
    Task<> Initialize(LanguageProvider&, ILocalizationSenderServer&) override { return Finished(); }
    void ChangeLocale(const Locale& locale) override;
    Locale GetSelectedLocale() const override;
    Task<QString> GetLocalizedValue(QString key, ILocalizationManager::Tables table) override;
    QString GetLocalizedValueWithoutAsync(const QString& key, ILocalizationManager::Tables table) const override;
    QString operator()(const QString& key) const { return GetLocalizedValueWithoutAsync(key, {}); }

private:
    StringTables& _tables;
};

// How the game looks: every piece on one page, and every popup, notice and loading screen with sample contents.
class GalleryWindow : public QObject
{
    Q_OBJECT
public:
    // `art`: where the sample stories keep their pictures. Without it the screens show none.
    explicit GalleryWindow(const QDir& art);
    ~GalleryWindow() override;

    // One that needs more than the gallery has. The task ends when it can be looked at.
    void AddScreen(const QString& name, std::function<Task<>()> open);
    // Slides of the sample chapters, with all that happens on them.
    void AddStage();
    // The canvases, popups and templates of this window.
    void LendScreensTo(Container& container);

    // Every popup and screen that is open.
    void CloseAll();

    QQuickWindow& Window() { return _view; }
    // For people; otherwise nothing moves by itself.
    void Run();
    // Of each piece and screen whose name begins so, in Russian and in English. False when one could not be saved.
    bool SavePictures(QSize size, const QDir& folder, const QString& name = {});
    // To see whether they leave something behind.
    void OpenAndCloseScreens(int times);

public slots:
    void Open(const QString& screen);
    void Speak(const QString& language);

private:
    void AddScreens();
    void NameScreens();
    template <class TWidget>
    void AddNotice(const QString& name);
    void OpenLoading(bool withBanner);
    PopupBuilder NewPopup();
    void Pass(Seconds time);

    QVariant Story(int id, const QString& name, const QString& tags, double progress) const;
    QString Spoken() const; // as the title art's files end
    QImage Art(const QString& name) const;

    const QDir _art;
    FrameLoop _loop;
    QQuickView _view;
    Templates _templates{*_view.engine()};
    GalleryLanguage _language;
    Preferences _preferences{QString()}; // remembers nothing
    std::shared_ptr<Container> _app = Container::Create();
    QQuickItem* _page = nullptr;
    std::map<QString, std::function<void()>> _screens;
    Task<> _opening = Finished();
};

} // namespace Code
