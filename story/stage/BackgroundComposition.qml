import QtQuick
import Platform
import Game

BackgroundCompositionBehaviour {
    readonly property alias root: root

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
