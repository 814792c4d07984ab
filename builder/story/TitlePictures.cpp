/*
 * Keeps the title pictures of a story's chapters in step with the table that names them. Write
 * makes the table from a list that runs beside the chapters; Read fetches either bundle, and the
 * other methods look chapters up in the table by the key that KeyOf makes. KeepThoseOfHidden must
 * come after Write, for it starts from the table already in the job and writes it anew with the
 * kept pictures added.
 */
#include "builder/story/TitlePictures.h"

#include "builder/common/FileNames.h"
#include "builder/common/XmlCreator.h"
#include "builder/manifests/PublishedBundles.h"
#include "core/BundleXmlParser.h"
#include "platform/Files.h"

#include <QDir>

namespace Code {

namespace {

const QString Pictures = "preview_backgrounds_", Tables = "preview_configs_", Table = "preview_backgrounds_config";

QString KeyOf(const ChapterModel& chapter)
{
    return QString("Chapter.Preview.Back.%1").arg(chapter.id);
}

BundleXmlParser::Texts ReadTable(const std::map<QString, QByteArray>& files)
{
    // Without the file the table is empty, so that callers see chapters without pictures instead
    // of an error.
    const auto table = files.find(Table + ".xml");
    return table == files.end() ? BundleXmlParser::Texts() : BundleXmlParser::Parse(table->second, Table);
}

} // namespace

JobFolder& TitlePictures::FolderIn(StoryJob& job)
{
    return job.Folders.Add(
        Pictures + job.Param.StoryAbb.toLower(), ContentType::Image, BundleType::ChapterPreviewBackground);
}

void TitlePictures::Write(const Chapters& chapters, const std::vector<QString>& pictures, StoryJob& job)
{
    XmlCreator table(Table);
    // The two lists go by the same index, so pictures must be at least as long as chapters.
    for (size_t i = 0; i < chapters.size(); ++i)
        if (!pictures[i].isEmpty())
            table.AddElement(KeyOf(*chapters[i]), pictures[i]);
    auto& folder =
        job.Folders.Add(Tables + job.Param.StoryAbb.toLower(), ContentType::Text, BundleType::ChapterPreviewConfig);
    // Replaces what an earlier call put there, so each call needs the complete list.
    job.Texts[&folder] = {{table.FileName(), table.CreateXMLFile()}};
}

Task<TitlePictures::Files> TitlePictures::Read(
    const QString& bundle, Bundles from, OwnBundles own, std::stop_token token) const
{
    const auto entry = std::ranges::find_if(from, [&](const auto& one) { return one.BundleName.startsWith(bundle); });
    if (entry == from.end())
        co_return Files();
    const auto reading = _published->ReadFiles(*entry, own, token);
    co_await Settled(reading);
    // A stop is thrown before the failure is looked at; otherwise it would pass for a bundle that
    // can't be had.
    ThrowIfStopped(token);
    co_return reading.IsFailed() ? Files() : reading.Result();
}

Task<bool> TitlePictures::HaveAll(Chapters chapters, Bundles common, OwnBundles own, std::stop_token token) const
{
    const auto files = co_await Read(Tables, common, own, token);
    const auto pictures = ReadTable(files);
    co_return !files.empty() && std::ranges::all_of(chapters, [&](const auto& chapter) {
        return !chapter->isEnabled || chapter->background.isEmpty() || pictures.contains(KeyOf(*chapter));
    });
}

Chapters TitlePictures::FindOld(Chapters chapters, const std::map<QString, QByteArray>& files)
{
    const auto pictures = ReadTable(files);
    std::erase_if(chapters, [&](const auto& chapter) {
        const auto& source = chapter->background;
        const auto name = source.isEmpty() ? QString() : FileNames::Unique(source) + EndingOf(FileKind::Picture);
        // Only the file name at the end of the address is compared. A chapter without a background
        // matches a table without its key, as both sides are empty, and drops out; if the table
        // still names a picture, it stays in the result.
        return !chapter->isEnabled || pictures.value(KeyOf(*chapter)).section('/', -1) == name;
    });
    return chapters;
}

bool TitlePictures::IsTable(const AssetBundlesData& bundle)
{
    return bundle.BundleName.startsWith(Tables);
}

Task<> TitlePictures::KeepThoseOfHidden(
    Chapters chapters, Bundles before, OwnBundles own, StoryJob& job, std::stop_token token) const
{
    const auto made = [&] {
        for (const auto& [folder, files] : job.Texts)
            if (folder->Record.BundleName.startsWith(Tables))
                return ReadTable(files);
        return BundleXmlParser::Texts();
    }();
    const auto isLeftOut = [&](const auto& chapter) {
        return !chapter->isEnabled && !chapter->background.isEmpty() && !made.contains(KeyOf(*chapter));
    };
    // Leaves before a folder is added, so the job stays as it was.
    if (std::ranges::none_of(chapters, isLeftOut))
        co_return;
    const auto former = ReadTable(co_await Read(Tables, before, own, token));
    const auto files = former.isEmpty() ? Files() : co_await Read(Pictures, before, own, token);
    const auto folder = job.Folders.PathOf(FolderIn(job));
    for (const auto& bundle : files.empty() ? Bundles() : before)
        if (bundle.BundleName.startsWith(Tables) || bundle.BundleName.startsWith(Pictures))
            job.Copied.insert(bundle.BundleName);
    std::vector<QString> pictures;
    for (const auto& chapter : chapters) {
        auto& picture = pictures.emplace_back(made.value(KeyOf(*chapter)));
        const auto address = former.value(KeyOf(*chapter));
        const auto file = files.find(address.section('/', -1));
        // An old address is taken over only when its file was fetched, so the table doesn't gain
        // an address without a picture.
        if (!isLeftOut(chapter) || file == files.end())
            continue;
        picture = address;
        QDir().mkpath(folder);
        if (const auto path = folder + '/' + file->first; !QFile::exists(path)) // fetched for another chapter
            WriteFile(path, file->second);
    }
    Write(chapters, pictures, job);
}

} // namespace Code
