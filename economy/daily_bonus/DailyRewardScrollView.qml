import QtQuick
import Game

// A row of the calendar. It has as many cards as can be seen; one that leaves on one side comes back on the other as
// another day.
Item {
    id: row

    property real position: 0 // in the middle, in days
    property real step: 303   // from one day to the next
    property var days: []
    property int today
    property bool claimed: false
    property bool premium: false
    property bool locked: false

    readonly property int cards: 5

    signal clicked

    height: 306

    Repeater {
        model: row.cards

        DailyRewardItemView {
            required property int index
            readonly property real offset: day - row.position
            readonly property real seat: day - Math.max(1, row.position) // the first day never gets to the middle
            readonly property real near: Math.max(0, 1 - Math.abs(offset))

            day: index + row.cards * Math.round((row.position - index) / row.cards)
            visible: day >= 0 && day < row.days.length && Math.abs(seat) < 1.95
            x: (row.width - width) / 2 + seat * row.step
            nearness: near * near * (3 - 2 * near)
            rewards: visible ? row.days[day] : []
            today: row.today
            claimed: row.claimed
            premium: row.premium
            locked: row.locked
            onClicked: row.clicked()
        }
    }
}
