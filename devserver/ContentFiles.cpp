/*
 * Turns content paths into answers from files on disk: records below api/Data, media below media,
 * published bundles from a folder of their own. Record is the centre: it picks the language, and
 * Read, PlaceOfChapter, CountChapters and RepeatLetter go through it, so its fallbacks and
 * refusals hold for them too. A missing file travels as nullopt until a method turns it into a
 * Refusal or a default. No content is kept between calls, so a changed file shows at the next
 * request.
 */
#include "devserver/ContentFiles.h"

#include "platform/OpenInside.h"

#include <QCryptographicHash>
#include <QDir>
#include <QMimeDatabase>

#include <set>

namespace Code::Devserver {

namespace {

// A file of exactly 1 GiB still passes. The size is checked before reading because the whole file
// is loaded into memory.
constexpr qint64 LargestFile = 1 << 30;

// Nullopt means that there is no such file; an empty file gives an empty array.
std::optional<QByteArray> ReadInside(const QString& folder, const QString& path)
{
    const auto file = OpenInside(folder, path);
    if (file && file->size() > LargestFile)
        throw Refusal(413, path + " is too large");
    return file ? std::optional(file->readAll()) : std::nullopt;
}

// Some programs write a file's name, or only its ending, in capitals.
std::optional<QByteArray> ReadTable(const QString& folder, const QString& path)
{
    // The exact name goes first, so the folder is listed only after a miss.
    if (auto text = ReadInside(folder, path))
        return text;
    const QFileInfo wanted(folder + path);
    // Only the last part of the path may differ in capitals, the folders before it must match. For
    // "Slides/101.json" and a file 101.JSON, the path loses its last 8 characters and gets the
    // real name: "Slides/101.JSON". It is read through ReadInside again, so the same limits apply.
    for (const auto& name : wanted.dir().entryList(QDir::Files))
        if (name.compare(wanted.fileName(), Qt::CaseInsensitive) == 0)
            return ReadInside(folder, path.chopped(name.size()) + name);
    return std::nullopt;
}

// A writer's file may be a page with a script, which must not act as a page of this server.
Answer FileOf(const QByteArray& bytes, const QByteArray& type)
{
    // "sandbox" makes a browser run no scripts of the page and treat it as foreign to this server;
    // "nosniff" keeps it from guessing another type than the one given.
    return {.body = bytes,
        .type = type,
        .headers = {{"Content-Security-Policy", "sandbox"}, {"X-Content-Type-Options", "nosniff"}}};
}

Json::Value ValueIn(const QByteArray& file)
{
    return Json::Read<Json::Value>(file).value_or(nullptr); // it may be empty
}

// Whoever has this version needn't have it sent again.
Answer Marked(Answer answer)
{
    // The tag depends on the body alone, so it has to be made after the last change to it.
    // AnswerTo in GameServer.cpp compares it, quotes included, with what the client already has.
    answer.headers["ETag"] = '"' + QCryptographicHash::hash(answer.body, QCryptographicHash::Sha1).toHex() + '"';
    return answer;
}

} // namespace

// The pointer leads into the list, so the list must outlive it: keep the result of Read in a
// variable first. Null if no item has this id.
const Json::Value* FindById(const Json::Value& list, int id)
{
    const auto found = std::ranges::find_if(list.Items(), [&](auto& item) { return item["id"].Int() == id; });
    return found == list.Items().end() ? nullptr : &*found;
}

QString ContentFiles::Folder() const
{
    return QDir(_folder).canonicalPath();
}

// Content-Language names the language that was found, which may not be the one asked for.
Answer ContentFiles::Record(const QString& path, const QString& locale) const
{
    const auto data = _folder + "/api/Data/";
    if (!locale.isEmpty() && locale != "ru")
        for (const auto& language : {locale, QString("en")})
            if (const auto text = ReadTable(data, path + '.' + language + ".json"))
                return Marked({.body = *text, .headers = {{"Content-Language", language.toLatin1()}}});
    if (const auto text = ReadTable(data, path + ".json"))
        return Marked({.body = *text, .headers = {{"Content-Language", "ru"}}});
    // No file was found, so the first part of the path decides. Letters start over, and an
    // existing kind gives an empty list. A kind that starts with a dot is refused, as ".." would
    // otherwise pass for an existing folder.
    const auto kind = path.section('/', 0, 0);
    if (kind == "GameMail")
        return RepeatLetter(path.section('/', 1).toInt(), locale);
    // A story without glossary or items: its kind is there, this list is empty.
    if (path.contains('/') && !kind.startsWith('.') && QDir(data + kind).exists())
        return {.body = "[]"};
    throw Refusal(404, "there is no content " + path);
}

// Who has played for years has more letters than the content: behind the last one they begin anew.
Answer ContentFiles::RepeatLetter(int id, const QString& locale) const
{
    // Sorted and without duplicates, so the last element is the highest number.
    std::set<int> letters;
    for (const auto& name : QDir(_folder + "/api/Data/GameMail").entryList({"*.json"}))
        if (const int letter = name.chopped(5).toInt()) // no translation
            letters.insert(letter);
    // A number up to the highest one that has no file is a gap and stays missing; only numbers
    // beyond it are repeated.
    if (letters.empty() || id <= *letters.rbegin())
        throw Refusal(404, QString("there is no letter %1").arg(id));
    // With letters 1 to 5, number 12 gives (12 - 1) % 5 = 1, the second letter. The number chosen
    // is not above the highest, so Record can't lead to another repetition.
    auto answer = Record(QString("GameMail/%1").arg(*std::next(letters.begin(), (id - 1) % letters.size())), locale);
    // The client must see the number it asked for, not that of the repeated letter. The body
    // changes by this, so the tag from Record no longer fits and is made anew.
    answer.body = Json::Write(ValueIn(answer.body).Set("id", id));
    return Marked(std::move(answer));
}

// Without a locale this is the Russian record. It throws the same Refusal as Record if there is
// none.
Json::Value ContentFiles::Read(const QString& path) const
{
    return ValueIn(Record(path, {}).body);
}

ChapterPlace ContentFiles::PlaceOfChapter(int id) const
{
    // An object with story numbers as keys and lists of chapters as values.
    const auto all = Read("ChaptersAll");
    for (const auto& [story, chapters] : all.Members()) {
        const auto* const chapter = FindById(chapters, id);
        if (!chapter)
            continue;
        const auto seasons = Read("Seasons/" + story);
        // Null if the season isn't listed; the chapter then doesn't count as the end of a season.
        const auto* const season = FindById(seasons, (*chapter)["season_id"].Int());
        // Of chapters with orders 1, 2 and 3 in one season only the third is last. It ends the
        // season only if that is also marked as finished, since more chapters may follow
        // otherwise.
        const bool isLast = std::ranges::none_of(chapters.Items(), [&](auto& other) {
            return other["season_id"] == (*chapter)["season_id"] && other["order"].Int() > (*chapter)["order"].Int();
        });
        return {story.toInt(), (*chapter)["order"].Int() == 1, isLast && season && (*season)["is_finished"].Bool()};
    }
    throw Refusal(400, QString("there is no chapter %1").arg(id));
}

int ContentFiles::CountChapters(int story) const
{
    // A story without a list counts as 0 as long as the folder Chapters exists, because Record
    // then answers with an empty list.
    const auto chapters = Read(QString("Chapters/%1").arg(story));
    return std::ranges::count_if(chapters.Items(), [](auto& chapter) { return chapter["enabled"].Bool(); });
}

Answer ContentFiles::Media(const QString& path) const
{
    const auto bytes = ReadInside(_folder + "/media/", path);
    if (!bytes)
        throw Refusal(404, "there is no file " + path);
    static const QMimeDatabase types;
    // The type follows from the ending of the name alone, the bytes aren't looked at.
    return Marked(FileOf(*bytes, types.mimeTypeForFile(path, QMimeDatabase::MatchExtension).name().toLatin1()));
}

Answer ContentFiles::Delivery(const QString& path) const
{
    const QString root = "AssetBundles/";
    // Published bundles win over media of the same path. Their folder stands for "AssetBundles/"
    // itself, so that part is cut off.
    if (!_bundles.isEmpty() && path.startsWith(root))
        if (const auto bytes = ReadInside(_bundles + '/', path.mid(root.size())))
            return FileOf(*bytes, path.endsWith(".json") ? "application/json" : "application/zip");
    const auto parts = path.split('/'); // AssetBundles/Prod/Android/AssetBundlesManifest.json
    // A list that lies among the media is preferred to the empty one made up below.
    if (parts.size() != 4 || parts[3] != "AssetBundlesManifest.json" || ReadInside(_folder + "/media/", path))
        return Media(path);
    // For the path above, IsProd is true and Platform is "Android".
    return FileOf(Json::Write(Json::Value::Object({{"IsProd", parts[1] == "Prod"}, {"Platform", parts[2]},
                      {"StoryManifestos", Json::Value::Array()}})),
        "application/json");
}

Json::Value ContentFiles::Shop() const
{
    // A missing file gives an empty object, so the shop just has nothing to sell.
    return ValueIn(ReadInside(_folder + "/shop/", "data.json").value_or("{}"));
}

} // namespace Code::Devserver
