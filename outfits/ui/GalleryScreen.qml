import QtQuick
import Platform
import Game

GalleryScreenBehaviour {
    id: screen

    objectName: "GalleryScreen"
    anchors.fill: parent
    name: UIScreen.OutfitGallery
    _collectionView: collection

    CanvasGroup {
        anchors.fill: parent
        covers: true

        Ground {
            anchors.fill: parent
        }

        Flickable {
            objectName: "outfits"
            anchors {
                top: header.bottom
                topMargin: -24
                bottom: parent.bottom
                horizontalCenter: parent.horizontalCenter
            }
            width: Theme.frame.maxContent
            contentHeight: collection.height
            topMargin: 24
            bottomMargin: 222 + Theme.space.s
            boundsBehavior: Flickable.StopAtBounds
            clip: true

            OutfitCollectionView {
                id: collection
                x: Theme.frame.margin
                isSold: false
            }
        }

        OutfitsAway {
            id: away
            anchors.centerIn: parent
            width: Theme.frame.maxContent - 2 * Theme.frame.margin
        }

        Column {
            visible: away.isOver && screen.isEmpty
            anchors.centerIn: parent
            anchors.verticalCenterOffset: -96
            spacing: Theme.space.l

            Glyph {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 300
                height: width
                name: "wardrobe"
                color: Theme.colour.dust

                Glyph {
                    anchors.centerIn: parent
                    z: -1
                    width: 1080
                    height: width
                    name: "lamp_glow"
                }
            }

            GameText {
                width: 744
                horizontalAlignment: Text.AlignHCenter
                text: Localisation.text("Gallery.Empty")
                look: Theme.type.read
                color: Theme.colour.milk
            }
        }

        ScreenHeader {
            id: header
            anchors.horizontalCenter: parent.horizontalCenter
            title: Localisation.text("Gallery.Title")
            onClosed: screen.Close()
        }

        ControlScreen {
            name: UIScreen.OutfitGallery
            isShowTopBar: false
        }
    }
}
