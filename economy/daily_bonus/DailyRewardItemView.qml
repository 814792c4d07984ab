import QtQuick
import Platform
import Game

// A day of the calendar, with what it brings.
Item {
    id: card

    property int day // from 0
    property int today
    property var rewards: []
    property bool claimed: false // today's
    property bool premium: false
    property bool locked: false // for whoever has no subscription
    property real nearness: 1   // to the middle, 0 to 1

    readonly property bool isPast: day < today
    readonly property bool isToday: day === today
    readonly property bool isTaken: !locked && (isPast || (isToday && claimed))
    readonly property color ink: premium ? Theme.colour.porcelainInk : Theme.colour.cream

    signal clicked

    width: 264
    height: 306
    scale: 0.84 + 0.16 * nearness
    opacity: locked && !isToday ? 0.72 + 0.28 * nearness : 1

    Surface {
        readonly property var rest: card.premium ? Theme.surface.porcelain : card.isPast ? Theme.surface.closed : card.isToday ? Theme.surface.raised : Theme.surface.panel.flat()

        anchors.fill: parent
        radius: Theme.radius.tile
        edgeWidth: card.isToday ? 5 : 3
        look: card.isToday && !(card.premium && card.locked) ? rest.edged(Theme.colour.lamp, Theme.colour.lampDeep) : rest
    }

    GameText {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 21
        text: card.isToday ? Localisation.text("DailyReward.Widget.Today") : card.day === card.today + 1 ? Localisation.text("DailyReward.Widget.Tomorrow") : Localisation.text("DailyReward.Widget.Day").replace("{0}", card.day + 1)
        look: Theme.type.label
        size: 32
        color: card.isToday && !card.premium ? Theme.colour.lamp : card.ink
        opacity: card.isTaken && !card.isToday ? 0.5 : 1
    }

    Column {
        anchors.centerIn: parent
        anchors.verticalCenterOffset: 24
        opacity: card.isTaken ? 0.45 : 1

        Repeater {
            model: card.rewards

            Row {
                required property var modelData

                height: 70
                spacing: 15

                Glyph {
                    anchors.verticalCenter: parent.verticalCenter
                    width: 63
                    height: width
                    name: parent.modelData.icon
                }

                GameText {
                    anchors.verticalCenter: parent.verticalCenter
                    text: Theme.figure(parent.modelData.amount)
                    look: Theme.type.figure
                    size: 42
                    color: card.ink
                }
            }
        }
    }

    Glyph {
        visible: card.isTaken
        anchors.centerIn: parent
        anchors.verticalCenterOffset: 24
        anchors.horizontalCenterOffset: -36
        width: 84
        height: width
        name: "check"
        color: card.premium ? "#2E7D55" : Theme.colour.mint
    }

    Surface {
        visible: card.locked
        anchors {
            right: parent.right
            top: parent.top
            margins: -15
        }
        width: 60
        height: width
        radius: width / 2
        look: Theme.surface.raised

        Glyph {
            anchors.centerIn: parent
            width: 36
            height: width
            name: "lock"
        }
    }

    Button {
        objectName: card.isToday ? "lockedToday" : "lockedDay"
        visible: card.locked
        anchors.fill: parent
        onClicked: card.clicked()
    }
}
