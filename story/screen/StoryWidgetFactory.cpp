#include "story/screen/StoryWidgetFactory.h"

#include "platform/Log.h"
#include "story/gameplay/IGameplayService.h"

#include <QFile>

namespace Code {

QString FindStoryTemplate(Container& scene, const QString& name)
{
    const auto& gameplay = scene.Get<IGameplayService>();
    if (!gameplay.CustomStoryUI())
        return name;
    const QString own = QString("%1_%2").arg(name).arg(gameplay.GetStoryIdOfUsedUi());
    if (QFile::exists(":/Game/" + own + ".qml"))
        return own;
    Log::Warning(QString("[StoryWidgetFactory] There is no template %1; the usual one takes its place.").arg(own));
    return name;
}

} // namespace Code
