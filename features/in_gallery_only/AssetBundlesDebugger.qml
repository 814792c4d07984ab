import QtQuick
import Platform
import Game

AssetBundlesDebuggerBehaviour {
    id: watch

    anchors.fill: parent
    _timerTMP: time

    Panel {
        anchors {
            horizontalCenter: parent.horizontalCenter
            bottom: parent.bottom
            bottomMargin: 96
        }
        width: 840
        height: 144
        radius: height / 2

        Row {
            x: 24
            anchors.verticalCenter: parent.verticalCenter
            spacing: 24

            RoundButton {
                objectName: "start"
                icon: "play"
                interactable: !watch.running
                onClicked: watch.StartTimer()
            }
            RoundButton {
                objectName: "stop"
                icon: "check"
                interactable: watch.running
                onClicked: watch.StopTimer()
            }
        }

        GameText {
            id: time
            anchors.centerIn: parent
            anchors.horizontalCenterOffset: 60
            look: Theme.type.figure
            color: watch.running ? Theme.colour.dust : Theme.colour.cream
            text: "0 sec"
        }

        CloseButton {
            anchors {
                right: parent.right
                rightMargin: 24
                verticalCenter: parent.verticalCenter
            }
        }
    }
}
