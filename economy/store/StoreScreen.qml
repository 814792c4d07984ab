import QtQuick
import Game

StoreScreenBehaviour {
    id: store

    objectName: "StoreScreen"
    anchors.fill: parent
    name: UIScreen.Store
    _toggleButtons: shop.tabs
    _closeButton: shop.closeButton
    _bannerButton: shop.banner
    _tabContents: shop.others

    StoreWindow {
        id: shop
        screen: store
    }
}
