import QtQuick
import Platform
import Game

AssetBundlesDebuggerBehaviour {
    id: watch

    anchors {
        horizontalCenter: parent.horizontalCenter
        bottom: parent.bottom
        bottomMargin: 96
    }
    width: 720
    height: 144
    _timerTMP: time

    Surface {
        anchors.fill: parent
        radius: height / 2
        look: Theme.surface.glass
        solid: true
    }

    RoundButton {
        objectName: "start"
        x: 24
        anchors.verticalCenter: parent.verticalCenter
        icon: "play"
        interactable: !watch.running
        onClicked: watch.StartTimer()
    }

    GameText {
        id: time
        anchors.centerIn: parent
        look: Theme.type.figure
        color: watch.running ? Theme.colour.dust : Theme.colour.cream
        text: "0 sec"
    }

    RoundButton {
        objectName: "stop"
        x: watch.width - width - 24
        anchors.verticalCenter: parent.verticalCenter
        icon: "check"
        interactable: watch.running
        onClicked: watch.StopTimer()
    }
}
