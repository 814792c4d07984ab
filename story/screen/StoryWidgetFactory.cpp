/*
 * Finds which QML template a widget uses, a story's own or the usual one, by looking for its name
 * among the resources.
 */
#include "story/screen/StoryWidgetFactory.h"

#include "story/gameplay/OpenStory.h"

#include <QDir>

namespace Code {

QString FindStoryTemplate(Container& scene, const QString& name)
{
    const auto own = FindOwnTemplate(scene.Get<OpenStory>(), name);
    return own.isEmpty() ? name : own;
}

QString FindOwnTemplate(const OpenStory& open, const QString& name)
{
    // ReplicaWidget with id 42 gives ReplicaWidget_42, looked up as :/Game/ReplicaWidget_42.qml.
    const auto own = QString("%1_%2").arg(name).arg(open.GetStoryIdOfUsedUi());
    return open.CustomStoryUI() && QFile::exists(":/Game/" + own + ".qml") ? own : QString();
}

bool HasOwnInterface(int storyId)
{
    return !QDir(":/Game").entryList({QString("*_%1.qml").arg(storyId)}).empty();
}

} // namespace Code
