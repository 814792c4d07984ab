#include "builder/common/Workplace.h"

#include "builder/BuilderSettings.h"

#include <QDir>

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

void Workplace::RequirePublishable() const
{
    if (_appSettings->AdminPanelDeploy == AdminPanelDeploy::Test && _appSettings->BundlesDeploy == BundlesDeploy::Prod)
        throw std::runtime_error("Содержимое «Test» не публикуют в каталоге «Prod»: выберите каталог «Test»");
}

QString Workplace::OutputFolder() const
{
    return _settings->OutputFolder + '/' + Content();
}

QString Workplace::FolderOf(const QString& catalogue) const
{
    return _settings->PublishFolder + '/' + catalogue + '/' + Platform();
}

uint32_t Workplace::NextVersion(const QString& place) const
{
    auto roots = FoldersIn(_settings->OutputFolder);
    for (const auto& catalogue : FoldersIn(_settings->PublishFolder))
        roots += FoldersIn(catalogue);
    uint32_t newest = 0;
    for (const auto& root : roots)
        for (const auto& version : FoldersIn(root + '/' + place))
            newest = std::max(newest, version.section('/', -1).toUInt()); // 0 for what isn't a number
    return newest + 1;
}

} // namespace Code
