import Platform
import Game

// A text whose links can be tapped. A finger is larger than a word: it meets the nearest link above or below.
GameText {
    id: words

    Button {
        readonly property real reach: 48

        anchors.fill: parent
        anchors.bottomMargin: -reach
        onClicked: {
            for (let away = 0; away <= reach; away += 8)
                for (const y of [pressedAt.y - away, pressedAt.y + away]) {
                    const link = words.linkAt(pressedAt.x, y);
                    if (link !== "")
                        return words.linkActivated(link);
                }
        }
    }
}
