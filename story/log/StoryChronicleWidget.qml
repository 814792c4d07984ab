import QtQuick
import Platform
import Game

StoryChronicleWidgetBehaviour {
    id: log

    // The frame is scaled to the window; letters should be as sharp as elsewhere.
    readonly property real pixelsPerUnit: Window.height > 0 ? Theme.pixelsPerUnit(log) : 1

    objectName: "StoryChronicleWidget"
    anchors.fill: parent
    _recycleScroll: scroll
    _measurer: measurer
    _canvasGroup: group

    CanvasGroup {
        id: group
        anchors.fill: parent
        covers: true

        Ground {
            anchors.fill: parent
        }

        RecycleScrollBehaviour {
            id: scroll
            anchors {
                top: parent.top
                topMargin: 198
                bottom: parent.bottom
                horizontalCenter: parent.horizontalCenter
            }
            width: Theme.frame.maxContent
            _scrollRect: rows
            _itemTemplate: Component {
                SlideChronicleItem {}
            }
            _itemHeightPadding: 33

            SlideChronicleItem {
                id: measurer
                visible: false
                width: parent.width
            }

            Flickable {
                id: rows
                anchors.fill: parent
                boundsBehavior: Flickable.StopAtBounds
                bottomMargin: Theme.frame.safeBottom
                clip: true
                layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
                layer.smooth: true
                layer.textureSize: Qt.size(width * log.pixelsPerUnit, height * log.pixelsPerUnit)
                layer.effect: ShaderEffect {
                    readonly property real edge: Math.max(1, Math.min(72, rows.contentY)) / rows.height

                    fragmentShader: "qrc:/shaders/upper_edge.frag.qsb"
                }
            }

            Rectangle {
                visible: rows.contentHeight > rows.height
                anchors.right: parent.right
                anchors.rightMargin: 15
                y: rows.visibleArea.yPosition * rows.height
                width: 6
                height: rows.visibleArea.heightRatio * rows.height
                radius: 3
                color: Theme.colour.night4
            }
        }

        GameText {
            visible: log.isEmpty
            anchors.centerIn: parent
            width: 780
            horizontalAlignment: Text.AlignHCenter
            text: Localisation.text("StoryLog.Empty")
            look: Theme.type.read
            color: Theme.colour.milk
        }

        ScreenHeader {
            anchors.horizontalCenter: parent.horizontalCenter
            wayOutIcon: "close"
            title: Localisation.text("StoryMenu.Log")
            onClosed: log.Close()
        }
    }
}
