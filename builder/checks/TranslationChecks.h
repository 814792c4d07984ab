#pragma once

#include "platform/Task.h"
#include "story/model/IStoriesServices.h"

namespace Code {

class JobLog;
struct BuilderSettings;

// Whether slides are in the language in which they were asked for, and not still in Russian. `told` is the language
// that the server has named; where it names none, the texts decide.
bool IsTranslated(const QString& told, const QString& locale, const std::vector<SlideDto>& slides,
    const std::vector<SlideDto>& russian);

// The same of a chapter, as the content server has it by now. False when that doesn't tell.
Task<bool> IsTranslated(ISlidesDtoService& slides, int chapterId, QString locale, std::stop_token token);

// Whether the translation of a text is missing: it is empty, or the Russian text itself.
bool IsLeftRussian(const QString& text, const QString& russian);
// Begins a remark on cards, outfits or lists. Their untranslated texts follow.
inline const QString NoTranslation =
    "нет перевода, и игроки увидят русский текст, а если он не менялся, прежний перевод: ";

// A translation also keeps a mark, a short hash, of each Russian text from which it was made, so that it isn't taken
// for that of another text. The marks stand in tables as those of a language with this name.
constexpr auto OriginalMarks = "original";
QString MarkOf(const QString& text);

// Who speaks, in Russian and in another language, slide by slide: names that weren't translated, or are still "...".
// They only read, and report to the log.
class TranslationChecks
{
public:
    void Construct(const BuilderSettings& settings, IChaptersDtoService& chaptersDtoService,
        ISlidesDtoService& slidesDtoService, JobLog& log);

    // The Spanish of one story's first chapters; a name that is only missing passes.
    Task<> CheckSpeakers(std::stop_token token);
    // The Spanish of certain chapters; missing names are told too.
    Task<> CheckSpeakerNames(std::stop_token token);
    // The English of some stories; only where somebody is to be seen.
    Task<> TestSpeakers(std::stop_token token);

private:
    struct Pair
    {
        const SlideDto* Russian = nullptr;
        const SlideDto* Other = nullptr;
    };
    struct Slides
    {
        std::vector<Pair> Pairs; // by position; both are there
        Shared<std::vector<SlideDto>> Russian, Other;
    };
    // Positions without a counterpart are told. Nothing when a list can't be had, or isn't translated.
    Task<std::optional<Slides>> LoadSlides(int chapterId, QString locale, std::stop_token token);
    Task<std::vector<ChapterDto>> GetChapters(int storyId, int count, std::stop_token token);

    const BuilderSettings* _settings = nullptr;
    IChaptersDtoService* _chaptersDtoService = nullptr;
    ISlidesDtoService* _slidesDtoService = nullptr;
    JobLog* _log = nullptr;
};

} // namespace Code
