import QtQuick
import Platform
import Game

// What the glossaries of all stories have in common. A story adds a title and its categories.
GlossaryWidgetBehaviour {
    id: glossary

    property string title
    default property alias categories: items.data

    objectName: "GlossaryWidget"
    anchors.fill: parent
    _itemsRoot: items
    _categoryView: view
    _categoryCanvasGroup: group
    _loadingScreen: loading

    CanvasGroup {
        anchors.fill: parent
        covers: true

        Ground {
            anchors.fill: parent
            opacity: 0.85
        }

        CanvasGroup {
            id: group
            anchors.fill: parent

            Flickable {
                opacity: 1 - view.shown
                anchors {
                    top: parent.top
                    topMargin: 216
                    bottom: parent.bottom
                    horizontalCenter: parent.horizontalCenter
                }
                width: Theme.frame.maxContent
                contentHeight: items.height + 12 + Theme.frame.safeBottom
                boundsBehavior: Flickable.StopAtBounds
                clip: true

                Grid {
                    id: items
                    x: Theme.frame.margin
                    y: 12
                    columns: 2
                    spacing: 24
                }
            }
        }

        GameText {
            visible: glossary.isUnavailable
            anchors.centerIn: parent
            width: 780
            horizontalAlignment: Text.AlignHCenter
            text: Localisation.text("Glossary.Unavailable")
            look: Theme.type.read
            color: Theme.colour.milk
        }

        SimpleLoadingScreen {
            id: loading
            z: 0 // the way out stays in reach
        }

        ScreenHeader {
            anchors.horizontalCenter: parent.horizontalCenter
            opacity: 1 - view.shown
            wayOutIcon: "close"
            title: glossary.title
            onClosed: glossary.Close()
        }

        GlossaryCategoryView {
            id: view
            anchors.fill: parent
        }
    }
}
