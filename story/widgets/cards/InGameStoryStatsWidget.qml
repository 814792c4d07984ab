import QtQuick
import Platform
import Game

InGameStoryStatsWidgetBehaviour {
    id: widget

    objectName: "InGameStoryStatsWidget"
    anchors.fill: parent
    _statsView: stats
    _canvasGroup: group

    CanvasGroup {
        id: group
        anchors.fill: parent
        alpha: 0

        WholeWindow {
            Rectangle {
                anchors.fill: parent
                color: Theme.faded(Theme.colour.night0, 0.45)

                MouseArea {
                    anchors.fill: parent
                    onClicked: widget.Close()
                }
            }
        }

        Panel {
            anchors {
                horizontalCenter: parent.horizontalCenter
                bottom: parent.bottom
                bottomMargin: Theme.frame.safeBottom
            }
            width: Theme.frame.maxContent - 2 * Theme.frame.margin
            height: Math.max(504, stats.y + stats.height + 72)
            radius: Theme.radius.popup

            GameText {
                y: 60
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: Localisation.text("InGameStoryStatsWidget.Header")
                look: Theme.type.title
            }

            StoryStatsView {
                id: stats
                anchors.horizontalCenter: parent.horizontalCenter
                y: 186
            }

            GameText {
                anchors.centerIn: parent
                visible: !stats.visible
                text: Localisation.text("InGameStoryStatsWidget.Empty")
                color: Theme.colour.milk
            }

            CloseButton {
                objectName: "close"
                anchors {
                    right: parent.right
                    top: parent.top
                    margins: -18
                }
            }
        }
    }
}
