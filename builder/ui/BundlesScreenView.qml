import QtQuick
import Platform
import Game

// Chooses what a catalogue shall hold, over the tool's main screen.
Item {
    id: screen

    required property var owner
    readonly property var items: owner.items

    objectName: "bundlesScreen"

    Ground {
        anchors.fill: parent
        reach: Qt.size(1200, 720)
    }

    RoundButton {
        id: wayOut
        objectName: "closeBundles"
        x: 48
        y: 54
        icon: "back"
        interactable: !screen.owner.busy
        onClicked: screen.owner.closeCatalogue()
    }

    GameText {
        id: title
        anchors {
            left: wayOut.right
            leftMargin: 36
            verticalCenter: wayOut.verticalCenter
        }
        look: Theme.type.title
        text: screen.owner.catalogue
    }

    GameText {
        anchors {
            right: parent.right
            rightMargin: 48
            verticalCenter: wayOut.verticalCenter
        }
        visible: screen.items.count > 0
        look: Theme.type.figure
        color: Theme.colour.milk
        text: "Выбрано " + screen.items.chosenCount + " из " + screen.items.count
    }

    Column {
        visible: screen.items.count === 0
        anchors.centerIn: parent
        spacing: 48

        Waiting {
            visible: screen.owner.busy
            anchors.horizontalCenter: parent.horizontalCenter
        }

        GameText {
            anchors.horizontalCenter: parent.horizontalCenter
            text: screen.owner.busy ? screen.owner.outcome : screen.owner.failure !== "" ? screen.owner.failure : "На сервере пока ничего нет."
        }

        GameButton {
            objectName: "loadAgain"
            anchors.horizontalCenter: parent.horizontalCenter
            text: screen.owner.busy ? "Прервать" : "Попробовать ещё раз"
            onClicked: screen.owner.busy ? screen.owner.breakOff() : screen.owner.loadCatalogue()
        }
    }

    GridView {
        id: grid
        objectName: "bundles"
        visible: screen.items.count > 0
        anchors {
            fill: parent
            leftMargin: 48
            rightMargin: 24
            topMargin: 204
            bottomMargin: below.height + 72
        }
        clip: true
        cellWidth: width / Math.max(1, Math.floor(width / 620))
        cellHeight: 222
        model: screen.items
        delegate: Button {
            id: tile

            required property int index
            required property string name
            required property string details
            required property bool isSelected

            objectName: "bundle"
            width: grid.cellWidth - 24
            height: grid.cellHeight - 24
            interactable: !screen.owner.busy
            onClicked: screen.items.toggle(index)

            PressBody {
                pressed: tile.pressed

                Surface {
                    anchors.fill: parent
                    radius: Theme.radius.tile
                    look: tile.isSelected ? Theme.surface.choice : Theme.surface.closed
                }

                Column {
                    x: 36
                    anchors.verticalCenter: parent.verticalCenter
                    width: parent.width - 2 * x
                    spacing: 6

                    GameText {
                        width: parent.width
                        look: Theme.type.label
                        color: tile.isSelected ? Theme.colour.cream : Theme.colour.milk
                        wrapMode: Text.NoWrap
                        elide: Text.ElideRight
                        text: tile.name
                    }

                    GameText {
                        width: parent.width
                        look: Theme.type.caption
                        color: tile.isSelected ? Theme.colour.milk : Theme.colour.dust
                        maximumLineCount: 2
                        elide: Text.ElideRight
                        text: tile.details
                    }
                }
            }
        }
    }

    Column {
        id: below
        visible: screen.items.count > 0
        anchors {
            left: parent.left
            right: parent.right
            bottom: parent.bottom
            margins: 48
        }
        spacing: 30

        GameText {
            objectName: "outcome"
            width: parent.width
            color: screen.owner.outcomeIsBad ? Theme.colour.coral : screen.owner.busy ? Theme.colour.milk : Theme.colour.mint
            maximumLineCount: screen.owner.busy ? 1 : 4
            elide: Text.ElideRight
            text: screen.owner.outcome
        }

        ProgressBar {
            width: parent.width
            value: screen.owner.count > 0 ? screen.owner.done / screen.owner.count : 0
        }

        Row {
            spacing: 24

            GameButton {
                objectName: "selectAll"
                width: 480
                text: "Выбрать все"
                interactable: !screen.owner.busy
                onClicked: screen.items.selectAll(true)
            }

            GameButton {
                objectName: "deselectAll"
                width: 480
                text: "Снять выбор"
                interactable: !screen.owner.busy
                onClicked: screen.items.selectAll(false)
            }

            GameButton {
                objectName: "downloadBundles"
                width: 720
                kind: "lamp"
                text: "Собрать"
                busy: screen.owner.busy
                interactable: !screen.owner.busy && screen.items.chosenCount > 0
                onClicked: screen.owner.downloadCatalogue()
            }

            GameButton {
                visible: screen.owner.busy
                text: "Прервать"
                onClicked: screen.owner.breakOff()
            }
        }
    }
}
