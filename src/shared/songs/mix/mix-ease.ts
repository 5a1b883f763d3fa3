/** How long the levels take to follow, at equal power, when a playing song is given a whole mix at once. */
export const MIX_EASE_SEC = 0.4;
