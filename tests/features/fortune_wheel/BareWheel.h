/*
 * Takes the place of the wheel's screen in tests. It keeps the latest state it was shown in public
 * fields, writes turns, marks and rewards into a WheelDiary as short words, and answers rewards
 * the way the diary tells it to. The diary belongs to the test and must outlive the view; so it
 * can gather entries over several visits.
 */
#pragma once

#include "features/fortune_wheel/IFortuneWheelView.h"

namespace Code {

// What a player has seen on the wheel, visit after visit.
struct WheelDiary
{
    QStringList seen{};       // "turn 3", "donut 20", "outfit 6", "choose 6 9", "mark 25"
    std::vector<int> turns{}; // how many prizes each brought
    // Asked only about rewards with outfits, so front() has something to return.
    std::function<int(const RewardItem&)> choose = [](const auto& offer) { return offer.OutfitModels.front()->Id; };
    // Heeded only for a reward that may be closed; any other is answered in spite of it.
    bool closesRewards = false;
    // Time spent on each mark and reward. A very long one keeps a choice open while the test does
    // something else.
    Seconds thinks = 1s;
};

// The wheel without its looks, and the player before it, who takes what they are given.
class BareWheel : public IFortuneWheelView
{
public:
    explicit BareWheel(WheelDiary& diary) : _diary(diary) {}

    FortuneWheelControls controls;
    int donuts = 0;
    std::vector<Shared<CharacterOutfitModel>> box;
    bool isBoxWon = false;
    std::optional<int> rage;
    bool hasCharacters = false;

    bool IsReady() const { return controls.SpinOnce && !controls.IsLocked && controls.Busy == 0; }

    void ShowControls(const FortuneWheelControls& shown) override { controls = shown; }
    void ShowDonuts(int amount) override { donuts = amount; }
    void ShowBox(const std::vector<Shared<CharacterOutfitModel>>& outfits, bool areAllWon) override
    {
        box = outfits;
        isBoxWon = areAllWon;
    }
    void ShowCharacters(const QImage&) override { hasCharacters = true; }
    void ShowRageBar(std::optional<int> spins) override { rage = spins; }
    Task<> AnnounceMark(FortuneRageMark mark) override
    {
        _diary.seen << QString("mark %1").arg(mark.Spins);
        co_await Delay(_diary.thinks);
    }
    // Needs at least one prize. One turn stands for all of them, so five prizes give a single
    // "turn" entry and a 5 in turns; a prize without a sector is written as -1.
    Task<> Turn(std::vector<FortuneWheelSectorData> prizes, Seconds duration) override
    {
        _diary.seen << QString("turn %1").arg(prizes.front().Sector.value_or(-1));
        _diary.turns.push_back(int(prizes.size()));
        co_await Delay(duration);
    }
    void ResetWheel() override {}
    // The entry is made before the player thinks, so a test can act while the reward is still
    // open. Without outfits the count is written, as in "coffee 2"; with them their ids, as in
    // "choose 6 9".
    Task<RewardAnswer> GiveReward(RewardItem reward) override
    {
        using enum FortuneSectorRewardType;
        static const std::map<FortuneSectorRewardType, QString> names = {{Mixed, "nothing"}, {Donut, "donut"},
            {Coffee, "coffee"}, {Star, "star"}, {Outfit, "outfit"}, {Selection, "choose"}};
        QStringList words{names.at(reward.RewardType)};
        if (reward.OutfitModels.empty())
            words << QString::number(reward.Count);
        for (const auto& outfit : reward.OutfitModels)
            words << QString::number(outfit->Id);
        _diary.seen << words.join(' ');
        co_await Delay(_diary.thinks);
        if (_diary.closesRewards && reward.CanClose)
            co_return RewardAnswer{.IsClosed = true};
        co_return RewardAnswer{reward.OutfitModels.empty() ? 0 : _diary.choose(reward)};
    }
    void HideReward() override {}

private:
    WheelDiary& _diary;
};

} // namespace Code
