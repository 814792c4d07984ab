import QtQuick
import Platform
import Game

BackgroundCompositionBehaviour {
    id: composition

    readonly property alias root: root
    property Item film // the last one that was begun, until it is gone

    _root: root
    _front: front
    _layerPrefab: Component {
        BackgroundLayer {}
    }

    _videoClipLayerPrefab: Component {
        VideoPlayerManager {
            // In its own shape, which may not be the picture's; of both the same edge is in view.
            width: Math.max(root.width, height * aspect)
            height: front.height
            x: (front.width - width) * (1 - front.side) / 2
            Component.onCompleted: composition.film = this
        }
    }

    RectNode {
        id: root
        width: parent.width
        height: parent.height

        // The whole picture, before all its layers: also what lies outside the window.
        Item {
            id: front

            readonly property real overhang: (width * root.localScale.x - Math.min(root.width, Theme.frame.width)) / 2
            // 1: its left edge is in view, -1: its right one.
            readonly property real side: overhang > 0
                ? Math.max(-1, Math.min(1, root.anchoredPosition.x / overhang)) : 0

            x: (parent.width - width) / 2
            z: 1
            width: Math.max(parent.width, height * aspect)
            height: parent.height
        }
    }
}
