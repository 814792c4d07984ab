import QtQuick
import Platform
import Game

// Posters side by side, one in the middle and its neighbours looking in from the edges. `posters` is a list of
// { name, status, art }; pressing a poster or its button means to read on.
Item {
    id: carousel

    property var posters: []
    property string action
    readonly property real posterWidth: 936

    signal chosen(int index)

    implicitWidth: Theme.frame.width
    implicitHeight: 527 + 54

    ListView {
        id: view
        width: parent.width
        height: 527
        orientation: ListView.Horizontal
        model: carousel.posters
        spacing: 24
        cacheBuffer: 2000
        snapMode: ListView.SnapOneItem
        highlightRangeMode: ListView.StrictlyEnforceRange
        preferredHighlightBegin: (width - carousel.posterWidth) / 2
        preferredHighlightEnd: preferredHighlightBegin + carousel.posterWidth
        highlightMoveDuration: Theme.motion.slide.ms

        delegate: Button {
            id: poster

            required property int index
            required property var modelData

            width: carousel.posterWidth
            height: view.height
            onClicked: ListView.isCurrentItem ? carousel.chosen(index) : view.currentIndex = index

            PressBody {
                pressed: poster.pressed

                Surface {
                    anchors.fill: parent
                    radius: Theme.radius.card
                    look: Theme.surface.panel
                }

                RoundedArt {
                    anchors.fill: parent
                    radius: Theme.radius.card

                    Picture {
                        anchors.fill: parent
                        image: poster.modelData.art
                        fillMode: Picture.Crop
                    }
                    Fade {
                        anchors.fill: parent
                        from: 0.5
                    }
                }

                GameText {
                    anchors {
                        left: name.left
                        right: name.right
                        bottom: name.top
                        bottomMargin: 2
                    }
                    text: poster.modelData.status
                    look: Theme.type.caption
                    size: 30
                    color: Theme.colour.lamp
                    wrapMode: Text.NoWrap
                    elide: Text.ElideRight
                }

                GameText {
                    id: name
                    anchors {
                        left: parent.left
                        leftMargin: 42
                        right: read.visible ? read.left : parent.right
                        rightMargin: 24
                        bottom: parent.bottom
                        bottomMargin: 12
                    }
                    text: poster.modelData.name
                    look: Theme.type.title
                    size: 54
                    wrapMode: Text.NoWrap
                    elide: Text.ElideRight
                }

                GameButton {
                    id: read
                    visible: carousel.action !== ""
                    anchors {
                        right: parent.right
                        rightMargin: 36
                        bottom: parent.bottom
                        bottomMargin: 30
                    }
                    small: true
                    kind: "lamp"
                    icon: "play"
                    text: carousel.action
                    onClicked: carousel.chosen(poster.index)
                }
            }
        }
    }

    Row {
        visible: view.count > 1
        anchors {
            horizontalCenter: parent.horizontalCenter
            bottom: parent.bottom
            bottomMargin: 3
        }
        height: 30
        spacing: 12

        Repeater {
            model: view.count

            Item {
                id: dot
                required property int index
                readonly property bool current: index === view.currentIndex

                width: 30
                height: width

                Ring {
                    anchors.centerIn: parent
                    width: dot.current ? 24 : 14
                    height: width
                    thickness: dot.current ? 0.32 : 0.5
                    color: dot.current ? Theme.colour.lamp : Theme.colour.night4
                }
            }
        }
    }
}
