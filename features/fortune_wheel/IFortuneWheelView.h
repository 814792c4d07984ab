#pragma once

#include "features/fortune_wheel/FortuneWheelPrizes.h"
#include "features/fortune_wheel/FortuneWheelRecords.h"
#include "platform/FrameLoop.h"
#include "ui/screens/UIWidget.h"

#include <QImage>

namespace Code {

// What can be tapped on the wheel just now. What isn't there is hidden.
struct FortuneWheelControls
{
    Q_GADGET
    Q_PROPERTY(bool spinOnce MEMBER SpinOnce)
    Q_PROPERTY(bool spin5Times MEMBER Spin5Times)
    Q_PROPERTY(bool free MEMBER IsFree)
    Q_PROPERTY(int priceOne MEMBER PriceOne)
    Q_PROPERTY(int priceFive MEMBER PriceFive)
    Q_PROPERTY(bool locked MEMBER IsLocked)
    Q_PROPERTY(int busy MEMBER Busy)
    Q_PROPERTY(bool exit MEMBER Exit)
    Q_PROPERTY(bool addMore MEMBER AddMore)
    Q_PROPERTY(bool info MEMBER Info)
public:
    bool SpinOnce = false;
    bool Spin5Times = false;
    bool IsFree = false; // the single spin costs nothing
    int PriceOne = 0;
    int PriceFive = 0;
    bool IsLocked = false; // both buttons are seen, but closed
    int Busy = 0;          // the button for so many spins waits for the server
    bool Exit = false;
    bool AddMore = false; // the plus that leads to the store
    bool Info = false;    // the preview of the outfits, and what the bar tells when it is tapped

    bool operator==(const FortuneWheelControls&) const = default;
};

// The open wheel as its rules see it. It shows what it is told, and tells what was tapped.
class IFortuneWheelView : public UIWidget
{
    Q_OBJECT
public:
    Event<FortuneWheelSpinType> SpinClicked;
    Event<> ExitClicked;
    Event<> AddMoreClicked;

    virtual void ShowControls(const FortuneWheelControls& controls) = 0;
    virtual void ShowDonuts(int amount) = 0;
    // The outfits still to be won. None, although not all are won: they aren't known.
    virtual void ShowBox(const std::vector<Shared<CharacterOutfitModel>>& outfits, bool areAllWon) = 0;
    // The people who look over the rim. Their picture may come late.
    virtual void ShowCharacters(const QImage& picture) = 0;
    // Spins on the way to the sure outfit; more than a hundred while the last of them turns. Without a number there is
    // no bar.
    virtual void ShowRageBar(std::optional<int> spins) = 0;
    // Tells that this mark was reached; ends when the player has closed it.
    virtual Task<> AnnounceMark(FortuneRageMark mark) = 0;

    // Turns to the first prize's sector, then lights up those of all. A tap ends the turn.
    virtual Task<> Turn(std::vector<FortuneWheelSectorData> prizes, Seconds duration) = 0;
    // Brings the wheel back to rest, with all lights out.
    virtual void ResetWheel() = 0;

    // Shows a reward in the place of the one before, with its sound; ends when the player takes or closes it. What has
    // been chosen stays there and waits, until another call.
    virtual Task<RewardAnswer> GiveReward(RewardItem reward) = 0;
    virtual void HideReward() = 0;
};

// Opens a new wheel above everything else.
struct FortuneWheelViewFactory
{
    std::function<IFortuneWheelView&()> Create{};
};

} // namespace Code
