#pragma once

#include "platform/Behaviour.h"
#include "platform/Button.h"
#include "save/StorySaveRecords.h"
#include "ui/kit/Theme.h"

namespace Code {

// The ways to get one more slot.
struct WaysToSlot
{
    std::optional<int> Price;
    bool IsSubscriptionOnSale = false;
};

// One tile of the slot strip. What a press means depends on the state it shows.
class SlotView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(int key READ Key NOTIFY shown)
    Q_PROPERTY(QString label MEMBER _label NOTIFY shown)
    Q_PROPERTY(QString progress MEMBER _progress NOTIFY shown)
    Q_PROPERTY(int viewState READ ViewState NOTIFY shown)
    Q_PROPERTY(bool isResting MEMBER _isResting NOTIFY shown)
    Q_PROPERTY(QString price READ Price NOTIFY shown)
    Q_PROPERTY(bool isSubscriptionOnSale READ IsSubscriptionOnSale NOTIFY shown)
    QML_NAMED_ELEMENT(SlotViewBehaviour)
public:
    Event<int, SlotViewState> OnClicked;

    int Key() const { return _slotIndex; }
    void SetKey(int slotKey) { Show(_slotIndex, slotKey); }
    void SetLabel(const QString& label) { Show(_label, label); }
    void SetProgress(const QString& progress) { Show(_progress, progress); }
    void SetState(SlotViewState state) { Show(_slotViewState, state); }
    // A slot that rests is closed, and its story waits for one of these ways.
    void SetResting(bool isResting, WaysToSlot ways)
    {
        _ways = ways;
        Show(_isResting, isResting);
    }
    // A slot of which nothing is known can't be pressed.
    void SetKnown(bool isKnown) { _button->SetInteractable(isKnown); }

signals:
    void shown();

protected:
    void Awake() override;

private:
    int ViewState() const { return int(_slotViewState); }
    QString Price() const { return _ways.Price ? Theme::figure(*_ways.Price) : QString(); }
    bool IsSubscriptionOnSale() const { return _ways.IsSubscriptionOnSale; }
    void Show(auto& member, const auto& value)
    {
        member = value;
        emit shown();
    }

    Button* _button = nullptr;
    int _slotIndex = 0;
    QString _label;
    QString _progress;
    SlotViewState _slotViewState = SlotViewState::Blocked;
    bool _isResting = false;
    WaysToSlot _ways;
    Subscription _clicks;
};

} // namespace Code
