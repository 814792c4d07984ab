#include "builder/story/WorkChecker.h"

#include "builder/manifests/PublishedBundles.h"
#include "core/BundleXmlParser.h"
#include "platform/FrameLoop.h"
#include "story/model/SlideDto.h"

#include <QFile>

namespace Code {

Task<QStringList> WorkChecker::FindMissingFiles(
    const StoryJob& job, const std::vector<AssetBundlesData>& before, QString outputFolder, std::stop_token token)
{
    QStringList missing;
    std::map<QString, Shared<Bundle>> opened;
    for (const auto& [source, file] : job.Files.Files()) {
        const auto& name = file.Folder->Record.BundleName;
        if (file.Folder->IsWanted)
            continue;
        const auto bundle = std::ranges::find(before, name, &AssetBundlesData::BundleName);
        if (bundle == before.end()) {
            missing += source + ": there is no bundle " + name;
            continue;
        }
        if (QFile::exists(JobFolders::FolderOf(outputFolder, *bundle) + '/' + file.Name))
            continue;
        if (!opened.contains(name))
            opened[name] = co_await _published->Open(*bundle, token);
        if (opened[name]->Find(AssetAddressableStorage::AddressOf(file)).isNull())
            missing += source + ": not in " + name;
    }
    co_return missing;
}

QStringList WorkChecker::FindMissingTexts(const TextFiles& chapterTexts)
{
    const auto slides = chapterTexts.find("slides_config.json");
    if (slides == chapterTexts.end())
        return {"There is no list of slides."};
    std::map<QString, BundleXmlParser::Texts> tables;
    for (const char* name : {"popup", "replicas", "speakers", "characters"})
        if (const auto file = chapterTexts.find(QString(name) + ".xml"); file != chapterTexts.end())
            tables[name] = BundleXmlParser::Parse(file->second, name);
    QStringList missing;
    const auto check = [&](int slide, const QString& table) {
        if (!table.isEmpty() && !tables[table].contains(QString::number(slide)))
            missing += QString("Slide %1 has nothing in \"%2\".").arg(slide).arg(table);
    };
    for (const auto& slide : Json::Read<std::vector<SlideDto>>(slides->second).value_or(std::vector<SlideDto>())) {
        check(slide.id, slide.text);
        check(slide.id, slide.plate);
        check(slide.id, slide.speaker_name);
        if (slide.character)
            check(slide.id, slide.character->name);
    }
    return missing;
}

} // namespace Code
