import QtQuick
import Platform
import Game

// Stories of one kind: a tag at the window's edge, the way to all stories, and their cards, which run on to the edges. One
// alone has the room for itself. `stories` is a list of { name, tags, description, mark, progress, banner, title }.
Item {
    id: row

    property string category: "All" // names the colours
    property string text
    property string allText
    property var stories: []
    property bool isNear: true // to the window: else it needs no pictures
    readonly property bool isSingle: stories.length === 1
    readonly property bool isWide: width > Theme.frame.maxContent
    readonly property real picturesY: 90
    readonly property real margin: Math.max(Theme.frame.margin, (width - Theme.frame.maxContent) / 2 + Theme.frame.margin)

    signal chosen(int index)
    signal allChosen

    implicitWidth: Theme.frame.width
    implicitHeight: picturesY + (isSingle ? 363 : 375 + 96)

    Surface {
        readonly property var colours: Theme.category[row.category]

        // Glued to the edge of the window; in a wide one it stands free.
        x: row.isWide ? row.margin : -60
        width: heading.x + heading.implicitWidth + 36
        height: 66
        radius: 24
        look: Theme.surface.panel.filled(Qt.lighter(colours.background, 1.06), colours.background).edged(Theme.faded(Theme.colour.cream, 0.4), Theme.faded(Theme.colour.cream, 0.14)).flat()

        GameText {
            id: heading
            x: row.isWide ? 36 : 60 + row.margin
            anchors.verticalCenter: parent.verticalCenter
            text: row.text
            look: Theme.type.figure
            size: 36
            color: parent.colours.foreground
        }
    }

    Button {
        visible: row.allText !== ""
        anchors {
            right: parent.right
            rightMargin: row.margin - 12
        }
        y: -15
        width: more.width + 24
        height: 96
        opacity: pressed ? 0.6 : 1
        onClicked: row.allChosen()

        Row {
            id: more
            anchors.centerIn: parent
            spacing: 9

            GameText {
                text: row.allText
                look: Theme.type.label
                color: Theme.colour.milk
            }
            Glyph {
                anchors.verticalCenter: parent.verticalCenter
                width: 38
                height: width
                name: "chevron"
                color: Theme.colour.milk
            }
        }
    }

    NestedHorizontalScrollRect {
        visible: row.isNear
        y: row.picturesY
        width: parent.width
        height: parent.height - y
        list: cards

        ListView {
            id: cards
            anchors.fill: parent
            interactive: false
            boundsBehavior: Flickable.StopAtBounds
            orientation: ListView.Horizontal
            leftMargin: row.margin
            rightMargin: row.margin
            spacing: 24
            cacheBuffer: 330 // the next card on each side
            model: row.isSingle ? [] : row.stories

            delegate: StoryCard {
                required property int index
                required property var modelData

                name: modelData.name
                tags: modelData.tags
                mark: modelData.mark || ""
                progress: modelData.progress
                art.banner: row.isNear ? modelData.banner : null
                art.title: row.isNear ? modelData.title : null
                onClicked: row.chosen(index)
            }
        }
    }

    Loader {
        active: row.isSingle
        x: row.margin
        y: row.picturesY
        width: parent.width - 2 * x
        sourceComponent: CatalogEntryView {
            story: row.stories[0]
            isNear: row.isNear
            hasProgress: true
            onClicked: row.chosen(0)
        }
    }
}
