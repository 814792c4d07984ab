#pragma once

#include "platform/Container.h"
#include "platform/Task.h"

#include <QString>

#include <functional>
#include <optional>

namespace Code {

// Where in the loading of the menu something begins; what begins at the same place does so in the order of its binding.
enum class LoadingPlace
{
    FirstScreen, // while the account and the saves are read; the menu waits for it. Posters, the gold rush
    Player,      // behind them. The daily gift, offers
    Stories,     // with the stories and their chapters; the saves are there. Purchases, subscriptions
    Menu,        // when the menu stands. Outfits, prices, the fortune wheel
};

// What the menu is better with, but opens without. It waits three seconds for what its first screen shows; all else
// counts when it comes, so whoever shows it must follow its changes.
struct OptionalStep
{
    LoadingPlace Place = LoadingPlace::Menu;
    QString Name{}; // in the log
    std::function<Task<>()> Load{};

    std::optional<Task<>> Running{}; // maybe still from the last time
};

// All that a feature has to do for it, where it binds its classes:
//
//     BindOptionalStep<GoldRushService>(
//         application, LoadingPlace::Stories, "gold rush", &GoldRushService::CheckGoldenRushStatus);
template <class Service, class Function>
void BindOptionalStep(Container& application, LoadingPlace place, const QString& name, Function load)
{
    application.Bind<OptionalStep>().From([=](Container& level) {
        auto* service = &level.Get<Service>();
        return std::make_shared<OptionalStep>(
            OptionalStep{place, name, [=]() -> Task<> { co_await std::invoke(load, *service); }});
    });
}

} // namespace Code
