#pragma once

#include "platform/Button.h"
#include "story/model/Choices.h"
#include "story/screen/StoryWidgetFactory.h"
#include "story/widgets/choices/ChoiceHintWidget.h"
#include "ui/screens/UIWidget.h"

#include <QImage>

namespace Code {

class ChoicesService;
class IconsService;
class StoryOffers;

// One answer on a slide: what it says, what it costs and what it touches. What a tap does is up to the line.
class ChooseWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(Code::ChoiceHintWidget* _hintWidget MEMBER _hintWidget)
    Q_PROPERTY(QString text MEMBER _text NOTIFY changed)
    Q_PROPERTY(int fontSize MEMBER _fontSize NOTIFY changed)
    Q_PROPERTY(QString kind READ Kind NOTIFY changed) // of the kit's ChoiceButton
    Q_PROPERTY(QString price MEMBER _price NOTIFY changed)
    Q_PROPERTY(QString priceIcon MEMBER _priceIcon NOTIFY changed)
    Q_PROPERTY(bool strucken READ IsStrucken NOTIFY changed)
    Q_PROPERTY(QImage statIcon MEMBER _statIcon NOTIFY changed)
    Q_PROPERTY(bool takesItself MEMBER _takesItself NOTIFY changed)
    QML_NAMED_ELEMENT(ChooseWidgetBehaviour)
public:
    using Factory = StoryWidgetFactory<ChooseWidget, ChoiceModel>;

    Event<> Clicked;
    Event<> ReadOn; // by a tap that was meant for the line

    void Construct(ChoiceModel choice, ChoicesService& choicesService, IconsService& iconsService, StoryOffers& offers);

    const ChoiceModel& GetChoiceModel() const { return _choice; }
    void ChangeFontSize(int size);
    // Shows the price that the server asks for when it isn't the one of the story.
    void SetPrice(int price, StoryCurrencyPanel::CurrencyType currency);
    // Marks the answer that is taken when the time is up.
    void SetTakesItself() { Show(_takesItself, true); }
    void SetStatIcon(const QImage& icon) { Show(_statIcon, icon); }

signals:
    void changed();

protected:
    void Awake() override;

private:
    bool IsPaid() const { return _choice.price.value_or(0) != 0; }
    QString Kind() const;
    bool IsStrucken() const;
    void ShowPrice();
    // Some stories' own interface has prepared layouts for answers: takes the one that fits the text.
    void ChooseLayout();
    void Show(auto& member, const auto& value)
    {
        member = value;
        emit changed();
    }

    Button* _button = nullptr;
    ChoiceHintWidget* _hintWidget = nullptr;
    const IconsService* _iconsService = nullptr;
    const StoryOffers* _offers = nullptr;
    ChoiceModel _choice;
    QString _text, _price, _priceIcon;
    QImage _statIcon; // of the stat that pays
    int _fontSize = 40;
    bool _takesItself = false;
    bool _isPurchased = false;
    Subscriptions _subscriptions;
};

} // namespace Code
