/*
 * Turns what happens in the game into named reports with JSON parameters, and hands them to one
 * IAppMetrica that the whole program shares. SendTo has to come first, as events before it are
 * dropped without a word. The public methods choose the event's name and the shape of its
 * parameters; the helpers above them nest the values and pass everything on through Report.
 * Neither counting nor filtering happens here: each call makes at most one report.
 */
#include "server/AnalyticsEvent.h"

#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/services/IAppMetrica.h"

namespace Code {

namespace {

using Json::Value;

// Not owned: the service must outlive its use here, or SendTo be called with null before it goes.
IAppMetrica* metrica = nullptr;

// Events without details go out with an empty byte array, not with an empty JSON object.
void Report(const QString& name, const QByteArray& parameters = {})
{
    if (metrica)
        metrica->ReportEvent(name, parameters);
}

void Report(const QString& name, const Value& parameters)
{
    Report(name, Json::Write(parameters));
}

// {"from": "MainMenu"}
void ReportPair(const QString& name, const QString& key, const QString& value)
{
    Report(name, QString(R"({"%1": "%2"})").arg(key, value).toUtf8());
}

Value Pair(const QString& key, Value value)
{
    return Value::Object({{key, std::move(value)}});
}

// For chapter 3 of a story "X" the parameters are {"story": {"X": 3}}, with the chapter as a
// number.
void ReportStory(const QString& name, const QString& story, int chapterOrder)
{
    Report(name, Pair("story", Pair(story, chapterOrder)));
}

// Here the chapter is a key and therefore text: story "X", chapter 3, "a" and "b" give {"story":
// {"X": {"3": {"a": "b"}}}}.
Value StoryPath(const QString& story, int chapterOrder, const QString& what, const QString& how)
{
    return Pair("story", Pair(story, Pair(QString::number(chapterOrder), Pair(what, how))));
}

QString PaidWord(bool isPaid)
{
    return isPaid ? "Paid" : "Free";
}
QString GameWord(bool isFromGame)
{
    return isFromGame ? "game" : "storycard";
}

void ReportChoice(const QString& name, const AnalyticsEvent::ChoicesParam& choice)
{
    // A paid choice "Go left" for 15 becomes "Go left (Paid, 15)"; without a price it says 0. All
    // the texts go into one arg call, which replaces them in a single pass, so a "%2" within the
    // player's choice stays as it is.
    const auto text =
        QString("%1 (%2, %3)").arg(choice.choice, PaidWord(choice.isPaid), QString::number(choice.price.value_or(0)));
    Report(name, StoryPath(choice.story, choice.chapterOrder, QString::number(choice.slideId), text));
}

void ReportItemChoice(const QString& name, const AnalyticsEvent::ItemChoiceParam& choice)
{
    // Item 12, "Hat", free and without a price, becomes "(id:12)Hat (Free, 0) ". The space at the
    // end is part of the reported value.
    const auto text = QString("(id:%1)%2 (%3, %4) ")
                          .arg(QString::number(choice.itemId), choice.item, PaidWord(choice.isPaid),
                              QString::number(choice.price.value_or(0)));
    Report(name, StoryPath(choice.story, choice.chapterOrder, QString::number(choice.slideId), text));
}

// Takes an impression as JSON and adds where it came from. Data that can't be read as an object is
// logged and not reported, and a JsonError ends here, so a bad impression doesn't disturb whoever
// shows the ad.
void ReportImpression(const QString& name, const QByteArray& data, const QString& source)
{
    try {
        auto impression = Json::Read<Value>(data).value_or(Value());
        if (!impression.IsObject())
            return Log::Warning(name + " without data");
        impression.Set("Source", source);
        Report(name, impression);
    } catch (const JsonError& error) {
        Log::Error(name + ": " + error.what());
    }
}

} // namespace

// Replaces the receiver for all events that follow; null switches reporting off.
void AnalyticsEvent::SendTo(IAppMetrica* service)
{
    metrica = service;
}

void AnalyticsEvent::StartLoading()
{
    Report("startLoading");
}
void AnalyticsEvent::FinishLoading()
{
    Report("finishLoading");
}
void AnalyticsEvent::LoginSuccess(const QString& sourceType)
{
    Report("loginSuccess", Pair("source", sourceType));
}

void AnalyticsEvent::StoryOpen(const QString& story, int chapterOrder)
{
    ReportStory("storyOpen", story, chapterOrder);
}
void AnalyticsEvent::StoryCardOpen(const QString& story, int chapterOrder)
{
    ReportStory("storyCardOpen", story, chapterOrder);
}
void AnalyticsEvent::StoryStart(const QString& story, int chapterOrder)
{
    ReportStory("storyStart", story, chapterOrder);
}
void AnalyticsEvent::StoryFinished(const QString& story, int chapterOrder)
{
    ReportStory("storyFinished", story, chapterOrder);
}

void AnalyticsEvent::ShopOpen(const QString& from)
{
    ReportPair("shopOpen", "from", from);
}
void AnalyticsEvent::SettingsOpen(const QString& from)
{
    ReportPair("settingsOpen", "from", from);
}
void AnalyticsEvent::UserRestartStory(const QString& kind, const std::optional<QString>& target)
{
    // The target is a member in either case, with a null value when there is none: kind "story"
    // without one gives "type", within it "story", and within that "target" as null.
    Report("restart", Pair("type", Pair(kind, Pair("target", target ? Value(*target) : Value()))));
}

void AnalyticsEvent::FortunaOpen()
{
    Report("fortuna_open");
}
void AnalyticsEvent::FortunaGo()
{
    Report("fortuna_go");
}
void AnalyticsEvent::FortunaSkip()
{
    Report("fortuna_skip");
}
void AnalyticsEvent::FortunaFinished()
{
    Report("fortuna_finished");
}

// No count is kept here, so whoever calls decides when ten are reached, and a second call reports
// it again.
void AnalyticsEvent::TenRewardAdsShown()
{
    Report("reward_ads_shown_ten");
}
void AnalyticsEvent::TwentyFiveRewardAdsShown()
{
    Report("reward_ads_shown_twenty_five");
}
void AnalyticsEvent::AdsInitFinished(const QString& time, const QString& source)
{
    // Both values stand side by side in one object, unlike the nested pairs of the story events.
    Report("ads_initialized_finished", Value::Object({{"InitTime", time}, {"Source", source}}));
}
void AnalyticsEvent::AdsInitFailed(const QString& source)
{
    Report("ads_initialized_failed", Pair("Source", source));
}
void AnalyticsEvent::AdsOpen(const QString& source)
{
    ReportPair("ads_open", "Source", source);
}
void AnalyticsEvent::AdsStarted(const QString& source)
{
    ReportPair("ads_started", "Source", source);
}
void AnalyticsEvent::AdsCompleted(const QString& source)
{
    ReportPair("ads_completed", "Source", source);
}
void AnalyticsEvent::AdsFailed(const QString& source)
{
    ReportPair("ads_failed", "Source", source);
}
void AnalyticsEvent::SendInterstitialAdImpression(const QByteArray& data, const QString& source)
{
    ReportImpression("ads_interstitial_impression", data, source);
}
void AnalyticsEvent::SendRewardedAdImpression(const QByteArray& data, const QString& source)
{
    ReportImpression("ads_rewarded_impression", data, source);
}

void AnalyticsEvent::ClickOnDeleteProfileButton()
{
    Report("delete_click");
}
void AnalyticsEvent::ProfileDeletionConfirmed()
{
    Report("delete_confirm");
}

// The choice's isPaid isn't checked: the caller picks the event, and the flag only decides between
// "Paid" and "Free" in the text. The same holds for the three methods that follow.
void AnalyticsEvent::PaidChoiceMade(const ChoicesParam& choice)
{
    ReportChoice("paid_choices", choice);
}
void AnalyticsEvent::AnyChoiceMade(const ChoicesParam& choice)
{
    ReportChoice("any_choices", choice);
}
void AnalyticsEvent::PaidItemChoiceMade(const ItemChoiceParam& choice)
{
    ReportItemChoice("paid_items_choices", choice);
}
void AnalyticsEvent::AnyItemChoiceMade(const ItemChoiceParam& choice)
{
    ReportItemChoice("any_items_choices", choice);
}
void AnalyticsEvent::CostumesChoiceMade(const CostumesParam& costume)
{
    // The costume takes the place that the slide has in the other choices, and its value tells
    // where it was chosen: {"story": {"X": {"2": {"Hat": "game"}}}}.
    Report("costumes_choices",
        StoryPath(costume.story, costume.chapterOrder, costume.costume, GameWord(costume.isFromGame)));
}

void AnalyticsEvent::OpenLastSlideCard(const QString& button)
{
    ReportPair("end_card_open", "type", button);
}
void AnalyticsEvent::ChangedSettings(const QString& name, const QString& value)
{
    // The setting's name is a key of its own, so "Sound" set to "off" gives {"changedSettings":
    // {"Sound": "off"}}.
    Report("changed_settings", Pair("changedSettings", Pair(name, value)));
}
void AnalyticsEvent::ClickedSocialMediaButton(const QString& network)
{
    ReportPair("social_media", "SocialMedia", network);
}
void AnalyticsEvent::SupportOpen(const QString& from)
{
    ReportPair("support_open", "from", from);
}
void AnalyticsEvent::OpenWardrobe(const QString& story, bool isFromGame)
{
    // One level less than for costumes, as no chapter is known here: {"story": {"X":
    // "storycard"}}.
    Report("wardrobe_open", Pair("story", Pair(story, GameWord(isFromGame))));
}
void AnalyticsEvent::OpenStoreBanner()
{
    Report("online_shop");
}
void AnalyticsEvent::OpenMail()
{
    Report("open_mail_screen");
}
void AnalyticsEvent::DeletedMail(quint32 id)
{
    // ReportPair puts values in quotes, so mail 7 is reported as {"id": "7"}, a text and not a
    // number.
    ReportPair("delete_mail", "id", QString::number(id));
}
void AnalyticsEvent::CheckedMail(quint32 id)
{
    ReportPair("checked_mail", "id", QString::number(id));
}
void AnalyticsEvent::OpenProfile()
{
    Report("open_profile_screen");
}

namespace AnalyticsExtension {

QString GetAuthParam(AuthStatus status)
{
    switch (status) {
    case AuthStatus::None: return "None";
    case AuthStatus::Guest: return "Guest";
    case AuthStatus::VK: return "VK";
    case AuthStatus::Apple: return "APPLE";
    case AuthStatus::Google: return "GP";
    case AuthStatus::TG: return "TG";
    }
    // Reached only by a number outside the enumeration. As the switch has no default, a compiler
    // can warn when a new status is left out.
    return "Error";
}

QString GetStoryRestartParam(RestartStoryType type)
{
    switch (type) {
    // None is no kind of restart, so it ends as "Error" like an unknown number, whereas
    // GetAuthParam has a word for its None.
    case RestartStoryType::None: break;
    case RestartStoryType::Story: return "story";
    case RestartStoryType::Chapter: return "chapter";
    case RestartStoryType::Targetchapter: return "target_chapter";
    }
    return "Error";
}

} // namespace AnalyticsExtension

} // namespace Code
