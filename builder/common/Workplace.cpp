/*
 * Turns the chosen settings into folders and version numbers. Published folders are laid out as
 * catalogue, then platform, under PublishFolder, while what is made lies under OutputFolder by
 * content. The settings are read anew at each call, so a change of them, as by OnlyCheck, moves
 * the folders returned from then on.
 */
#include "builder/common/Workplace.h"

#include "builder/BuilderSettings.h"

#include <QDir>

#include <set>

namespace Code {

namespace {

QStringList FoldersIn(const QString& folder)
{
    QStringList paths;
    for (const auto& name : QDir(folder).entryList(QDir::Dirs | QDir::NoDotAndDotDot))
        paths += folder + '/' + name;
    return paths;
}

} // namespace

void Workplace::OnlyCheck(const QString& folder)
{
    _isCheck = true;
    _settings->OutputFolder = folder + "/made";
    _settings->PublishFolder = folder + "/published";
}

void Workplace::RequirePublishable() const
{
    if (!_isCheck && _appSettings->AdminPanelDeploy == AdminPanelDeploy::Test &&
        _appSettings->BundlesDeploy == BundlesDeploy::Prod)
        throw std::runtime_error("Содержимое «Test» не публикуют в каталоге «Prod»: выберите каталог «Test»");
}

QString Workplace::OutputFolder() const
{
    return _settings->OutputFolder + '/' + Content();
}

SharedFolder Workplace::FolderOf(const QString& catalogue) const
{
    return SharedFolder(_settings->PublishFolder, catalogue + '/' + Platform());
}

SharedFolder Workplace::OwnPublished(const QString& platform) const
{
    return SharedFolder(_settings->PublishFolder, Content() + '/' + platform);
}

SharedFolder Workplace::OfAllPlatforms() const
{
    return SharedFolder(_settings->PublishFolder, Content());
}

uint32_t Workplace::NextVersion(const QString& place, uint32_t known) const
{
    // Both trees are searched, since a version may be made but not yet published. Each root is a
    // folder of OutputFolder, or a platform's folder within a catalogue of PublishFolder.
    auto roots = FoldersIn(_settings->OutputFolder);
    for (const auto& catalogue : FoldersIn(_settings->PublishFolder))
        roots += FoldersIn(catalogue);
    std::set taken{0u, known};
    for (const auto& root : roots)
        for (const auto& version : FoldersIn(root + '/' + place))
            taken.insert(version.section('/', -1).toUInt()); // 0 for what isn't a number
    // With 3 and 7 taken this gives 8. After 4294967295 the sum wraps to 0, which is always in the
    // set, and the loop goes up from there to the first free number.
    auto version = *taken.rbegin() + 1;
    while (taken.contains(version)) // after the largest number they begin anew
        ++version;
    return version;
}

} // namespace Code
