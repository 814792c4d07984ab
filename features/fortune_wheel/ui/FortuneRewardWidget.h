#pragma once

#include "features/fortune_wheel/FortuneWheelPrizes.h"
#include "features/fortune_wheel/ui/FortuneOutfitView.h"

namespace Code {

class IMainAudioSource;

// Hands over what the wheel gave, one thing after another in the same place.
class FortuneRewardWidget : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::FortuneOutfitView* _outfitView MEMBER _outfitView)
    Q_PROPERTY(bool shown MEMBER _isShown NOTIFY changed)
    Q_PROPERTY(QString icon READ Icon NOTIFY changed)
    Q_PROPERTY(int amount READ Amount NOTIFY changed) // 0: nothing that is counted
    Q_PROPERTY(bool hasChoice READ HasChoice NOTIFY changed)
    Q_PROPERTY(bool canClose READ CanClose NOTIFY changed)
    Q_PROPERTY(bool taken MEMBER _isTaken NOTIFY changed) // the player has taken it, and it is on its way
    QML_NAMED_ELEMENT(FortuneRewardWidgetBehaviour)
public:
    void Construct(IMainAudioSource& audio) { _audio = &audio; }

    // Ends when the player takes it, or closes the rest.
    Task<RewardAnswer> Give(RewardItem reward);
    void Hide();

    Q_INVOKABLE void Get();
    Q_INVOKABLE void CloseAll() { Answer(true); }

    static QString IconOf(FortuneSectorRewardType type);

signals:
    void changed();
    void given();

private:
    void Answer(bool isClosed);
    bool HasOutfits() const { return !_reward.OutfitModels.empty(); }
    QString Icon() const { return IconOf(_reward.RewardType); }
    int Amount() const;
    bool HasChoice() const;
    bool CanClose() const { return _reward.CanClose; }

    IMainAudioSource* _audio = nullptr;
    FortuneOutfitView* _outfitView = nullptr;
    RewardItem _reward;
    TaskSource<RewardAnswer> _answer;
    bool _isShown = false;
    bool _isTaken = false;
};

} // namespace Code
