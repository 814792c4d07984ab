import QtQuick
import Platform
import Game

StoreOutfitControllerBehaviour {
    id: tab

    implicitWidth: 984
    implicitHeight: away.isOver ? collection.implicitHeight : away.implicitHeight
    _collectionView: collection
    _loadingScreen: waiting

    OutfitCollectionView {
        id: collection
    }

    OutfitsAway {
        id: away
        width: parent.width
    }

    SimpleLoadingScreen {
        id: waiting
    }
}
