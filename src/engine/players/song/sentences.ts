/** Why a song can't be heard, told to the operator. */
export const NOT_DOWNLOADED = 'This song is not downloaded on this computer.';
export const UNPLAYABLE = 'This song could not be played.';
