import QtQuick
import Platform
import Game
import Gallery

GalleryOutfitsBehaviour {
    id: screen

    objectName: "GalleryOutfits"
    anchors.fill: parent
    _shop: shop
    _owned: owned

    CanvasGroup {
        anchors.fill: parent

        Ground {
            anchors.fill: parent
        }

        ScreenHeader {
            id: header
            anchors.horizontalCenter: parent.horizontalCenter
            onClosed: screen.Close()
        }

        Flickable {
            anchors {
                top: header.bottom
                bottom: parent.bottom
                horizontalCenter: parent.horizontalCenter
            }
            width: Theme.frame.maxContent
            contentHeight: owned.y + owned.height
            topMargin: 24

            OutfitCollectionView {
                id: shop
                x: Theme.frame.margin
            }

            OutfitCollectionView {
                id: owned
                x: Theme.frame.margin
                y: shop.height + Theme.space.l
                isSold: false
            }
        }
    }
}
