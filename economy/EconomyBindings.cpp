/*
 * Registers the economy's services in the application's container and adds the loading of the
 * purchases as an optional step.
 */
#include "economy/EconomyBindings.h"

#include "core/OptionalStep.h"
#include "economy/CurrencyService.h"
#include "economy/CurrencyViewDecorator.h"
#include "economy/FailedPayments.h"
#include "economy/InGamePurchasesService.h"
#include "economy/PaymentService.h"
#include "economy/SoftCurrencyService.h"
#include "economy/TimersService.h"

namespace Code {

void BindEconomy(Container& application)
{
    application.Bind<CurrencyService>().As<ICurrencyService>();
    // CurrencyService asks for this class itself, others for the interface, so it has to be found
    // under both.
    application.Bind<InGamePurchasesService>().As<IInGamePurchasesService>();
    application.Bind<PaymentService>().As<IPaymentService>();
    application.Bind<FailedPayments>();
    application.Bind<TimersService>().As<ITimersService>();
    application.Bind<SoftCurrencyService>();
    application.Bind<CurrencyViewDecorator>().As<ICurrencyDisplayService>();

    // LoadForMenu marks its request as patient, unlike FetchPurchases, so it gives way to what the
    // player waits for.
    BindOptionalStep<InGamePurchasesService>(
        application, LoadingPlace::Stories, "what was bought in the stories", &InGamePurchasesService::LoadForMenu);
}

} // namespace Code
