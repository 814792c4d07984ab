import QtQuick
import Platform
import Game

SlotViewsControllerBehaviour {
    id: strip

    objectName: "slots"
    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: tiles.height
    _container: tiles

    Grid {
        id: tiles
        columns: 2
        columnSpacing: 18
        rowSpacing: 12
        opacity: strip.isFilled ? 1 : 0

        Behavior on opacity {
            NumberAnimation {
                duration: Theme.motion.screenIn.ms
                easing.type: Theme.motion.screenIn.easing
            }
        }

        Repeater {
            model: 10

            SlotView {}
        }
    }

    GameText {
        anchors.centerIn: parent
        visible: strip.isBusy && !strip.isFilled
        text: Localisation.text("Loading.Preparation")
        look: Theme.type.read
        italic: true
        color: Theme.colour.milk
    }

    MouseArea {
        anchors.fill: parent
        visible: strip.isBusy
    }
}
