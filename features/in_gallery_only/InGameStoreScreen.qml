import QtQuick
import Game

InGameStoreScreenBehaviour {
    id: store

    objectName: "InGameStoreScreen"
    anchors.fill: parent
    name: UIScreen.Store
    _toggleButtons: shop.tabs
    _bannerButton: shop.banner
    _tabContents: shop.others
    onToTop: shop.toTop()

    StoreWindow {
        id: shop
        tab: store.tab
        isInsideStory: store.isInsideStory
        hasBanner: store.hasBanner
        hasWebShop: store.hasWebShop
        isAway: store.isAway
    }
}
