#pragma once

#include "economy/store/IStoreService.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

// What other features show in the store: subscriptions, outfits, offers, the newcomer's pack. It stands above the packs
// of its tab, as wide as these and as high as its implicitHeight; a new one for each store.
struct StoreTabContent
{
    StoreButtonType Tab = StoreButtonType::None;
    std::function<Behaviour&()> Create{};
};

// All that a feature has to do for it, where it binds its classes:
//
//     BindStoreTabContent<SubscriptionsStoreView>(application, StoreButtonType::Subscriptions);
//
// makes it from SubscriptionsStoreView.qml. Several on one tab stand in the order of their bindings.
template <class TView>
void BindStoreTabContent(Container& application, StoreButtonType tab)
{
    Behaviour::Link<TView>();
    application.Bind<StoreTabContent>().From([tab](Container& level) {
        return std::make_shared<StoreTabContent>(StoreTabContent{tab,
            [&level]() -> Behaviour& { return level.Get<Templates>().Create<TView>(TemplateName<TView>(), level); }});
    });
}

} // namespace Code
