import QtQuick
import Platform
import Game

// A few values side by side, one of them current. What stands on each is made by `face`, which is given `index` and
// `ink`.
Surface {
    id: segments

    property int count: 2
    property int current: 0
    property Component face

    signal chosen(int index)

    implicitWidth: count * 102 + 10
    implicitHeight: 84
    radius: height / 2
    look: Theme.surface.sunk

    Row {
        x: 5
        y: 5

        Repeater {
            model: segments.count

            TabButton {
                id: segment
                required property int index

                width: (segments.width - 10) / segments.count
                height: segments.height - 10
                current: index === segments.current
                objectName: segments.objectName + index
                onClicked: segments.chosen(index)

                Loader {
                    readonly property int index: segment.index
                    readonly property color ink: segment.ink

                    anchors.centerIn: parent
                    sourceComponent: segments.face
                }
            }
        }
    }
}
