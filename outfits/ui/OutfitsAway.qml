import QtQuick
import Platform
import Game

OutfitsAwayBehaviour {
    id: away

    visible: !isOver
    implicitHeight: 720

    Waiting {
        anchors.centerIn: parent
        visible: away.isLoading
    }

    Column {
        anchors.centerIn: parent
        visible: !away.isLoading
        spacing: Theme.space.m

        GameText {
            width: away.width
            horizontalAlignment: Text.AlignHCenter
            text: Localisation.text("Store.OutfitsAway")
            look: Theme.type.read
            italic: true
            color: Theme.colour.milk
        }

        GameButton {
            objectName: "tryAgain"
            anchors.horizontalCenter: parent.horizontalCenter
            kind: "lamp"
            text: Localisation.text("StartUp.TryAgain")
            onClicked: away.load()
        }
    }
}
