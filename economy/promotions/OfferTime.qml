import Game

// How long something is still there.
Chip {
    property string time

    visible: time !== ""
    implicitHeight: 54
    color: Theme.colour.night0
    icon: "clock"
    text: Localisation.text("Offer.TimeLeft", time)
}
