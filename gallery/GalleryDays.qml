import Game
import Gallery

GalleryDaysBehaviour {
    id: days
    anchors.fill: parent
    _days: [taken, blocked, available, disabled]

    Veil {
        anchors.fill: parent
    }

    Panel {
        anchors.centerIn: parent
        width: 1032
        height: 768
        radius: Theme.radius.popup

        DailyBonusItem {
            id: taken
            x: 24
            y: 120
        }
        DailyBonusItem {
            id: blocked
            x: 274
            y: 120
        }
        DailyBonusItem {
            id: available
            x: 524
            y: 120
        }
        DailyBonusItem {
            id: disabled
            x: 774
            y: 120
        }

        CloseButton {
            anchors {
                right: parent.right
                top: parent.top
                margins: 6
            }
        }
    }
}
