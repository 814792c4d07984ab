import QtQuick
import Platform
import Game

StoryDetailsViewBehaviour {
    id: details

    height: contents.height
    _storyStatsView: stats

    component Fact: Panel {
        id: fact

        property alias icon: glyph.name
        property alias about: about.text
        property alias value: value.text

        visible: value.text !== ""
        width: (facts.width - facts.spacing * (facts.shown - 1)) / facts.shown
        height: 108
        radius: Theme.radius.tile
        look: Theme.surface.panel.flat()

        Glyph {
            id: glyph
            x: 33
            anchors.verticalCenter: parent.verticalCenter
            width: 48
            height: width
            color: Theme.colour.milk
        }

        Column {
            x: 105
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - x - 24

            GameText {
                id: about
                width: parent.width
                size: 28
                color: Theme.colour.milk
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }

            GameText {
                id: value
                width: parent.width
                look: Theme.type.label
                size: 32
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }
        }
    }

    Column {
        id: contents
        width: parent.width
        spacing: 24

        GameText {
            visible: text !== ""
            width: parent.width
            text: details.description
            look: Theme.type.read
            size: 40
        }

        Row {
            id: facts

            readonly property int shown: Math.max(1, (translation.value !== "") + (release.value !== ""))

            visible: translation.value !== "" || release.value !== ""
            width: parent.width
            spacing: 24

            Fact {
                id: translation
                icon: "globe"
                about: Localisation.text("StoryPage.Translation")
                value: details.translation
            }

            Fact {
                id: release
                icon: details.isFinished ? "check" : "clock"
                about: Localisation.text("StoryPage.Story")
                value: details.releaseStatus
            }
        }

        Panel {
            visible: stats.stats.length > 0
            width: parent.width
            height: stats.height + 48
            look: Theme.surface.panel.flat()

            StoryStatsView {
                id: stats
                anchors.centerIn: parent
                width: parent.width - 48
                disc: 120
            }
        }
    }
}
