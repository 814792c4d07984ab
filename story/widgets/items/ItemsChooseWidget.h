/*
 * Declares the widget for choosing an item and the properties its QML reads. QML provides the
 * buttons, panels and animators, and Construct the services. The caller awaits Prepare and then
 * calls Show; from there the player's clicks drive the private methods. Nearly everything shown is
 * derived from _items and _index through Selected, and the signal changed tells QML to read it
 * anew.
 */
#pragma once

#include "platform/FrameLoop.h"
#include "story/screen/IItemsChooseWidget.h"
#include "story/widgets/choices/CurrencyPanel.h"
#include "story/widgets/items/ItemsChooseAnimators.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class IAsyncSpriteCreateService;
struct OpenStory;
class IInGamePurchasesService;
class IMainAudioSource;
class IRelationController;
class SlideTexts;
class StatIcons;
class StoryOffers;

// A slide on which the player takes one of several things, looking at one after the other.
class ItemsChooseWidget : public UIWidget, public IItemsChooseWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::ItemsChooseBottomWidgetAnimator* _bottomWidgetAnimator MEMBER _bottomWidgetAnimator)
    Q_PROPERTY(Code::ItemsChooseCurrencyPanelAnimator* _currencyPanelAnimator MEMBER _currencyPanelAnimator)
    Q_PROPERTY(Code::CurrencyPanel* _currencyPanel MEMBER _currencyPanel)
    Q_PROPERTY(Code::Button* _leftButton MEMBER _leftButton)
    Q_PROPERTY(Code::Button* _rightButton MEMBER _rightButton)
    Q_PROPERTY(Code::Button* _chooseButton MEMBER _chooseButton)
    Q_PROPERTY(double _effectDuration MEMBER _effectDuration)
    Q_PROPERTY(QString phrase MEMBER _phrase NOTIFY changed)
    Q_PROPERTY(int count READ Count NOTIFY changed)
    Q_PROPERTY(int index MEMBER _index NOTIFY changed)
    Q_PROPERTY(QString name READ Name NOTIFY changed)
    Q_PROPERTY(QString actionText READ ActionText NOTIFY changed)
    Q_PROPERTY(QImage sprite READ Sprite NOTIFY changed)
    Q_PROPERTY(QString kind READ Kind NOTIFY changed) // of the kit's GameButton
    Q_PROPERTY(QString price READ Price NOTIFY changed)
    Q_PROPERTY(QString priceIcon READ PriceIcon NOTIFY changed)
    Q_PROPERTY(bool strucken READ IsStrucken NOTIFY changed)
    Q_PROPERTY(QImage statIcon READ StatIcon NOTIFY changed)
    Q_PROPERTY(double phraseEnd READ End WRITE SetEnd)
    Q_PROPERTY(bool isTaken MEMBER _isTaken NOTIFY changed)
    QML_NAMED_ELEMENT(ItemsChooseWidgetBehaviour)
public:
    // Comes before Awake, which already hands the slide to the offers. The slide is shared, but
    // the services are kept by address and must outlive the widget. Only the audio may be null.
    void Construct(Shared<SlideModel> slide, StoryOffers& offers, const OpenStory& open,
        IInGamePurchasesService& inGamePurchasesService, IRelationController& relationController,
        const StatIcons& statIcons, IAsyncSpriteCreateService& spriteCreateService, IconsService& iconsService,
        SlideTexts& texts, IMainAudioSource* audio);

    // False when none of the slide's choices has a known item, so there is nothing to select.
    Task<bool> Prepare() override;
    void Show() override;
    // True from the press on the choose button until the attempt ends without ownership; once the
    // item is owned it stays true.
    bool IsChoosing() const override { return _isChoosing; }

signals:
    // Needed after each change to the items, the selection or the gold rush, since the getters
    // keep no values of their own.
    void changed();

protected:
    void Awake() override;

private:
    struct ItemData
    {
        ItemChoiceModel Choice; // with its texts as they are shown
        QString Name;
        // Asked once, while preparing. It makes a priced choice show 0 and never be struck out.
        bool AlreadyPurchased = false;
        // Either may be a null image; the sprite can still be filled in later by LoadLateSprite.
        QImage Sprite, StatIcon;
    };
    const ItemData& Selected() const;
    int Count() const { return int(_items.size()); }
    QString Name() const { return Selected().Name; }
    QString ActionText() const { return Selected().Choice.Text; }
    QImage Sprite() const { return Selected().Sprite; }
    QImage StatIcon() const { return Selected().StatIcon; }
    QString Kind() const;
    QString Price() const;
    QString PriceIcon() const;
    bool IsStrucken() const;
    // The property has no notify signal, so QML bindings that read it don't hear of later changes.
    double End() const { return PhraseEnd; }
    void SetEnd(double end) { PhraseEnd.Set(end); }

    Task<> PrepareItemsData();
    Task<> LoadPictures(size_t index, QString sprite);
    Task<> LoadLateSprite(size_t index, QString sprite);
    // Expects an index from 0 to Count() - 1; the arrows wrap around before they call it.
    void SelectItem(int index);
    void UpdateCurrencyPanel();
    Task<> ChooseAsync();
    // The returned task ends after _effectDuration, when the slide may move on.
    Task<> ShowEffect();

    Shared<SlideModel> _slide;
    StoryOffers* _offers = nullptr;
    const OpenStory* _open = nullptr;
    IInGamePurchasesService* _inGamePurchasesService = nullptr;
    IRelationController* _relationController = nullptr;
    const StatIcons* _statIcons = nullptr;
    IAsyncSpriteCreateService* _spriteCreateService = nullptr;
    IconsService* _iconsService = nullptr;
    SlideTexts* _texts = nullptr;
    IMainAudioSource* _audio = nullptr;

    // QML sets these seven through the properties above. Awake uses several of them unchecked, so
    // they must be in place by then.
    CanvasGroup* _canvasGroup = nullptr;
    ItemsChooseBottomWidgetAnimator* _bottomWidgetAnimator = nullptr;
    ItemsChooseCurrencyPanelAnimator* _currencyPanelAnimator = nullptr;
    CurrencyPanel* _currencyPanel = nullptr;
    Button* _leftButton = nullptr;
    Button* _rightButton = nullptr;
    Button* _chooseButton = nullptr;
    double _effectDuration = 3; // seconds

    QString _phrase;
    std::vector<ItemData> _items;
    // A position in _items, not in the slide's choices: choices without a known item are left out
    // there.
    int _index = 0;
    bool _isChoosing = false;
    // Turns true only after _isChoosing has, and is never set back, so a widget serves for one
    // taking.
    bool _isTaken = false;
    Subscriptions _subscriptions;
};

} // namespace Code
