import Platform
import Game

SubscriptionBonusViewBehaviour {
    implicitWidth: bonus.implicitWidth
    implicitHeight: bonus.implicitHeight
    _text: bonus

    GameText {
        id: bonus
        look: Theme.type.figure
        color: Theme.colour.lamp
    }
}
