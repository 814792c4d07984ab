import Tests

StandInWidget {}
