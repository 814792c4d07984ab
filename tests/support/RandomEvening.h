#pragma once

#include "tests/support/PlayedGame.h"

#include <random>
#include <sstream>

namespace Code {

// What can happen to a player on one evening, by chance, but the same for each seed: requests are refused, stay without
// an answer, come late or in half, addresses close, the login expires, the game is put away or killed.
//
//     RandomEvening evening(*game, seed);
//     for (int i = 0; i < 10; ++i)
//         Wait(evening.Try("enter\ntap store\ntap buy"));
//     Wait(evening.CalmDown()); // then all must be as it should
class RandomEvening
{
public:
    RandomEvening(PlayedGame& game, unsigned seed) : _game(game), _chance(seed)
    {
        _game.Journey().SetPatience(Patience);
    }

    int Pick(int count) { return int(_chance() % unsigned(count)); }
    bool Happens(double probability) { return std::uniform_real_distribution(0., 1.)(_chance) < probability; }
    // All that happened, for the message of a test that fails.
    std::string Diary() const { return _diary.str(); }

    // Something goes wrong, or right again, and the player does that. False when they have lost patience on the way.
    Task<bool> Try(QString steps)
    {
        ChangeWeather();
        if (const auto interruption = PickInterruption(); !interruption.isEmpty())
            co_await Play(interruption);
        co_return co_await Play(steps);
    }
    // The network and the server are well again, and the player opens the game once more.
    Task<> CalmDown()
    {
        for (const QString command : {"faults off", "return"})
            Tell(command);
        co_await Play("restart");
    }

    // Whether one of these can be seen before that time is over.
    Task<bool> SeesOneOf(QStringList texts, Seconds longest)
    {
        auto& journey = _game.Journey();
        journey.SetPatience(0s);
        bool isSeen = false;
        for (const auto end = FrameLoop::Current().RealTime() + longest;
            !isSeen && FrameLoop::Current().RealTime() < end; co_await DelayRealtime(1s))
            for (const auto& text : texts)
                isSeen = isSeen || !co_await HasFailed(journey.Play("see " + text));
        journey.SetPatience(Patience);
        co_return isSeen;
    }

private:
    static constexpr Seconds Patience = 100s; // a silent attempt alone may last a minute

    void Tell(const QString& command)
    {
        _diary << "\nserver " << command.toStdString();
        _game.Server().Control(command);
    }
    void ChangeWeather()
    {
        if (Happens(0.4)) {
            Tell("faults off");
            Tell("return");
        }
        if (Happens(0.1))
            Tell("stop");
        else if (Happens(0.2))
            Tell(QString("stop %1").arg(Pick(GameServer::Addresses)));
        if (Happens(0.1))
            Tell("expire");
        Tell(QString("lag %1").arg(Pick(3)));
        constexpr std::array paths = {
            "apiv4/", "user/", "account/", "auth/", "admin/", "ftp/", "get_purchases", "save"};
        constexpr std::array faults = {
            "silence", "late", "slow", "half", "hangup", "badjson", "400", "403", "404", "429", "500", "502"};
        for (int i = Pick(4); i > 0; --i)
            Tell(QString("fault %1 %2 times %3 every %4 lasts %5")
                    .arg(paths[Pick(paths.size())])
                    .arg(faults[Pick(faults.size())])
                    .arg(std::array{1, 3, 20, 0}[Pick(4)])
                    .arg(1 + Pick(3))
                    .arg(1 + Pick(40)));
    }
    QString PickInterruption()
    {
        if (Happens(0.6))
            return {};
        return std::array{QString("away %1").arg(1 + Pick(300)), QString("restart"), QString("kill")}[Pick(3)];
    }
    static Task<bool> HasFailed(Task<> steps)
    {
        co_await Settled(steps);
        co_return steps.IsFailed();
    }
    Task<bool> Play(QString steps)
    {
        _diary << '\n'
               << FrameLoop::Current().RealTime().count() << ": " << QString(steps).replace('\n', "; ").toStdString();
        try {
            co_await _game.Journey().Play(steps);
            co_return true;
        } catch (const std::exception& error) {
            _diary << "\n   " << error.what();
            co_return false;
        }
    }

    PlayedGame& _game;
    std::mt19937 _chance;
    std::ostringstream _diary;
};

} // namespace Code
