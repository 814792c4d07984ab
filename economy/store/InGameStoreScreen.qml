import QtQuick
import Game

InGameStoreScreenBehaviour {
    id: store

    objectName: "InGameStoreScreen"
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
