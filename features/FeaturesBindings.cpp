/*
 * Binds the services, screens and story widgets of the mail, profile, rating, glossary, log and
 * card game features to the containers that build them. BindFeatures fills the container of the
 * whole application, BindFeaturesOfStoryScene that of a story scene, which holds all the bindings
 * of the card game. Nearly every line only records how something is to be made. Reading the card
 * game's configuration is different: it happens during the binding itself.
 */
#include "features/FeaturesBindings.h"

#include "core/OptionalStep.h"
#include "features/conspiracy/ChapterReplay.h"
#include "features/conspiracy/ConspiracyService.h"
#include "features/conspiracy/StoryConspiracyController.h"
#include "features/custom_logs/CustomLogRule.h"
#include "features/glossary/GlossaryButton.h"
#include "features/glossary/GlossaryDtoService.h"
#include "features/mail/MailController.h"
#include "features/mail/MailService.h"
#include "features/profile/ProfileScreen.h"
#include "features/profile/PromoCode.h"
#include "features/profile/PromoCodeService.h"
#include "features/rating/RatingRule.h"
#include "features/rating/RatingService.h"
#include "platform/services/IAppReview.h"
#include "ui/screens/IMainMenuScreensManager.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindFeatures(Container& application)
{
    // One service stands behind both interfaces, so what asks for IPlayerMemory reaches the mail
    // as well.
    application.Bind<MailService>().As<IMailService, IPlayerMemory>();
    BindScreen<MessageElementWidget>(application);
    BindScreen<MailScreen>(application);
    BindMainMenuPlace<MailScreen>(application, ScreenName::Mail);
    Behaviour::Link<MailController>();

    BindScreen<PromocodeActivatedWidget>(application);
    application.Bind<PromoCodeService>();
    Behaviour::Link<PromoCode>();
    BindScreen<SubscriptionScreen>(application);
    BindScreen<ProfileScreen>(application);
    BindMainMenuPlace<ProfileScreen>(application, ScreenName::Profile);

    application.Bind<GlossaryDtoService>().As<IGlossaryDtoService>();

    application.Bind<NoAppReview>().As<IAppReview>();
    application.Bind<RatingService>();
    // SendKeptReview becomes a step of the loading that leads to the menu, so a review kept from
    // earlier goes out without the player opening a rating screen again.
    BindOptionalStep<RatingService>(
        application, LoadingPlace::Menu, "a review that wasn't sent yet", &RatingService::SendKeptReview);
    BindScreen<ReviewWidget>(application);
    BindScreen<RatingWidget>(application);
    // Nothing here asks for the rule by name, so it is bound as Eager to be made without a
    // request. The same holds for CustomLogRule below.
    application.Bind<RatingRule>().Eager();

    BindScreen<ReportWidget>(application);
    BindScreen<CustomLogScreen>(application);
    application.Bind<CustomLogRule>().Eager();
}

void BindFeaturesOfStoryScene(Container& scene)
{
    Behaviour::Link<GlossaryCategoryItem>();
    BindStoryWidget<GlossaryWidget, GlossaryWidget>(scene);
    scene.Bind<GlossaryButton>().As<IStoryMenuBarUser>();

    // Runs at once: the settings must already be reachable through the scene's container, and a
    // record that can't be read fails here, before the card game's widgets are bound.
    scene.BindValue(ConspiracyConfig::Read(scene.Get<AppSettingsConfig>().AdminPanelDeploy));
    scene.Bind<ConspiracyService>().As<IConspiracyService>();
    // Bound as its own class, since ConspiracyFailedPopup takes a ChapterReplay& and no interface.
    scene.Bind<ChapterReplay>();
    BindStoryWidget<ConspiracyButton, ConspiracyButton>(scene);
    BindStoryWidget<CardView, CardView>(scene);
    BindStoryWidget<BigCardPopup, BigCardPopup>(scene);
    BindStoryWidget<ConspiracyInfoPopup, ConspiracyInfoPopup>(scene);
    BindStoryWidget<ConspiracyFailedPopup, ConspiracyFailedPopup>(scene);
    BindStoryWidget<ConspiracyMainWidget, ConspiracyMainWidget>(scene);
    // GlossaryButton is bound as IStoryMenuBarUser too, so whoever takes that interface has to
    // reckon with several.
    scene.Bind<StoryConspiracyController>().As<IStoryConspiracyController, IStoryMenuBarUser>();
}

} // namespace Code
