import Platform
import Game

// The game's ordinary text. Titles, captions and figures take another look.
Label {
    look: Theme.type.body
    color: Theme.colour.cream
    wrapMode: Label.Wrap
}
