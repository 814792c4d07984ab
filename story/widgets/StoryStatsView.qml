import QtQuick
import Platform
import Game

// At most six side by side; more stand in further rows.
StoryStatsViewBehaviour {
    id: view

    readonly property int columns: Math.max(1, Math.min(6, stats.length))
    readonly property real cell: width / columns
    property real disc: Math.min(156, cell - 24)

    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin - 2 * 24
    implicitHeight: cells.height
    height: cells.height
    visible: stats.length > 0

    Grid {
        id: cells
        columns: view.columns
        rowSpacing: Theme.space.m

        Repeater {
            model: view.stats.length

            Item {
                id: meter

                required property int index
                readonly property var stat: view.stats[index]
                readonly property int figure: !stat ? 0 : view.isStatistic ? stat.points : stat.change

                width: view.cell
                height: name.y + name.height

                Saucer {
                    id: saucer
                    anchors.horizontalCenter: parent.horizontalCenter
                    implicitWidth: view.disc

                    Picture {
                        anchors.centerIn: parent
                        width: parent.width * 0.86
                        height: width
                        fillMode: Picture.Fit
                        mipmap: true
                        image: meter.stat.icon
                    }
                }

                Surface {
                    readonly property color tint: meter.figure > 0 ? Theme.colour.mint : Theme.colour.coral

                    visible: view.isStatistic ? view.isRead : meter.figure !== 0
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: saucer.height - height * 0.7
                    width: Math.max(69, points.width + 33)
                    height: 54
                    radius: height / 2
                    look: view.isStatistic ? Theme.surface.porcelain.flat() : Theme.surface.porcelain.filled(tint, tint).flat()

                    GameText {
                        id: points
                        anchors.centerIn: parent
                        text: (!view.isStatistic && meter.figure > 0 ? "+" : "") + Theme.figure(meter.figure)
                        look: Theme.type.figure
                        color: view.isStatistic ? Theme.colour.porcelainInk : Theme.colour.night0
                    }
                }

                FittingText {
                    id: name
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: saucer.height * 1.25
                    width: parent.width - Theme.space.xs
                    text: meter.stat.name
                    look: Theme.type.caption
                    letters: 25
                    least: 20
                    color: Theme.colour.milk
                    lineHeight: 0.9
                    maximumLineCount: 2
                    elide: Text.ElideRight
                }

                Button {
                    objectName: "stat" + meter.index
                    anchors.fill: parent
                    onClicked: view.ShowNamePopup(meter.stat.name)
                }
            }
        }
    }
}
