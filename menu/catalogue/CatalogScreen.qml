import QtQuick
import Platform
import Game

CatalogScreenBehaviour {
    id: screen

    readonly property real margin: Math.max(0, (width - Theme.frame.maxContent) / 2) + Theme.frame.margin

    objectName: "CatalogScreen"
    _canvasGroup: group
    onTagChosen: list.toTop()
    onSearching: {
        if (isSearching)
            list.restingPlace = list.contentY;
        list.topMargin = isSearching ? 366 : 462;
        list.toTop();
        if (!isSearching) {
            list.contentY = list.restingPlace;
            field.input.text = "";
            field.input.focus = false;
        }
    }

    // A story of the catalogue: its picture, and beside it what it is about.
    component CatalogEntryView: Button {
        id: entry

        required property int index
        required property var story

        implicitHeight: 363

        PressBody {
            pressed: entry.pressed

            Surface {
                anchors.fill: parent
                radius: Theme.radius.card
                look: Theme.surface.panel
            }

            RoundedArt {
                x: 18
                y: 18
                width: 261
                height: parent.height - 2 * y
                radius: Theme.radius.tile

                StoryArt {
                    banner: entry.story ? entry.story.banner : undefined
                    faded: false
                }
            }

            Column {
                x: 309
                y: 30
                width: parent.width - x - 36
                spacing: 3

                GameText {
                    width: parent.width
                    text: entry.story ? entry.story.name : ""
                    look: Theme.type.heading
                    wrapMode: Text.NoWrap
                    elide: Text.ElideRight
                }

                GameText {
                    width: parent.width
                    text: entry.story ? entry.story.tags : ""
                    look: Theme.type.caption
                    color: Theme.colour.lamp
                    wrapMode: Text.NoWrap
                    elide: Text.ElideRight
                }

                GameText {
                    width: parent.width
                    text: entry.story ? entry.story.description : ""
                    size: 32
                    color: Theme.colour.milk
                    maximumLineCount: 4
                    elide: Text.ElideRight
                }
            }
        }
    }

    CanvasGroup {
        id: group
        anchors.fill: parent

        Ground {
            anchors.fill: parent
        }

        ListView {
            id: list

            property real restingPlace: -topMargin

            function toTop() {
                forceLayout();
                contentY = originY - topMargin;
            }

            objectName: "stories"
            anchors.fill: parent
            topMargin: 462
            bottomMargin: Theme.frame.safeBottom
            spacing: 24
            reuseItems: true
            model: screen.stories

            delegate: CatalogEntryView {
                x: screen.margin
                width: screen.width - 2 * screen.margin
                onClicked: screen.open(index)
            }
        }

        GameText {
            visible: list.count === 0
            anchors.horizontalCenter: parent.horizontalCenter
            y: 456
            width: screen.width - 2 * screen.margin
            horizontalAlignment: Text.AlignHCenter
            text: Localisation.text("Catalog.NothingFound")
            look: Theme.type.read
            italic: true
            color: Theme.colour.milk
        }

        SafeEdges {
            id: edges
        }

        // The ground goes on over what is scrolled up.
        Item {
            y: -edges.above
            width: parent.width
            height: (screen.isSearching ? 366 : 462) - 24 + edges.above
            clip: true

            Ground {
                width: screen.width
                height: screen.height + edges.above + edges.below
            }

            MouseArea {
                anchors.fill: parent
            }
        }

        ScreenHeader {
            anchors.horizontalCenter: parent.horizontalCenter
            title: Localisation.text("Catalog.Title")
            onClosed: screen.back()
        }

        TextField {
            id: field
            objectName: "search"
            x: screen.margin
            y: 216
            width: screen.width - 2 * screen.margin
            icon: "search"
            hint: Localisation.text("Catalog.SearchHint")
            input.anchors.rightMargin: 120
            onTextChanged: screen.search(text)
            input.onActiveFocusChanged: {
                if (!input.activeFocus)
                    return;
                input.selectAll();
                screen.startSearch();
            }

            RoundButton {
                objectName: "cancelSearch"
                visible: screen.isSearching
                anchors {
                    right: parent.right
                    rightMargin: 12
                    verticalCenter: parent.verticalCenter
                }
                icon: "close"
                onClicked: screen.endSearch()
            }
        }

        ListView {
            visible: !screen.isSearching
            y: 348
            width: parent.width
            height: 96
            orientation: ListView.Horizontal
            leftMargin: screen.margin
            rightMargin: screen.margin
            spacing: 15
            model: screen.tags

            delegate: CatalogItemView {
                required property int index
                required property string modelData

                title: modelData
                anchors.verticalCenter: parent ? parent.verticalCenter : undefined
                current: index === screen.currentTag
                onClicked: screen.selectTag(index)
            }
        }
    }
}
