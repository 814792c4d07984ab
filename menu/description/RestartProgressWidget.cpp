/*
 * Drives the dialog for restarting a story, one visible panel at a time. Opening the dialog or
 * choosing a chapter runs AskAbout, which finds out what would really begin there, keeps the
 * answer in _beginnings and words the question from it. The reset methods only raise an event,
 * with the chosen chapter and that stored answer where there is one, and close the dialog; whoever
 * listens does the restarting. Construct has to come first, since it sizes _beginnings to match
 * the chapters.
 */
#include "menu/description/RestartProgressWidget.h"

#include "core/ILocalizationManager.h"
#include "platform/SettledWithin.h"
#include "server/AnalyticsEvent.h"
#include "story/SpecialCharReplaceService.h"
#include "story/model/ChapterPlaceText.h"

namespace Code {

namespace {

constexpr int ThisChapter = 2; // the panel that asks about it
constexpr Seconds PatienceForBeginning = 5s;

} // namespace

void RestartProgressWidget::Construct(
    Chapters chapters, FindBeginning findBeginning, const ILocalizationManager& localizationManager)
{
    _chapters = std::move(chapters);
    // One null entry for each chapter: null means that it isn't known yet what would begin there.
    _beginnings.resize(_chapters.size());
    _findBeginning = std::move(findBeginning);
    _localizationManager = &localizationManager;
}

QStringList RestartProgressWidget::ChapterOptions() const
{
    const auto pattern = _localizationManager->GetLocalizedValueWithoutAsync(ChapterPlaceKey);
    QStringList options;
    for (const auto& chapter : _chapters)
        options << ChapterPlaceText(pattern, *chapter);
    return options;
}

void RestartProgressWidget::Awake()
{
    switchPanel(0);
    // The present chapter is looked up at once, before its panel is opened: with three chapters
    // that is index 2. The empty token means that nothing stops this lookup.
    if (!_chapters.empty())
        Forget(AskAbout(int(_chapters.size()) - 1, *_panels[ThisChapter], {}));
}

void RestartProgressWidget::switchPanel(int index)
{
    for (int i = 0; i < _panels.size(); ++i)
        _panels[i]->SetActive(i == index);
    if (_panels[index] == _panels.back())
        setNumberChapter(0); // the list of the other chapters begins with the first one
}

void RestartProgressWidget::setNumberChapter(int chapter)
{
    Forget(AskAbout(chapter, *_panels.back(), _choosing.Restart()));
}

// Until it is known what will begin, there is no question.
Task<> RestartProgressWidget::AskAbout(int chapter, RestartPanel& panel, std::stop_token stop)
{
    // The cast throws for another type, so the panel at ThisChapter and the last one both have to
    // be confirm panels.
    auto& question = dynamic_cast<RestartChaptersConfirm&>(panel);
    // This reference is held across the wait below, so _beginnings must not be resized while a
    // question is pending.
    auto& beginning = _beginnings.at(chapter);
    question.SetText({}, {});
    if (!beginning) {
        const auto finding = _findBeginning(_chapters[chapter]);
        co_await SettledWithin(PatienceForBeginning, finding, stop);
        const bool isFound = finding.IsDone() && !finding.IsFailed() && finding.Result();
        // After a timeout, a failure or a null result the chosen chapter stands in for the answer.
        // That is stored too, so it isn't looked up again.
        beginning = isFound ? finding.Result() : _chapters[chapter];
        emit changed();
    }
    const auto [season, number] = PlaceOf(*beginning);
    const auto text = [this](const char* key) { return _localizationManager->GetLocalizedValueWithoutAsync(key); };
    question.SetText(
        SpecialCharReplaceService::ReplaceSeasonAndChapterNumbers(
            text("RestartProgress.CharapterRestartConfirmation"), QString::number(season), QString::number(number)),
        text("RestartProgress.StartChapterAgain"));
}

QString RestartProgressWidget::CurrentChapter() const
{
    if (_chapters.empty())
        return {};
    const auto& chapter = _beginnings.back() ? *_beginnings.back() : *_chapters.back();
    return chapter.name.isEmpty()
               ? ChapterPlaceText(_localizationManager->GetLocalizedValueWithoutAsync(ChapterPlaceKey), chapter)
               : _localizationManager->GetLocalizedValueWithoutAsync("Quoted").replace("{0}", chapter.name);
}

void RestartProgressWidget::resetStory()
{
    ResetStoryEvent();
    Close();
}

void RestartProgressWidget::resetChapter()
{
    Reset(int(_chapters.size()) - 1, RestartStoryType::Chapter);
}

void RestartProgressWidget::resetToChapter(int chapter)
{
    Reset(chapter, RestartStoryType::Targetchapter);
}

void RestartProgressWidget::Reset(int chapter, RestartStoryType type)
{
    AnalyticsEvent::UserRestartStory(
        AnalyticsExtension::GetStoryRestartParam(type), QString::number(_chapters.at(chapter)->order));
    // The second argument is still null if the lookup for this chapter hasn't ended.
    ResetToChapterEvent(_chapters[chapter], _beginnings[chapter]);
    Close();
}

} // namespace Code
