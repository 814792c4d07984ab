/*
 * Stands between the code that runs the wheel and its QML page. Calls from IFortuneWheelView
 * either change a property, which QML reads again on changed(), or go on to the child behaviour
 * that does the work. Taps take the other way: QML calls the invokables, and these raise the
 * view's events. QML also hands in the child behaviours through the properties, and that must
 * happen before a call that needs one.
 */
#pragma once

#include "features/fortune_wheel/IFortuneWheelView.h"
#include "features/fortune_wheel/ui/FortuneOutfitView.h"
#include "features/fortune_wheel/ui/FortuneRageBarView.h"
#include "features/fortune_wheel/ui/FortuneRewardWidget.h"
#include "features/fortune_wheel/ui/FortuneWheelAnimator.h"

namespace Code {

// The wheel as the player sees it.
class FortuneWheelWidget : public IFortuneWheelView
{
    Q_OBJECT
    Q_PROPERTY(Code::FortuneWheelAnimator* _wheelAnimator MEMBER _wheelAnimator)
    Q_PROPERTY(Code::FortuneRageBarView* _rageView MEMBER _rageView)
    Q_PROPERTY(Code::FortuneRewardWidget* _rewardWidget MEMBER _rewardWidget)
    Q_PROPERTY(Code::FortuneOutfitView* _outfitWidget MEMBER _outfitWidget)
    Q_PROPERTY(QVariantList sectors READ Sectors CONSTANT) // kind and amount of each, clockwise
    Q_PROPERTY(Code::FortuneWheelControls controls MEMBER _controls NOTIFY changed)
    Q_PROPERTY(int donuts MEMBER _donuts NOTIFY changed)
    Q_PROPERTY(int outfitsLeft READ OutfitsLeft NOTIFY changed)
    Q_PROPERTY(bool allWon MEMBER _areAllWon NOTIFY changed)
    Q_PROPERTY(bool hasRageBar MEMBER _hasRageBar NOTIFY changed)
    Q_PROPERTY(QImage characters MEMBER _characters NOTIFY changed)
    QML_NAMED_ELEMENT(FortuneWheelWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<FortuneWheelWidget>
    {
    };

    void ShowControls(const FortuneWheelControls& controls) override { Set(_controls, controls); }
    void ShowDonuts(int amount) override { Set(_donuts, amount); }
    void ShowBox(const std::vector<Shared<CharacterOutfitModel>>& outfits, bool areAllWon) override;
    void ShowCharacters(const QImage& picture) override { Set(_characters, picture); }
    void ShowRageBar(std::optional<int> spins) override;
    Task<> AnnounceMark(FortuneRageMark mark) override { return _rageView->ShowIntermediatePrizePopupAsync(mark); }

    Task<> Turn(std::vector<FortuneWheelSectorData> prizes, Seconds duration) override;
    // Leaves the reward widget as it is, while HideReward resets the wheel as well.
    void ResetWheel() override { _wheelAnimator->ResetWheelView(); }

    Task<RewardAnswer> GiveReward(RewardItem reward) override { return _rewardWidget->Give(std::move(reward)); }
    void HideReward() override;

    Q_INVOKABLE void SpinOnce() { SpinClicked(FortuneWheelSpinType::One); }
    Q_INVOKABLE void SpinFive() { SpinClicked(FortuneWheelSpinType::Five); }
    Q_INVOKABLE void Exit() { ExitClicked(); }
    Q_INVOKABLE void OpenStore() { AddMoreClicked(); }
    // Needs no event, because the box from the last ShowBox is already here.
    Q_INVOKABLE void OpenOutfitWidget() { _outfitWidget->SetOutfits(_box); }

signals:
    // Shared by all changing properties, so one emit makes QML read each of them again.
    void changed();

private:
    template <class T>
    void Set(T& member, const T& value)
    {
        // Emits even if the value is the same, so T needs no comparison. Both arguments must have
        // exactly the same type, or T can't be deduced.
        member = value;
        emit changed();
    }
    QVariantList Sectors() const;
    int OutfitsLeft() const { return int(_box.size()); }

    // These four are null until QML sets them, and the methods use them without a check.
    FortuneWheelAnimator* _wheelAnimator = nullptr;
    FortuneRageBarView* _rageView = nullptr;
    FortuneRewardWidget* _rewardWidget = nullptr;
    FortuneOutfitView* _outfitWidget = nullptr;
    FortuneWheelControls _controls;
    int _donuts = 0;
    // Its size is outfitsLeft, which is 0 before the first ShowBox.
    std::vector<Shared<CharacterOutfitModel>> _box;
    // Told by the caller together with the box and not worked out from its size.
    bool _areAllWon = false;
    bool _hasRageBar = false;
    QImage _characters;
};

} // namespace Code
