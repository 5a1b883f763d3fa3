/**
 * Where the presenter draws what belongs to the song on air. Each place reads the store by `usePlaybackStore` and acts by
 * `usePlayback`, and is empty without a song that this computer can play.
 */

/** The header's last line, in the seek bar's place: `selectSongStripShown` says when. */
export const SongStripPlace = () => null;

/** First in the sidebar. */
export const SongControlsPlace = () => null;

/** In the key and tempo panel of a song that plays on its own. */
export const SongMixerPlace = () => null;
export const SongDisplayPlace = () => null;

/** Under the volume, in the controls bar and while presenting. */
export const VocalLevelPlace = () => null;

/** Over the mini player in the Song Editor that is open on the song that plays. */
export const OnAirBarPlace = (_: { readonly slideId: string }) => null;
