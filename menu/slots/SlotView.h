#pragma once

#include "platform/Behaviour.h"
#include "platform/Button.h"
#include "save/StorySaveRecords.h"

namespace Code {

// One tile of the slot strip. What a press means depends on the state it shows.
class SlotView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(int key READ Key NOTIFY shown)
    Q_PROPERTY(QString label MEMBER _label NOTIFY shown)
    Q_PROPERTY(QString progress MEMBER _progress NOTIFY shown)
    Q_PROPERTY(int viewState READ ViewState NOTIFY shown)
    QML_NAMED_ELEMENT(SlotViewBehaviour)
public:
    Event<int, SlotViewState> OnClicked;

    int Key() const { return _slotIndex; }
    void SetKey(int slotKey) { Show(_slotIndex, slotKey); }
    void SetLabel(const QString& label) { Show(_label, label); }
    void SetProgress(const QString& progress) { Show(_progress, progress); }
    void SetState(SlotViewState state) { Show(_slotViewState, state); }
    // A slot of which nothing is known can't be pressed.
    void SetKnown(bool isKnown) { _button->SetInteractable(isKnown); }

signals:
    void shown();

protected:
    void Awake() override;

private:
    int ViewState() const { return int(_slotViewState); }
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
    Subscription _clicks;
};

} // namespace Code
