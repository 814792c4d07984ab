import QtQuick
import Platform
import Game

BackgroundCompositionBehaviour {
    readonly property alias root: root

    _root: root
    _layerPrefab: Component {
        BackgroundLayer {}
    }

    _videoClipLayerPrefab: Component {
        VideoPlayerManager {
            anchors.fill: parent
        }
    }

    RectNode {
        id: root
        width: parent.width
        height: parent.height
    }
}
