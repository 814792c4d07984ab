import QtQuick
import Platform
import Game

GlossaryCategoryItemBehaviour {
    id: item

    width: 480
    height: 480

    Button {
        id: button
        objectName: item.name
        anchors.fill: parent
        interactable: item.isOpen
        onClicked: item.click()

        PressBody {
            pressed: button.pressed

            Surface {
                anchors.fill: parent
                radius: Theme.radius.card
                look: item.isOpen ? Theme.surface.panel : Theme.surface.closed
            }

            RoundedArt {
                visible: item.isOpen
                anchors.fill: parent
                radius: Theme.radius.card
                edge: Theme.surface.raised

                Glyph {
                    visible: picture.implicitWidth === 0
                    anchors.centerIn: parent
                    width: 144
                    height: width
                    name: "glossary"
                    opacity: 0.35
                }

                ComingPicture {
                    id: picture
                    anchors.fill: parent
                    fillMode: Picture.Crop
                    image: item.cover
                }

                Fade {
                    anchors.fill: parent
                    from: 0.55
                }
            }

            Glyph {
                visible: !item.isOpen
                anchors.centerIn: parent
                width: 60
                height: width
                name: "lock"
                color: Theme.colour.night4
            }

            GameText {
                anchors {
                    bottom: parent.bottom
                    bottomMargin: 30
                    horizontalCenter: parent.horizontalCenter
                }
                width: parent.width - 48
                horizontalAlignment: Text.AlignHCenter
                text: item.name
                look: Theme.type.heading
                color: item.isOpen ? Theme.colour.cream : Theme.colour.dust
            }
        }
    }
}
