import QtQuick
import Platform
import Game

// The lines of the tram's story look like its tickets.
StaticReplicaWidgetBehaviour {
    id: line

    objectName: "ReplicaWidget"
    anchors.fill: parent
    _canvasGroup: frame
    _currencyPanel: currencies

    LineFrame {
        id: frame
        hasFace: line.hasFace
        hangsAt: line.hangsAt
        risen: line.risen
        grown: line.grown
        plate: Math.max(66, -currencies.y)

        Ticket {
            replica: line
            room: frame.room
            words: 132
        }

        Ticket {
            replica: line
            room: frame.room
            words: 192
        }

        Ticket {
            replica: line
            room: frame.room
            words: 252
        }

        Ticket {
            replica: line
            room: frame.room
            words: 372
            _isMaxSize: true
        }
    }

    LineBalances {
        id: currencies
        parent: frame.balances
        side: line.side
        plateWidth: line.speaker === "" ? 0 : (shortPlate.visible ? shortPlate : longPlate).breadth
    }

    Plate {
        id: shortPlate
        letters: 270
    }

    Plate {
        id: longPlate
        letters: 600
        _isMaxSize: true
    }

    // A ticket with room for so many words, and below it the answers.
    component Ticket: ReplicaContainerOption {
        id: ticket

        required property ReplicaWidgetBehaviour replica
        required property real words // their height
        required property real room // for everything

        width: parent.width
        height: column.height
        _text: phrase
        _speakerContainer: speaker
        _choosesContainer: choices
        _triangle: tip
        _triangleLeftPos: Qt.point(width / 2 - 108, 0)
        _triangleRightPos: Qt.point(108 - width / 2, 0)

        Column {
            id: column
            width: parent.width

            Surface {
                id: box
                width: parent.width
                height: view.y + view.height + 60
                radius: Theme.radius.chip
                look: Theme.surface.tram

                // The holes along which the ticket is torn off.
                Column {
                    x: 18
                    anchors.verticalCenter: parent.verticalCenter
                    spacing: 12

                    Repeater {
                        model: Math.max(0, Math.floor((box.height - 36) / 21))

                        Rectangle {
                            width: 9
                            height: width
                            radius: width / 2
                            color: Theme.faded(Theme.colour.night0, 0.6)
                        }
                    }
                }

                Pages {
                    id: view
                    objectName: "words"
                    x: 48
                    y: ticket.replica.speaker !== "" ? 60 : 42
                    width: parent.width - 60 // with its bar in the margin
                    room: Math.max(ticket.replica.fontSize * 4.2, ticket.room - y - 60 - gap.height - choices.height)
                    turns: ticket.replica.isComplete

                    RevealedText {
                        id: phrase
                        objectName: "phrase"
                        width: parent.width - 36
                        height: Math.max(ticket.words, implicitHeight)
                        look: Theme.type.read
                        size: ticket.replica.fontSize
                        color: Theme.colour.cream
                        alignment: ticket.replica.speaker === "" ? Qt.AlignHCenter : Qt.AlignLeft
                    }
                }

                Item {
                    id: speaker
                    y: -30
                    width: parent.width
                    height: 66

                    RectNode {
                        id: tip
                        anchorMin: Qt.point(0.5, 1)
                        anchorMax: Qt.point(0.5, 1)
                        pivot: Qt.point(0.5, 0.25)
                        width: 54
                        height: 27

                        Glyph {
                            anchors.fill: parent
                            name: "tail"
                        }
                    }
                }

                GoOnSign {
                    visible: ticket.replica.isComplete && ticket.replica.leadsOn
                    anchors {
                        right: parent.right
                        bottom: parent.bottom
                        rightMargin: 36
                        bottomMargin: 24
                    }
                }
            }

            LineGap {
                id: gap
                width: parent.width
                isTimed: ticket.replica.isTimed
                timePassed: ticket.replica.timePassed
                hasAnswers: choices.children.length > 0
            }

            Column {
                id: choices
                width: parent.width
                spacing: 18
            }
        }
    }

    // The speaker's name, on a plate like the enamel sign of a stop.
    component Plate: CentrePlateContainerOption {
        id: option

        property real letters // the room for them
        readonly property real breadth: letters + (isCentred ? 108 : 60) // with its screws

        width: parent.width
        height: 66
        _text: name
        _plate: plate
        _plateLeftPos: Qt.point(42 + (plate.width - width) / 2, 0)
        _plateRightPos: Qt.point((width - plate.width) / 2 - 42, 0)

        RectNode {
            id: plate
            width: option.breadth
            height: parent.height

            Surface {
                anchors.fill: parent
                radius: Theme.radius.chip
                look: Theme.surface.porcelain
            }

            // In the middle it is screwed on at both ends.
            Repeater {
                model: option.isCentred ? [18, plate.width - 36] : []

                Rectangle {
                    required property real modelData

                    x: modelData
                    y: (plate.height - height) / 2
                    width: 18
                    height: width
                    radius: width / 2
                    color: Theme.colour.dust
                    border.color: Theme.colour.porcelainInk
                    border.width: 3

                    Rectangle {
                        anchors.centerIn: parent
                        width: 12
                        height: 3
                        rotation: -30
                        color: Theme.colour.porcelainInk
                    }
                }
            }

            // Only measures: the longest names are shortened.
            RevealedText {
                id: name
                visible: false
                anchors.centerIn: parent
                width: option.letters
                height: 54
                look: Theme.type.button
                size: 36
            }

            GameText {
                anchors.centerIn: parent
                width: option.letters
                text: name.text
                look: Theme.type.button
                size: 36
                color: Theme.colour.porcelainInk
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }
        }
    }
}
