import Platform
import Game

GoldRushTimeViewBehaviour {
    id: view

    implicitWidth: time.implicitWidth
    implicitHeight: time.implicitHeight
    _timeText: time

    GameText {
        id: time
        look: Theme.type.figure
        color: Theme.colour.milk
    }
}
