#include "menu/description/RestartProgressWidget.h"

#include "core/ILocalizationManager.h"
#include "server/AnalyticsEvent.h"
#include "story/SpecialCharReplaceService.h"
#include "story/model/ChapterPlaceText.h"

namespace Code {

namespace {

constexpr int ThisChapter = 2; // the panel that asks about it

void Report(RestartStoryType type, const ChapterModel& chapter)
{
    AnalyticsEvent::UserRestartStory(AnalyticsExtension::GetStoryRestartParam(type), QString::number(chapter.order));
}

} // namespace

void RestartProgressWidget::Construct(Chapters chapters, const ILocalizationManager& localizationManager)
{
    _chapters = std::move(chapters);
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
    if (_chapters.empty())
        return;
    AskAbout(*_chapters.back(), *_panels[ThisChapter]);
    setNumberChapter(0); // the list of the other chapters begins with the first one
}

void RestartProgressWidget::switchPanel(int index)
{
    for (int i = 0; i < _panels.size(); ++i)
        _panels[i]->SetActive(i == index);
}

void RestartProgressWidget::setNumberChapter(int chapter)
{
    AskAbout(*_chapters.at(chapter), *_panels.back());
}

void RestartProgressWidget::AskAbout(const ChapterModel& chapter, RestartPanel& panel) const
{
    const auto [season, number] = PlaceOf(chapter);
    const auto text = [this](const char* key) { return _localizationManager->GetLocalizedValueWithoutAsync(key); };
    dynamic_cast<RestartChaptersConfirm&>(panel).SetText(
        SpecialCharReplaceService::ReplaceSeasonAndChapterNumbers(
            text("RestartProgress.CharapterRestartConfirmation"), QString::number(season), QString::number(number)),
        text("RestartProgress.StartChapterAgain"));
}

QString RestartProgressWidget::CurrentChapter() const
{
    if (_chapters.empty())
        return {};
    const auto& name = _chapters.back()->name;
    return name.isEmpty() ? ChapterOptions().back()
                          : _localizationManager->GetLocalizedValueWithoutAsync("Quoted").replace("{0}", name);
}

void RestartProgressWidget::resetStory()
{
    ResetStoryEvent();
    Close();
}

void RestartProgressWidget::resetChapter()
{
    Report(RestartStoryType::Chapter, *_chapters.back());
    ResetToChapterEvent(_chapters.back());
    Close();
}

void RestartProgressWidget::resetToChapter(int chapter)
{
    Report(RestartStoryType::Targetchapter, *_chapters.at(chapter));
    ResetToChapterEvent(_chapters.at(chapter));
    Close();
}

} // namespace Code
