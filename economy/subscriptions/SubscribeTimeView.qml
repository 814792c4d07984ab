import Platform
import Game

SubscribeTimeViewBehaviour {
    id: view

    property alias look: time.look
    property alias color: time.color

    implicitWidth: time.implicitWidth
    implicitHeight: time.implicitHeight
    _timeText: time

    GameText {
        id: time
        look: Theme.type.figure
    }
}
