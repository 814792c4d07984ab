#include "story/screen/StoryWidgetFactory.h"

#include "story/gameplay/IGameplayService.h"

#include <QFile>

namespace Code {

QString FindStoryTemplate(Container& scene, const QString& name)
{
    const auto own = FindOwnTemplate(scene.Get<IGameplayService>(), name);
    return own.isEmpty() ? name : own;
}

QString FindOwnTemplate(const IGameplayService& gameplay, const QString& name)
{
    const auto own = QString("%1_%2").arg(name).arg(gameplay.GetStoryIdOfUsedUi());
    return gameplay.CustomStoryUI() && QFile::exists(":/Game/" + own + ".qml") ? own : QString();
}

} // namespace Code
