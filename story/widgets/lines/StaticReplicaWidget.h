#pragma once

#include "story/widgets/lines/ReplicaWidget.h"

namespace Code {

class CharContainerOption;
class ReplicaContainerOption;

// A line of a story whose boxes come in a few sizes: its template holds ReplicaContainerOptions for the words and
// CharContainerOptions for the name, from the smallest to the largest. The first in which they fit are used.
class StaticReplicaWidget : public ReplicaWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(StaticReplicaWidgetBehaviour)
protected:
    void SetupReplica() override;

private:
    void ShowSpeaker();

    ReplicaContainerOption* _box = nullptr;
    std::vector<CharContainerOption*> _plates;
};

} // namespace Code
