/*
 * Runs the whole game with a view that only keeps a diary, and gives tests short steps to open the
 * wheel, spin it and let time pass. The steps wait through Until, which moves the loop, settles
 * the server and closes popups, noting the known ones in the diary. Spin needs a wheel, so Open
 * must have succeeded before.
 */
#pragma once

#include "core/StringTables.h"
#include "features/fortune_wheel/IFortuneService.h"
#include "tests/features/fortune_wheel/BareWheel.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"
#include "ui/popups/BaseInfoPopupWidget.h"
#include "ui/screens/UICanvas.h"

namespace Code {

// The game with its server, where the player stands before a wheel without looks.
struct WheelGame : GameTest
{
    WheelGame() { EnterAnew(); }
    // The game belongs to the base class and would outlive diary and wheel, which its view factory
    // uses through this; so it goes first.
    ~WheelGame() override { game.reset(); }

    void EnterAnew()
    {
        diary = {};
        game->Bindings = [this](Container& application) {
            application.BindValue(FortuneWheelViewFactory{[this, &application]() -> IFortuneWheelView& {
                wheel = new BareWheel(diary); // the canvas ends it
                application.Get<UICanvasOverlay>().Open(*wheel, false);
                return *wheel;
            }});
        };
        EXPECT_TRUE(Play("restart\nenter"));
    }

    // Time passes, and the player closes whatever popup there is.
    bool Until(const std::function<bool()>& isSo, Seconds longest = 1min)
    {
        for (const auto end = loop.RealTime() + longest; !isSo(); loop.Step(50ms)) {
            if (loop.RealTime() > end)
                return false;
            Settle(game->Server());
            CloseNotice();
        }
        return true;
    }
    void Pass(Seconds time)
    {
        // The extra second keeps Until's own limit from coming before the wanted end.
        Until([end = loop.RealTime() + time, this] { return loop.RealTime() >= end; }, time + 1s);
    }
    // Not a mere question: it lets up to a minute pass until the wheel can be used.
    bool IsReady()
    {
        return Until([this] { return wheel && wheel->IsReady(); });
    }
    bool Open()
    {
        Get<IFortuneService>().ShowFortuneWidget();
        return IsReady();
    }
    bool Spin(FortuneWheelSpinType type = FortuneWheelSpinType::One)
    {
        wheel->SpinClicked(type);
        return IsReady();
    }
    int Spins() { return game->Server().CountRequests("fortune/spin"); }

    WheelDiary diary;
    Code::Ref<BareWheel> wheel;

    void CloseNotice()
    {
        auto* const popup = FindItem<BaseInfoPopupWidget>(*game->Running().Window().contentItem());
        if (!popup || !popup->IsShown() || popup == _closed)
            return;
        // A popup may still be found and shown after Close, so the last one is remembered and its
        // words enter the diary once.
        _closed = popup;
        for (const auto* const key : {"FortuneWheel.SpinCounted", "UnavailableAds.TryLater", "ChoiceWidget.TooLittle",
                 "ChoiceWidget.PriceChanged", "FortuneWheel.ChoiceRefused"})
            if (Shows(*popup, StringTables::Shared().find(key)))
                diary.seen << QString(key).section('.', 1);
        popup->Close();
    }

private:
    static bool Shows(const QQuickItem& within, const QString& text)
    {
        return std::ranges::any_of(within.childItems(),
            [&](const auto* child) { return child->property("text").toString() == text || Shows(*child, text); });
    }
    Code::Ref<BaseInfoPopupWidget> _closed;
};

} // namespace Code
