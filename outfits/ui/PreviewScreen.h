#pragma once

#include "outfits/ui/OutfitCard.h"
#include "platform/Button.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class IAsyncSpriteCreateService;
class IOutfitWardrobe;
class OutfitPictures;
class OutfitTexts;
class StoriesModelsStorage;

// An outfit as large as the screen lets it be; of a pack first its own picture, then everybody in it. Whoever opens it
// says what its one button does.
class PreviewScreen : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(Code::SimpleLoadingScreen* _loadingScreen MEMBER _loadingScreen)
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(Code::Button* _starsButton MEMBER _starsButton)
    Q_PROPERTY(QVariantList people MEMBER _people NOTIFY peopleChanged) // a card for each
    Q_PROPERTY(QImage room MEMBER _room NOTIFY picturesCame)
    Q_PROPERTY(QImage packPicture MEMBER _packPicture NOTIFY picturesCame)
    // Who stands in the middle; -1: the pack's picture.
    Q_PROPERTY(int first MEMBER _first NOTIFY shown)
    Q_PROPERTY(int current MEMBER _current NOTIFY shown)
    Q_PROPERTY(QString outfitName READ OutfitName NOTIFY shown)
    Q_PROPERTY(QString origin READ Origin NOTIFY shown)
    Q_PROPERTY(int price READ Price NOTIFY buttonChanged)
    Q_PROPERTY(Code::PreviewScreen::ButtonViewType buttonType MEMBER _buttonType NOTIFY buttonChanged)
    Q_PROPERTY(bool isLocked MEMBER _isLocked NOTIFY buttonChanged)
    QML_NAMED_ELEMENT(PreviewScreenBehaviour)
public:
    enum class ButtonViewType
    {
        None,
        Purchase,
        GetForFree,
        OpenWardrobe,
        WaitsElsewhere // in a wardrobe that can't be opened from here: a word takes the button's place
    };
    Q_ENUM(ButtonViewType)

    struct Factory : OverlayUIFactory<PreviewScreen, OutfitEntry>
    {
        bool IsSingle() const override { return false; }
    };

    void Construct(OutfitEntry entry, OutfitTexts& texts, OutfitPictures& pictures,
        StoriesModelsStorage& storiesModelsStorage, IAsyncSpriteCreateService& asyncSpriteCreateService);

    // Shows what the entry brings now, if that has changed.
    void Show(OutfitEntry entry);
    // `isLocked`: it is sold, but not to everybody. The button can be tapped all the same.
    void SetupButtonEnabled(ButtonViewType type, bool isLocked = false);
    Event<> Clicked;
    // The player would like to have more stars.
    Event<> StarsClicked;
    SimpleLoadingScreen& LoadingScreen() { return *_loadingScreen; }
    // Opens the wardrobe with the outfit that is shown, and then closes the preview.
    Task<> OpenWardrobe(IOutfitWardrobe& wardrobe);
    // The outfit of whoever stands in the middle; while the pack's own picture does, the pack's first outfit.
    const Shared<CharacterOutfitModel>& Outfit() const { return _entry.Outfits.at(size_t(std::max(_current, 0))); }

    Q_INVOKABLE void move(int by);

signals:
    void picturesCame();
    void peopleChanged();
    void shown();
    void buttonChanged();

protected:
    void Awake() override;

private:
    void SetEntry(OutfitEntry entry);
    QString OutfitName() const;
    QString Origin() const;
    int Price() const { return _entry.Outfits.empty() ? 0 : _entry.Model().Price; }
    Task<> ShowRoom();
    Task<> ShowPackPicture();

    OutfitEntry _entry;
    OutfitTexts* _texts = nullptr;
    OutfitPictures* _pictures = nullptr;
    StoriesModelsStorage* _storiesModelsStorage = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;

    SimpleLoadingScreen* _loadingScreen = nullptr;
    Button* _button = nullptr;
    Button* _starsButton = nullptr;
    OutfitCards _cards;
    QVariantList _people;
    QImage _room, _packPicture;
    int _first = 0, _current = 0;
    ButtonViewType _buttonType = ButtonViewType::None;
    bool _isLocked = false;
    Subscriptions _subscriptions;
};

} // namespace Code
