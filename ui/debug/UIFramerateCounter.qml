import Platform
import Game

UIFramerateCounterBehaviour {
    x: 24
    y: 12
    width: 90
    height: 42
    _uiText: figure

    GameText {
        id: figure
        look: Theme.type.caption
        color: Theme.colour.mint
    }
}
