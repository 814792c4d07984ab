/*
 * Turns exceptions and addresses into Russian sentences for whoever uses the tool. Explain and
 * ExplainFile try the kinds of error one after another by dynamic_cast, and the first that fits
 * gives the sentence; at the end stands a fallback for the rest. The other functions make the
 * pieces: table names, quotes, shortened lists and hints about letters that only look Latin.
 * Nothing is logged here.
 */
#include "builder/common/Explain.h"

#include "content/AsyncResourceLoaderService.h"
#include "content/Films.h"
#include "platform/Files.h"
#include "platform/Images.h"
#include "platform/LatinLetters.h"
#include "platform/Sound.h"
#include "platform/Text.h"
#include "story/model/ContentRequests.h"

#include <QUrlQuery>

namespace Code {

QString NameTable(const QString& table, const QString& locale)
{
    return locale.isEmpty() || locale == "ru" ? table : table + " (" + locale + ')';
}

QString NameTable(const QString& address)
{
    const QUrl url(address);
    const QUrlQuery query(url);
    // Takes all that follows the first "/Data/", or nothing where that is missing. A path ending
    // in "/Data/Slides/" with chapterId=12 and locale=es becomes "Slides/12 (es)".
    auto name = url.path().section("/Data/", 1);
    while (name.endsWith('/'))
        name.chop(1);
    if (const auto chapter = query.queryItemValue("chapterId"); !chapter.isEmpty())
        name += '/' + chapter;
    return NameTable(name, query.queryItemValue("locale"));
}

QString Quoted(const QString& name)
{
    return "«" + MarkupToPlain(name) + "»";
}

QString ListFirst(int count, const QStringList& all)
{
    // Negative when there are fewer names than count, and then nothing is added. Five names with a
    // count of 3 give the first three and "и ещё 2".
    const auto rest = all.size() - count;
    return all.mid(0, count).join(", ") + (rest > 0 ? QString(" и ещё %1").arg(rest) : QString());
}

QString TellLookAlikes(const QString& word)
{
    const auto letters = FindLookAlikes(word);
    return letters.isEmpty() ? QString() : QString(". Здесь не латинские буквы: «%1»").arg(letters);
}

QString ExplainMisfit(const std::string& what)
{
    static const std::map<std::string, QString> reasons{{"not a whole number", "здесь нужно целое число"},
        {"not a number", "здесь нужно число"}, {"not true or false", "здесь нужно true или false"},
        {"not a text", "здесь нужен текст в кавычках"}, {"not an array", "здесь нужен список в скобках [ ]"},
        {"not an object", "здесь нужна запись в скобках { }"}, {"not a date", "здесь нужна дата"},
        {"the key is not a number", "вместо имени здесь нужен id"}, {"not there", "этого поля не хватает"},
        {"the number doesn't fit", "такое большое число сюда не помещается"}};
    // Only the part before a colon is looked up, so "not a number: x" finds "not a number";
    // without a colon the whole text is. The keys must match the thrown texts letter for letter,
    // or the text is returned untranslated.
    const auto known = reasons.find(what.substr(0, what.find(':')));
    return known == reasons.end() ? QString::fromStdString(what) : known->second;
}

QString TellMeant(const std::string& place, const std::string& meant)
{
    // The hint begins with a full stop, which mid(1) drops because a question mark already stands
    // before it. Only the last name of the dotted place is searched.
    return " Может быть, это " + QString::fromStdString(meant) + '?' +
           TellLookAlikes(QString::fromStdString(place).section('.', -1)).mid(1);
}

QString Explain(const std::exception& error)
{
    if (const auto* table = dynamic_cast<const ContentError*>(&error))
        switch (table->Why) {
        case ContentError::Reason::Silence: return "Сервер не отвечает: " + table->Url;
        case ContentError::Reason::Refusal: return "На сервере нет таблицы " + NameTable(table->Url);
        case ContentError::Reason::Misfit: return "Не читается таблица " + NameTable(table->Url);
        }
    if (const auto* unwritten = dynamic_cast<const WriteError*>(&error))
        return "Не записать (может быть, диск полон): " + unwritten->Path;
    if (dynamic_cast<const Cancelled*>(&error))
        return "Прервано";
    return error.what();
}

QString ExplainFile(const std::exception& error, const QString& address)
{
    const bool isRefused = dynamic_cast<const DownloadRefused*>(&error);
    // Comes before the general refusal below, which would hide the cause. The first sign in this
    // order is told, so an address with both ? and % is blamed on the question mark.
    for (const char* sign : {"#", "?", "%"})
        if (isRefused && address.contains(sign))
            return QString("файл со знаком %1 в имени никому не получить. Переименуйте его").arg(sign);
    if (dynamic_cast<const WriteError*>(&error) || dynamic_cast<const FileFlaw*>(&error))
        return Explain(error);
    if (isRefused)
        return "сервер отказал, такого файла там нет" + TellLookAlikes(address);
    // 4096 × 8192 is 33,554,432 points, so the example in this sentence holds only while
    // ContentBudget::Pixels allows that many.
    if (dynamic_cast<const TooLargeError*>(&error))
        return QString("картинка слишком велика. В WebP помещается %1 млн точек, например 4096 × 8192")
            .arg(ContentBudget::Pixels / 1'000'000);
    if (dynamic_cast<const MovingPictureError*>(&error))
        return "движущихся картинок игра не показывает. Сохраните один кадр, а движение — фильмом или анимацией";
    if (dynamic_cast<const ImageError*>(&error))
        return "картинка не читается. Сохраните её заново в WebP, PNG или JPEG";
    if (dynamic_cast<const SoundError*>(&error))
        return "игра такой звук не сыграет. Сохраните его в MP3, 44,1 кГц, моно или стерео, не длиннее получаса";
    if (dynamic_cast<const FilmKindError*>(&error))
        return "такие фильмы игра не показывает. Сохраните его в H.264 или VP9";
    if (dynamic_cast<const TooLargeFilmError*>(&error))
        return "кадр слишком велик для игры. Сохраните фильм меньше, например 1080 × 1920";
    if (dynamic_cast<const SlowFilmError*>(&error))
        return "кадры сменяются так редко, что игра их потеряет. Сохраните фильм с 24 кадрами в секунду";
    if (dynamic_cast<const FilmError*>(&error))
        return "фильм не читается. Сохраните его заново в H.264 или VP9";
    return dynamic_cast<const DownloadError*>(&error) ? "сервер его не отдал" : "файл не читается";
}

} // namespace Code
