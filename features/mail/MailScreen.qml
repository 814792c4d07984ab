import QtQuick
import Platform
import Game

MailScreenBehaviour {
    id: screen

    objectName: "MailScreen"
    anchors.fill: parent
    name: UIScreen.Mail
    _list: list
    _content: letters

    CanvasGroup {
        anchors.fill: parent
        covers: true

        Ground {
            anchors.fill: parent
        }

        Flickable {
            id: list
            objectName: "letters"

            // An open letter stays in view while others close above it.
            function showOpenLetter() {
                const letter = screen.openLetter;
                if (!letter)
                    return;
                const room = height - bottomMargin;
                contentY = Math.max(-topMargin, Math.min(letter.y, Math.max(contentY, letter.y + letter.height - room)));
            }

            anchors {
                top: header.bottom
                bottom: parent.bottom
                horizontalCenter: parent.horizontalCenter
            }
            width: Theme.frame.maxContent
            contentHeight: letters.height
            topMargin: 12
            bottomMargin: 222 + Theme.space.s
            boundsBehavior: Flickable.StopAtBounds
            clip: true
            visible: !screen.isEmpty

            Connections {
                target: screen.openLetter
                function onYChanged() {
                    list.showOpenLetter();
                }
                function onHeightChanged() {
                    list.showOpenLetter();
                }
            }

            Column {
                id: letters
                x: Theme.frame.margin
                width: parent.width - 2 * x
            }
        }

        Column {
            visible: screen.isEmpty
            anchors.centerIn: parent
            spacing: 36

            Glyph {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 180
                height: width
                name: "mail"
                color: Theme.colour.dust
            }

            GameText {
                width: 744
                horizontalAlignment: Text.AlignHCenter
                text: Localisation.text(screen.hasNone ? "Mail.Empty" : "Mail.Away")
                look: Theme.type.read
                italic: true
                color: Theme.colour.milk
            }
        }

        ScreenHeader {
            id: header
            anchors.horizontalCenter: parent.horizontalCenter
            wayOutIcon: "close"
            title: Localisation.text("Menu.Mail")
            onClosed: screen.leave()
        }

        ControlScreen {
            name: UIScreen.Mail
            isShowTopBar: false
        }
    }
}
