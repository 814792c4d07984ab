import QtQuick
import Platform
import Game

GlossaryCategoryViewBehaviour {
    id: view

    readonly property alias shown: group.opacity

    _group: group
    _articleSelector: strip

    CanvasGroup {
        id: group
        anchors.fill: parent

        GlossaryArticleSelector {
            id: strip
            y: 240
            width: parent.width
        }

        Panel {
            readonly property real room: parent.height - y - Theme.frame.safeBottom

            anchors.horizontalCenter: parent.horizontalCenter
            y: 966
            width: 984
            height: Math.min(room, page.contentHeight)
            look: Theme.surface.glass

            Flickable {
                id: page
                anchors.fill: parent
                contentHeight: article.height
                boundsBehavior: Flickable.StopAtBounds
                clip: true

                Column {
                    id: article
                    x: 72
                    width: parent.width - 2 * x
                    topPadding: 54
                    bottomPadding: 60
                    spacing: 24

                    GameText {
                        width: parent.width
                        horizontalAlignment: Text.AlignHCenter
                        text: view.title
                        look: Theme.type.title
                    }

                    Item {
                        anchors.horizontalCenter: parent.horizontalCenter
                        width: 300
                        height: 28

                        Repeater {
                            model: 2

                            Rectangle {
                                required property int index

                                x: index * 180
                                y: 13
                                width: 120
                                height: 2
                                color: Theme.faded(Theme.colour.lamp, 0.4)
                            }
                        }

                        Ring {
                            anchors.centerIn: parent
                            width: 27
                            height: width
                            thickness: 0.3
                            color: Theme.colour.lamp
                        }
                    }

                    GameText {
                        width: parent.width
                        text: view.body
                        look: Theme.type.read
                        onTextChanged: page.contentY = 0
                    }
                }
            }
        }

        ScreenHeader {
            anchors.horizontalCenter: parent.horizontalCenter
            title: view.category
            onClosed: view.back()
        }
    }
}
