#pragma once

#include "server/IAuthService.h"

#include <QString>

#include <optional>

namespace Code {

class IAppMetrica;
enum class RestartStoryType
{
    None,
    Story,
    Chapter,
    Targetchapter
};

// Every product-analytics event of the game, one line at the place where the thing happens. `story` is the label from
// IAnalyticsService::GetStoryAnalyticsParam.
class AnalyticsEvent
{
public:
    struct ChoicesParam
    {
        QString story;
        int chapterOrder;
        int slideId;
        QString choice;
        bool isPaid;
        std::optional<int> price;
    };
    struct ItemChoiceParam
    {
        QString story;
        int chapterOrder;
        int slideId;
        int itemId;
        QString item;
        bool isPaid;
        std::optional<int> price;
    };
    struct CostumesParam
    {
        QString story;
        int chapterOrder;
        QString costume;
        bool isFromGame;
    };

    // Where the events go, for the whole run; without it they are dropped.
    static void SendTo(IAppMetrica* metrica);

    static void StartLoading();
    static void FinishLoading();
    static void LoginSuccess(const QString& sourceType);
    static void StoryOpen(const QString& story, int chapterOrder);
    static void StoryCardOpen(const QString& story, int chapterOrder);
    static void StoryStart(const QString& story, int chapterOrder);
    static void StoryFinished(const QString& story, int chapterOrder);
    static void ShopOpen(const QString& from);
    static void SettingsOpen(const QString& from);
    static void UserRestartStory(const QString& kind, const std::optional<QString>& target);
    static void FortunaOpen();
    static void FortunaGo();
    static void FortunaSkip();
    static void FortunaFinished();
    static void TenRewardAdsShown();
    static void TwentyFiveRewardAdsShown();
    static void AdsInitFinished(const QString& time, const QString& source);
    static void AdsInitFailed(const QString& source);
    static void AdsOpen(const QString& source);
    static void AdsStarted(const QString& source);
    static void AdsCompleted(const QString& source);
    static void AdsFailed(const QString& source);
    // `data` is the impression as a JSON object.
    static void SendInterstitialAdImpression(const QByteArray& data, const QString& source);
    static void SendRewardedAdImpression(const QByteArray& data, const QString& source);
    static void ClickOnDeleteProfileButton();
    static void ProfileDeletionConfirmed();
    static void PaidChoiceMade(const ChoicesParam& choice);
    static void AnyChoiceMade(const ChoicesParam& choice);
    static void PaidItemChoiceMade(const ItemChoiceParam& choice);
    static void AnyItemChoiceMade(const ItemChoiceParam& choice);
    static void CostumesChoiceMade(const CostumesParam& costume);
    static void OpenLastSlideCard(const QString& button);
    static void ChangedSettings(const QString& name, const QString& value);
    static void ClickedSocialMediaButton(const QString& network);
    static void SupportOpen(const QString& from);
    static void OpenWardrobe(const QString& story, bool isFromGame);
    static void OpenStoreBanner();
    static void OpenMail();
    static void DeletedMail(quint32 id);
    static void CheckedMail(quint32 id);
    static void OpenProfile();
};

// The words that the events use for values of the game.
namespace AnalyticsExtension {

QString GetStoryParam(int storyId); // "Error" for a story without a fixed abbreviation
QString GetAuthParam(AuthStatus status);
QString GetStoryRestartParam(RestartStoryType type);

} // namespace AnalyticsExtension

} // namespace Code
