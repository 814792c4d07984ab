import QtQuick
import Platform
import Game

BackgroundCompositionBehaviour {
    _root: root
    _layerPrefab: Component {
        BackgroundLayer {}
    }

    RectNode {
        id: root
        width: parent.width
        height: parent.height
    }
}
