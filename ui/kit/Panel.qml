import Platform
import Game

// Holds content, and keeps taps from what lies below.
Surface {
    radius: Theme.radius.card
    solid: true
    look: Theme.surface.panel
}
