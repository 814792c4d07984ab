import QtQuick
import Platform
import Game

StoreOutfitControllerBehaviour {
    id: tab

    readonly property bool isComing: isOpening || away.isLoading // the store shows nothing below until it is there

    implicitWidth: 984
    implicitHeight: !away.isOver || isOpening ? away.implicitHeight : allYours.visible ? allYours.height : collection.implicitHeight
    _collectionView: collection
    _loadingScreen: waiting

    OutfitCollectionView {
        id: collection
        visible: !tab.isOpening
    }

    GameText {
        id: allYours
        visible: tab.isAllOwned
        width: parent.width
        topPadding: 120
        horizontalAlignment: Text.AlignHCenter
        text: Localisation.text("Store.AllYours")
        look: Theme.type.read
        italic: true
        color: Theme.colour.milk
    }

    OutfitsAway {
        id: away
        width: parent.width
    }

    SimpleLoadingScreen {
        id: waiting
    }
}
