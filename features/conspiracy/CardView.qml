import QtQuick
import Platform
import Game

CardViewBehaviour {
    id: card

    objectName: "CardView"
    width: 150
    height: 210
    transform: Scale {
        origin.x: card.width / 2
        xScale: Math.cos(card.turned * Math.PI / 2)
    }

    component Side: Surface {
        id: side

        property bool isGrey: false
        property alias picture: picture.image

        anchors.fill: parent
        radius: Theme.radius.chip + 6
        look: isGrey ? Theme.surface.closed : card.isFaceUp ? Theme.surface.porcelain : Theme.surface.berry

        Rectangle {
            visible: !card.isFaceUp
            anchors {
                fill: parent
                margins: 12
            }
            radius: Theme.radius.chip - 3
            color: "transparent"
            border {
                width: 2
                color: Theme.faded(side.isGrey ? Theme.colour.dust : Theme.colour.glazeLight, 0.4)
            }

            Ring {
                anchors.centerIn: parent
                width: 60
                height: width
                color: side.isGrey ? Theme.colour.dust : Theme.colour.lamp
            }
        }

        Picture {
            id: picture
            visible: card.isFaceUp
            anchors.horizontalCenter: parent.horizontalCenter
            y: 12
            width: 132
            height: width
            fillMode: Picture.Fit
            mipmap: true
        }

        GameText {
            visible: card.isFaceUp
            anchors {
                horizontalCenter: parent.horizontalCenter
                bottom: parent.bottom
                bottomMargin: 18
            }
            width: parent.width - 12
            horizontalAlignment: Text.AlignHCenter
            elide: Text.ElideRight
            maximumLineCount: 1
            text: card.name === "" ? "" : Localisation.text(card.name)
            look: Theme.type.caption
            size: 26
            color: side.isGrey ? Theme.colour.dust : Theme.colour.porcelainInk
        }
    }

    Side {
        visible: card.grey < 1
        picture: card.picture
    }

    Loader {
        active: card.grey > 0
        anchors.fill: parent
        opacity: card.grey
        sourceComponent: Side {
            isGrey: true
            picture: card.greyPicture
        }
    }

    Button {
        objectName: card.name
        anchors.fill: parent
        interactable: card.isFaceUp
        onClicked: card.tap()
    }
}
