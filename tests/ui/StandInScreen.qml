import Tests

StandInScreen {}
