/*
 * Decides whether texts are still Russian, and compares the names in chapters with their Spanish
 * or English ones. The three checks share one path: LoadSlides fetches both lists of a chapter and
 * pairs them, the check compares each pair by its own measure, and the findings go to the log. A
 * chapter for which LoadSlides returns nothing has been logged there and is passed over. Construct
 * must come first, since the checks work through the pointers it keeps.
 */
#include "builder/checks/TranslationChecks.h"

#include "builder/BuilderSettings.h"
#include "builder/JobLog.h"
#include "builder/common/Required.h"
#include "story/model/ChapterModel.h"
#include "story/model/SlideDto.h"

#include <QCryptographicHash>

namespace Code {

namespace {

const QString Placeholder = "...";

QString NameOf(const std::optional<SlideCharacterDto>& character)
{
    return character ? character->name : QString();
}

// What is wrong with a translated name.
QStringList FindProblems(const QString& field, const QString& russian, const QString& spanish)
{
    const auto values = QString("по-русски: %1 | по-испански: %2").arg(russian, spanish);
    QStringList problems;
    if (russian == spanish && !russian.isEmpty() && russian != Placeholder && russian != "....")
        problems += "Не перевели поле " + field + ": " + values;
    if (russian != Placeholder && spanish == Placeholder)
        problems += "поле " + field + " на испанском [...] : " + values;
    return problems;
}

// Unlike FindProblems, this also counts an empty translation of a filled name. "Анна" is
// suspicious next to "", "Анна" or "..."; two empty names or two "..." are not.
bool IsSuspicious(const QString& russian, const QString& other)
{
    return (other.isEmpty() && !russian.isEmpty()) || (!other.isEmpty() && other == russian && other != Placeholder) ||
           (other == Placeholder && russian != Placeholder);
}

} // namespace

bool IsTranslated(const QString& told, const QString& locale, const std::vector<SlideDto>& slides,
    const std::vector<SlideDto>& russian)
{
    // Another language named by the server settles it. When the name matches or is null, the texts
    // are still compared.
    if (!told.isNull() && told != locale)
        return false;
    std::map<int, QString> texts;
    for (const auto& slide : russian)
        texts[slide.id] = slide.text;
    const auto isOwn = [&](const SlideDto& slide) {
        // operator[] gives an empty text for an id that the Russian list lacks, so a slide without
        // a Russian counterpart counts as own as soon as it has visible text.
        return !slide.text.trimmed().isEmpty() && slide.text != texts[slide.id];
    };
    const auto needsNone = [](const SlideDto& slide) { // "..." is the same in every language
        return slide.text.isEmpty() || !IsLeftRussian(slide.text, slide.text);
    };
    // One own text is enough. Without one, a chapter whose Russian slides are all "..." or empty
    // still counts as translated, while a single unchanged "Привет" makes it false. An empty
    // answer never counts.
    return std::ranges::any_of(slides, isOwn) || (!slides.empty() && std::ranges::all_of(russian, needsNone));
}

Task<bool> IsTranslated(ISlidesDtoService& slides, int chapterId, QString locale, std::stop_token token)
{
    const auto translated = co_await IfThere(slides.GetSlidesDto(chapterId, locale, token));
    // Comes before the test for a missing list, so that a stopped job ends as stopped and not with
    // a false that would read as untranslated.
    ThrowIfStopped(token);
    if (!translated || translated->empty())
        co_return false;
    const auto russian = co_await IfThere(slides.GetSlidesDto(chapterId, "ru", token));
    ThrowIfStopped(token);
    if (!russian)
        co_return false;
    co_return IsTranslated(slides.AnsweredIn(chapterId, locale), locale, *translated, *russian);
}

bool IsLeftRussian(const QString& text, const QString& russian)
{
    const auto isCyrillic = [](QChar one) { return one.script() == QChar::Script_Cyrillic; };
    // Equality alone proves nothing, since "OK" may be right in both languages; Cyrillic letters
    // in an unchanged text decide it. "Да" for "Да" gives true, "OK" for "OK" false, and a blank
    // text true whatever the Russian is.
    return text.trimmed().isEmpty() || (text == russian && std::ranges::any_of(text, isCyrillic));
}

QString MarkOf(const QString& text)
{
    // Spaces are trimmed and runs of them made one before hashing, so a change of spacing keeps
    // the mark. A change to this recipe would make marks already kept in tables stop matching.
    return QCryptographicHash::hash(text.simplified().toUtf8(), QCryptographicHash::Md5).toHex().left(8);
}

void TranslationChecks::Construct(const BuilderSettings& settings, IChaptersDtoService& chaptersDtoService,
    ISlidesDtoService& slidesDtoService, JobLog& log)
{
    _settings = &settings;
    _chaptersDtoService = &chaptersDtoService;
    _slidesDtoService = &slidesDtoService;
    _log = &log;
}

Task<std::vector<ChapterDto>> TranslationChecks::GetChapters(int storyId, int count, std::stop_token token)
{
    const auto all = co_await _chaptersDtoService->GetAllStoriesChaptersDto("ru", token);
    if (!all || !all->contains(storyId))
        throw std::runtime_error("Нет серий истории " + std::to_string(storyId));
    auto chapters = all->at(storyId);
    // Zero or less means all chapters; without the first test, 0 would empty the list. With 12
    // chapters, 5 keeps the first five and 20 keeps all.
    if (count > 0 && size_t(count) < chapters.size())
        chapters.resize(count);
    co_return chapters;
}

Task<std::optional<TranslationChecks::Slides>> TranslationChecks::LoadSlides(
    int chapterId, QString locale, std::stop_token token)
{
    const auto russian = _slidesDtoService->GetSlidesDto(chapterId, "ru", token);
    const auto other = _slidesDtoService->GetSlidesDto(chapterId, locale, token);
    // The pairs point into these two lists. Keeping the shared lists beside them lets the pointers
    // hold for as long as the caller has the result.
    Slides slides{{}, co_await russian, co_await other};
    if (!slides.Russian || !slides.Other) {
        _log->Fail(
            QString("Сервер не отдал слайды серии %1 на языке %2").arg(chapterId).arg(slides.Russian ? locale : "ru"));
        co_return std::nullopt;
    }
    if (const auto told = _slidesDtoService->AnsweredIn(chapterId, locale); !told.isNull() && told != locale) {
        _log->Fail(QString("Серия с id %1 ещё не переведена на язык %2").arg(chapterId).arg(locale));
        co_return std::nullopt;
    }
    const auto count = std::min(slides.Russian->size(), slides.Other->size());
    // Counterparts are found by position and not by id, so a slide left out in the middle shifts
    // all pairs after it. With 120 Russian slides and 118 others there are 118 pairs, and the last
    // two Russian ones are told below.
    for (size_t i = 0; i < count; ++i)
        slides.Pairs.push_back({&slides.Russian->at(i), &slides.Other->at(i)});
    const auto tell = [&](const std::vector<SlideDto>& longer, const QString& missing) {
        for (size_t i = count; i < longer.size(); ++i)
            _log->Fail(QString("Слайд %1 | нет на языке %2").arg(longer[i].id).arg(missing));
    };
    tell(*slides.Russian, locale);
    tell(*slides.Other, "ru");
    co_return slides;
}

Task<> TranslationChecks::CheckSpeakers(std::stop_token token)
{
    const auto& story = _settings->SpeakerCheck;
    for (const auto& chapter : co_await GetChapters(story.StoryId, story.ChaptersNumber, token)) {
        _log->Tell(QString("Смотрю главу: %1").arg(chapter.order));
        const auto slides = co_await LoadSlides(chapter.id, "es", token);
        if (!slides)
            continue;
        QStringList report;
        for (const auto& [russian, spanish] : slides->Pairs) {
            auto problems = FindProblems("speaker_name", russian->speaker_name, spanish->speaker_name);
            if (russian->character && spanish->character)
                problems += FindProblems("character.name", russian->character->name, spanish->character->name);
            if (!problems.isEmpty())
                report += QString("Слайд %1 | %2").arg(russian->id).arg(problems.join(", "));
        }
        if (report.isEmpty())
            _log->Tell("В главе всё ок.");
        else
            _log->Fail("Проблемные слайды:\n" + report.join('\n'));
    }
}

Task<> TranslationChecks::CheckSpeakerNames(std::stop_token token)
{
    _log->Tell("Смотрю все серии");
    bool isClean = true;
    // Also hears the failures that LoadSlides logs, so a skipped chapter keeps the closing line
    // away. It is declared after isClean, to which its handler holds a reference, and so is
    // destroyed first.
    const auto listening = _log->Written.Subscribe(
        [&](const JobLog::Line& line) { isClean = isClean && line.LineKind != JobLog::Kind::Failure; });
    for (const int chapterId : _settings->SpeakerNameChapters) {
        const auto slides = co_await LoadSlides(chapterId, "es", token);
        if (!slides)
            continue;
        const auto chapter = QString("Серия с id %1, по-испански").arg(chapterId);
        QStringList report;
        const auto check = [&](int slideId, const QString& field, const QString& russian, const QString& spanish) {
            if (IsSuspicious(russian, spanish))
                report += QString("Слайд %1 | %2 | ru: %3 | es: %4").arg(slideId).arg(field, russian, spanish);
        };
        for (const auto& [russian, spanish] : slides->Pairs) {
            check(spanish->id, "speaker_name", russian->speaker_name, spanish->speaker_name);
            // One character is enough: NameOf turns an absent one into an empty name, so a Spanish
            // character that is missing is told next to a named Russian one.
            if (russian->character || spanish->character)
                check(spanish->id, "character_name", NameOf(russian->character), NameOf(spanish->character));
        }
        if (report.isEmpty())
            _log->Tell(chapter);
        else
            _log->Fail(chapter + "\n\n" + report.join('\n'));
    }
    if (isClean)
        _log->Close("Все серии просмотрены");
}

Task<> TranslationChecks::TestSpeakers(std::stop_token token)
{
    for (const auto& story : _settings->EnglishSpeakerChecks) {
        _log->Tell(QString("Смотрю историю: %1").arg(story.StoryId));
        QStringList chapters;
        for (const auto& chapter : co_await GetChapters(story.StoryId, story.ChaptersNumber, token)) {
            _log->Tell(QString("Смотрю главу: %1").arg(chapter.order));
            const auto slides = co_await LoadSlides(chapter.id, "en", token);
            if (!slides) {
                // A chapter that couldn't be compared counts as incomplete, so the story isn't
                // closed as fully translated.
                chapters += QString::number(chapter.order);
                continue;
            }
            bool isComplete = true;
            for (const auto& [russian, english] : slides->Pairs) {
                const auto &ru = russian->speaker_name, &en = english->speaker_name;
                // Only empty names and "..." count here; an English name that equals the Russian
                // one passes.
                const bool isMissing = (en.isEmpty() && !ru.isEmpty()) || (en == Placeholder && ru != Placeholder);
                if (!russian->character || !isMissing)
                    continue;
                isComplete = false;
                _log->Fail(QString("ru: %1 | en: %2 | слайд ru: %3 | слайд en: %4")
                        .arg(ru, en, QString::number(russian->id), QString::number(english->id)));
            }
            if (!isComplete)
                chapters += QString::number(chapter.order);
        }
        if (chapters.isEmpty())
            _log->Close(QString("История %1: всё переведено.").arg(story.StoryId));
        else
            _log->Fail(QString("История %1: имён не хватает в сериях %2").arg(story.StoryId).arg(chapters.join(", ")));
    }
}

} // namespace Code
