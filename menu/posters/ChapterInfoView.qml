import QtQuick
import Platform
import Game

// The words of one poster give way to those of the next.
ChapterInfoViewBehaviour {
    id: info

    property bool first: true // which of the two shows the present words

    height: 120
    onInfoChanged: {
        const next = first ? two : one;
        next.storyProgress = storyProgress;
        next.storyLabel = storyLabel;
        first = !first;
    }

    component Words: Item {
        property string storyProgress
        property string storyLabel

        width: info.width
        height: info.height

        Behavior on opacity {
            NumberAnimation {
                duration: Theme.motion.fade.ms
                easing.type: Theme.motion.fade.easing
            }
        }

        GameText {
            anchors.bottom: name.top
            anchors.bottomMargin: 2
            width: parent.width
            text: parent.storyProgress
            look: Theme.type.caption
            size: 30
            color: Theme.colour.lamp
            wrapMode: Text.NoWrap
            elide: Text.ElideRight
        }
        GameText {
            id: name
            anchors.bottom: parent.bottom
            width: parent.width
            text: parent.storyLabel
            look: Theme.type.title
            size: 54
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: 42
            wrapMode: Text.NoWrap
            elide: Text.ElideRight
        }
    }

    Words {
        id: one
        opacity: info.first ? 1 : 0
    }
    Words {
        id: two
        opacity: info.first ? 0 : 1
    }
}
