import QtQuick
import Platform
import Game
import Gallery

GallerySmallPartsBehaviour {
    id: parts
    anchors.fill: parent
    _blackout: blackout
    _sparks: sparks

    Veil {
        anchors.fill: parent
    }

    Sparks {
        id: sparks
        anchors.fill: chosen
        color: Theme.colour.lamp
    }

    Glyph {
        id: chosen
        anchors.horizontalCenter: parent.horizontalCenter
        y: 90
        width: 480
        height: width
        name: "donut"
    }

    Panel {
        anchors.centerIn: parent
        width: 888
        height: 480
        radius: Theme.radius.popup

        UIFramerateCounter {
            x: 48
            y: 36
        }

        Glyph {
            id: wheel
            x: 120
            anchors.verticalCenter: parent.verticalCenter
            width: 240
            height: width
            name: "wheel"
            color: Theme.colour.milk

            BlinkView {
                _image: wheel
                _targetColor: Theme.colour.lamp
            }
        }

        Item {
            x: 528
            anchors.verticalCenter: parent.verticalCenter
            width: 240
            height: width

            Glyph {
                anchors.fill: parent
                name: "emblem"
            }

            ScreenBlackout {
                id: blackout
            }
        }

        CloseButton {
            anchors {
                right: parent.right
                top: parent.top
                margins: -18
            }
        }
    }
}
