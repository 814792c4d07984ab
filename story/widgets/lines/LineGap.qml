import QtQuick
import Game

// Between a line and its answers. The fuse burns there when they won't wait.
Item {
    id: gap

    property bool hasAnswers
    property bool isTimed
    property real timePassed

    height: isTimed ? 58 : hasAnswers ? 24 : 0

    Fuse {
        objectName: "fuse"
        visible: gap.isTimed
        anchors.centerIn: parent
        value: 1 - gap.timePassed
    }
}
