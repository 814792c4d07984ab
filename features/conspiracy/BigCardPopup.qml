import QtQuick
import Platform
import Game

BigCardPopupBehaviour {
    id: popup

    objectName: "BigCardPopup"
    anchors.fill: parent
    z: 1
    _bodyCanvasGroup: group
    _blackoutCanvasGroup: blackout
    _bodyRectTransform: card

    CanvasGroup {
        id: blackout
        anchors.fill: parent
        alpha: 0

        Veil {
            anchors.fill: parent
        }
    }

    CanvasGroup {
        id: group
        anchors.fill: parent
        alpha: 0

        Button {
            anchors.fill: parent
            BackKey.presses: true
            onClicked: popup.Close()
        }

        Surface {
            id: card
            anchors.centerIn: parent
            height: Math.min(parent.height - 240, 1260)
            width: height * 5 / 7
            radius: Theme.radius.popup
            look: Theme.surface.porcelain

            RoundedArt {
                anchors {
                    fill: parent
                    margins: 36
                    bottomMargin: 168
                }
                radius: Theme.radius.card
                edge: Theme.surface.panel

                Rectangle {
                    anchors.fill: parent
                    gradient: Gradient {
                        GradientStop {
                            position: 0
                            color: Theme.colour.berry
                        }
                        GradientStop {
                            position: 1
                            color: Theme.colour.berryDeep
                        }
                    }
                }

                // People fill the card from their heads down, things lie in its middle.
                Picture {
                    id: picture

                    readonly property bool isPerson: implicitHeight > implicitWidth

                    anchors.horizontalCenter: parent.horizontalCenter
                    y: isPerson ? parent.height * 0.06 : (parent.height - height) / 2
                    width: parent.width * (isPerson ? 1.1 : 0.7)
                    height: implicitWidth > 0 ? width * implicitHeight / implicitWidth : 0
                    image: popup.picture
                    mipmap: true
                }
            }

            GameText {
                anchors {
                    horizontalCenter: parent.horizontalCenter
                    bottom: parent.bottom
                    bottomMargin: 42
                }
                text: Localisation.text(popup.name)
                look: Theme.type.title
                color: Theme.colour.porcelainInk
            }
        }
    }
}
