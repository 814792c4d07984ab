import QtQuick
import Platform
import Game

// The veil and a large panel for popups with a look of their own. In low windows the panel is a little smaller, and its
// contents with it.
//
//     DailyBonusWidgetBehaviour {
//         _bodyCanvasGroup: page.body
//         _blackoutCanvasGroup: page.blackout
//         _bodyRectTransform: page.box
//         PopupPage { id: page; panelHeight: 1434; … }
//     }
Item {
    id: page

    readonly property alias body: body
    readonly property alias blackout: blackout
    readonly property alias box: box
    property alias panelWidth: panel.width
    property alias panelHeight: panel.height
    property alias closable: way.visible
    default property alias contents: inside.data

    signal closed

    anchors.fill: parent

    CanvasGroup {
        id: blackout
        anchors.fill: parent
        alpha: 0

        Veil {
            anchors.fill: parent
        }
    }

    CanvasGroup {
        id: body
        anchors.fill: parent
        alpha: 0

        Item {
            id: box
            anchors.fill: parent

            SeenFirst {}

            Panel {
                id: panel
                anchors.centerIn: parent
                width: Theme.frame.maxContent - 2 * Theme.frame.margin
                radius: Theme.radius.popup
                scale: Math.min(1, (page.height - 2 * (Theme.frame.safeTop + 18)) / height)

                Item {
                    id: inside
                    anchors.fill: parent
                }

                RoundButton {
                    id: way
                    objectName: "close"
                    anchors {
                        right: parent.right
                        top: parent.top
                        margins: -18
                    }
                    icon: "close"
                    BackKey.presses: true
                    onClicked: page.closed()
                }
            }
        }
    }
}
