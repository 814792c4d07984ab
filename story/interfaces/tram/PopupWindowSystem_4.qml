import Game

TramNotice {}
