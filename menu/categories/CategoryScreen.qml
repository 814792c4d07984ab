import QtQuick
import Platform
import Game

CategoryScreenBehaviour {
    id: screen

    // How far the page has left its top, as long as it is seen.
    readonly property real scrolled: page.contentY * group.alpha
    property real bottomMargin: 0

    // Rows come from below, one after another.
    property real sinceEntry: 0
    NumberAnimation on sinceEntry {
        id: entry
        running: false
        from: 0
        to: 1000
        duration: to
    }
    onRowsChanged: entry.restart()

    BackKey.endsGame: true
    _canvasGroup: group
    _posterScroller: posters
    _categoryConfig: Theme.category

    CanvasGroup {
        id: group
        anchors.fill: parent

        Flickable {
            id: page
            objectName: "categories"
            anchors.fill: parent
            contentWidth: width
            contentHeight: contents.y + contents.height + screen.bottomMargin
            boundsBehavior: Flickable.StopAtBounds

            Column {
                id: contents
                y: 216
                width: parent.width
                spacing: 25

                PosterScroller {
                    id: posters
                    width: parent.width
                }

                MainMenuTiles {
                    id: tiles
                    visible: height > 0
                    anchors.horizontalCenter: parent.horizontalCenter
                }

                Column {
                    width: parent.width
                    topPadding: 20

                    Repeater {
                        model: screen.rows

                        StoryRow {
                            required property int index
                            required property var modelData

                            readonly property string title: "Category." + modelData.name
                            readonly property real late: Math.max(0, 1 - (screen.sinceEntry - Theme.motion.stagger.ms * index) / Theme.motion.screenIn.ms)

                            readonly property real above: contents.y + parent.y + y + picturesY - page.contentY // in the window

                            objectName: "row" + modelData.name
                            isNear: above < page.height - screen.bottomMargin + 150 && above + 375 > 0
                            opacity: 1 - late
                            transform: Translate {
                                y: 36 * Math.pow(late, 3)
                            }
                            width: parent.width
                            height: implicitHeight + 57
                            category: modelData.name
                            text: Localisation.text(title)
                            allText: Localisation.text("Catalog.Title")
                            stories: modelData.stories
                            onChosen: place => screen.open(index, place)
                            onAllChosen: screen.openCatalog()
                        }
                    }
                }
            }
        }
    }
}
