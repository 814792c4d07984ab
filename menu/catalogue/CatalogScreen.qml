import QtQuick
import Platform
import Game

CatalogScreenBehaviour {
    id: screen

    readonly property real margin: Math.max(0, (width - Theme.frame.maxContent) / 2) + Theme.frame.margin
    property bool wasOpened: false // before that its pictures aren't needed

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
            field.clear();
            field.input.focus = false;
        }
    }

    CanvasGroup {
        id: group
        anchors.fill: parent
        onAlphaChanged: screen.wasOpened |= alpha > 0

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
                required property int index
                required story

                x: screen.margin
                width: screen.width - 2 * screen.margin
                isNear: screen.wasOpened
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

        GroundCover {
            width: parent.width
            height: (screen.isSearching ? 366 : 462) - 12
            groundHeight: parent.height
            fading: screen.isSearching ? height - field.y - field.height : 36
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
            onTypedChanged: screen.search(typed)
            input.onActiveFocusChanged: {
                if (!input.activeFocus)
                    return;
                input.selectAll();
                screen.startSearch();
            }

            RoundButton {
                objectName: "cancelSearch"
                BackKey.presses: true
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
