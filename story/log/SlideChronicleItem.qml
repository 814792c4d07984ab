import QtQuick
import Platform
import Game

SlideChronicleItemBehaviour {
    id: row

    readonly property bool asked: options.length > 0

    implicitHeight: contents.height + 2 * contents.y
    speakerColour: Theme.colour.cream
    _text: words

    Surface {
        visible: row.asked
        x: Theme.frame.margin
        width: parent.width - 2 * x
        height: row.implicitHeight
        radius: Theme.radius.card
        look: Theme.surface.panel
    }

    Column {
        id: contents
        x: Theme.frame.margin + (row.asked ? 42 : 0)
        y: row.asked ? 27 : 0
        width: row.width - 2 * x
        spacing: 15

        RevealedText {
            id: words
            width: parent.width
            look: Theme.type.read
            size: 40
            color: Theme.colour.milk
        }

        Repeater {
            model: row.options

            Item {
                id: option

                required property int index
                required property string modelData
                readonly property bool taken: index === row.taken

                width: contents.width
                height: answer.height

                Ring {
                    x: 4
                    y: 14
                    width: 24
                    height: width
                    visible: option.taken
                    thickness: 0.3
                    color: Theme.colour.lamp
                }

                Rectangle {
                    x: 10
                    y: 20
                    width: 12
                    height: width
                    radius: 6
                    visible: !option.taken
                    color: Theme.colour.night4
                }

                RevealedText {
                    id: answer
                    x: 54
                    width: parent.width - x
                    look: option.taken ? Theme.type.label : Theme.type.body
                    size: 36
                    color: option.taken ? Theme.colour.lampLight : Theme.colour.dust
                    text: option.modelData
                }
            }
        }
    }
}
