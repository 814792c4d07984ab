import Game

BaseInfoPopupWidget {
    box.radius: Theme.radius.chip
    box.look: Theme.surface.tram
}
