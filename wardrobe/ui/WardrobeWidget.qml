import QtQuick
import Platform
import Game

// It lies over the picture in which the figure stands, and leaves taps on that picture alone.
WardrobeWidgetBehaviour {
    id: wardrobe

    readonly property bool wide: Theme.isWide(width, height)
    readonly property real column: (width - Theme.frame.maxContent) / 2 + Theme.frame.margin

    objectName: "WardrobeWidget"
    anchors.fill: parent
    _canvasGroup: group
    _panel: panel
    _wardrobeCharactersPanel: heads
    _simpleLoadingScreen: waiting
    _exitButton: exit
    raised: panel.openness // the figure makes room for the panel
    onOpened: panel.isDown = false
    onDismissed: panel.isDown = true

    CanvasGroup {
        id: group
        anchors.fill: parent

        RoundButton {
            id: exit
            objectName: "leaveWardrobe"
            BackKey.presses: true
            visible: wardrobe.hasExit
            x: wardrobe.isOverStory ? Theme.frame.margin : wardrobe.column
            y: wardrobe.isOverStory && wardrobe.wide ? Theme.frame.margin : 78
            kind: "glass"
            icon: wardrobe.isOverStory ? "exit" : "back"
        }

        Row {
            anchors {
                right: parent.right
                rightMargin: wardrobe.column
            }
            y: 84
            spacing: 15

            CurrencyAccountPanel {}
            CurrencyAccountPanel {
                isInStars: true
            }
        }

        WardrobeCharactersPanel {
            id: heads
            x: wardrobe.column
            y: 219
            height: panel.y - 48 - y
        }

        CanvasGroup {
            id: selectors

            readonly property bool isWanted: panel.isDown && !panel.isSliding && panel.hasArrows

            anchors.fill: parent
            opacity: isWanted ? 1 : 0
            blocksTaps: isWanted

            Behavior on opacity {
                NumberAnimation {
                    duration: 400
                }
            }

            RoundButton {
                objectName: "previousSelector"
                x: wardrobe.column
                y: parent.height * 0.58
                implicitWidth: 120
                kind: "glass"
                icon: "chevron"
                iconRotation: 180
                onClicked: panel.previous()
            }

            RoundButton {
                objectName: "nextSelector"
                x: parent.width - wardrobe.column - width
                y: parent.height * 0.58
                implicitWidth: 120
                kind: "glass"
                icon: "chevron"
                onClicked: panel.next()
            }
        }

        WardrobePanelView {
            id: panel
            anchors.horizontalCenter: parent.horizontalCenter
            y: parent.height - height + shift
        }
    }

    SimpleLoadingScreen {
        id: waiting
    }
}
