/*
 * Picks the first box that takes the text and a plate that takes the name, then keeps tail and
 * plate in step with the speaker.
 */
#include "story/widgets/lines/StaticReplicaWidget.h"

#include "core/StringUtils.h"
#include "story/widgets/lines/ContainerOptions.h"

namespace Code {

void StaticReplicaWidget::SetupReplica()
{
    _plates = BaseContainerOption::FindIn<CharContainerOption>(*this);
    // Measured as parsed, the way Awake sets it later.
    _box = BaseContainerOption::Choose(
        BaseContainerOption::FindIn<ReplicaContainerOption>(*this), StringExtention::Parse(Args().Model.Text));
    if (!_box)
        throw std::runtime_error("[StaticReplicaWidget] none of the story's boxes takes a text of any length");
    _phrase = &_box->ReplicaElement();
    _parentForChooses = &_box->ChoosesContainer();
    connect(this, &ReplicaWidget::changed, this, &StaticReplicaWidget::ShowSpeaker);
}

void StaticReplicaWidget::ShowSpeaker()
{
    const auto side = Args().Model.IsCharacterPresent ? Args().Side : ActorSide::Center;
    _box->SetTrianglePosition(side);
    auto* plate = BaseContainerOption::Choose(_plates, Speaker());
    if (!plate)
        return;
    plate->setParentItem(&_box->SpeakerContainer());
    // Choose has just switched the plate on, even for an empty name, so here it is switched off
    // again.
    plate->SetActive(!Speaker().isEmpty());
    plate->SetSpeakerName(Speaker());
    plate->SetPlatePosition(side);
}

} // namespace Code
