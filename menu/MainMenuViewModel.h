/*
 * Bundles the stories with pointers to two currency values. The values stay with the currency
 * service, which must outlive every use of these pointers.
 */
#pragma once

#include "economy/ICurrencyService.h"
#include "story/model/StoryModel.h"

namespace Code {

// What the main menu is opened with.
struct MainMenuViewModel
{
    MainMenuViewModel(ICurrencyService& currencyService, Stories storyModels)
        : softCurrencyProperty(&currencyService.softCurrencyProperty()),
          hardCurrencyProperty(&currencyService.hardCurrencyProperty()), storyModels(std::move(storyModels))
    {
    }

    const Observable<int>* softCurrencyProperty;
    const Observable<int>* hardCurrencyProperty;
    Stories storyModels;
};

} // namespace Code
