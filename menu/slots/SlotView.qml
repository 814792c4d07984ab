import QtQuick
import Platform
import Game

SlotViewBehaviour {
    id: view

    readonly property bool isActive: viewState === 1
    readonly property bool isPlayed: viewState <= 1 || isResting
    readonly property bool isNamed: label !== ""
    readonly property bool isAvailable: viewState === 2
    readonly property bool isForSale: viewState === 3 && !isResting && button.interactable && (price !== "" || isSubscriptionOnSale)

    objectName: "slot" + key
    implicitWidth: 483
    implicitHeight: 120
    _button: button

    Button {
        id: button
        anchors.fill: parent

        PressBody {
            pressed: button.pressed

            Surface {
                readonly property var warm: Theme.surface.panel.edged(Theme.colour.lamp, Theme.colour.lampDeep).filled(Qt.tint(Theme.colour.night3, Theme.faded(Theme.colour.lampDeep, 0.25)), Qt.tint(Theme.colour.night2, Theme.faded(Theme.colour.lampDeep, 0.13)))

                anchors.fill: parent
                radius: Theme.radius.tile
                look: view.isActive ? warm.flat() : view.isForSale || (view.isPlayed && !view.isResting) ? Theme.surface.panel.flat() : Theme.surface.sunk
            }

            Surface {
                id: number
                visible: view.isPlayed
                x: 24
                anchors.verticalCenter: parent.verticalCenter
                width: 78
                height: width
                radius: width / 2
                look: view.isActive ? Theme.surface.lamp.flat() : view.isResting ? Theme.surface.closed.flat() : Theme.surface.raised.flat()

                GameText {
                    anchors.centerIn: parent
                    text: view.key
                    look: Theme.type.figure
                    size: 42
                    color: view.isActive ? Theme.colour.lampInk : view.isResting ? Theme.colour.dust : Theme.colour.cream
                }
            }

            Column {
                id: words

                readonly property real besidePencil: width - (view.isActive ? pencil.width + 12 : 0)

                visible: view.isPlayed
                anchors {
                    left: number.right
                    leftMargin: 18
                    right: view.isResting ? ways.left : parent.right
                    rightMargin: view.isResting ? 12 : 24
                    verticalCenter: parent.verticalCenter
                }

                GameText {
                    width: words.besidePencil
                    visible: text !== ""
                    text: view.label
                    look: Theme.type.label
                    color: view.isResting ? Theme.colour.dust : Theme.colour.cream
                    wrapMode: Text.NoWrap
                    elide: Text.ElideRight
                }

                GameText {
                    objectName: "progress"
                    width: view.isNamed ? parent.width : words.besidePencil
                    text: view.progress
                    look: Theme.type.caption
                    size: 30
                    fontSizeMode: view.isNamed ? Text.HorizontalFit : Text.FixedSize
                    minimumPixelSize: 22
                    color: view.isResting ? Theme.colour.dust : Theme.colour.milk
                    wrapMode: view.isNamed ? Text.NoWrap : Text.WordWrap
                    maximumLineCount: view.isNamed ? 1 : 2
                    elide: Text.ElideRight
                }
            }

            Glyph {
                id: pencil
                objectName: "pencil"
                visible: view.isActive
                anchors {
                    right: parent.right
                    rightMargin: 24
                }
                y: view.isNamed ? 24 : (parent.height - height) / 2
                width: 34
                height: width
                name: "edit"
                color: Theme.colour.lamp
            }

            Column {
                id: ways
                visible: view.isResting
                anchors {
                    right: parent.right
                    rightMargin: 24
                    verticalCenter: parent.verticalCenter
                }
                spacing: 9

                Row {
                    visible: view.price !== ""
                    anchors.right: parent.right
                    spacing: 9

                    GameText {
                        anchors.verticalCenter: parent.verticalCenter
                        text: view.price
                        look: Theme.type.figure
                        size: 30
                    }

                    Glyph {
                        width: 36
                        height: width
                        name: "donut"
                    }
                }

                Glyph {
                    visible: view.isSubscriptionOnSale
                    anchors.right: parent.right
                    width: 36
                    height: width
                    name: "crown"
                    color: Theme.colour.lamp
                }
            }

            Ring {
                readonly property color ink: view.isAvailable ? Theme.colour.lamp : Theme.colour.milk

                visible: view.isAvailable || view.isForSale
                anchors.centerIn: parent
                width: 78
                height: width
                thickness: 0.09
                color: ink

                Glyph {
                    anchors.centerIn: parent
                    width: 42
                    height: width
                    name: "plus"
                    color: parent.ink
                }
            }

            Glyph {
                visible: !view.isPlayed && !view.isAvailable && !view.isForSale
                anchors.centerIn: parent
                width: 54
                height: width
                name: "lock"
                color: Theme.colour.night4
                opacity: button.interactable ? 1 : 0.4
            }
        }
    }
}
