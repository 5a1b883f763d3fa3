/*
 * Passes the operator's settings on to the song controls while a session runs, and refuses them
 * otherwise. Only the slide id, the strip's item and the seek position are checked here; other
 * values go on unread, for the song to judge. The methods are handed over detached from song, so
 * they can't rely on this.
 */
import { readId } from '../../../utils/read-id';
import { onAirOnly } from '../answers';
import type { PlaybackChannelPorts, PlaybackHandlers } from '../ports';

type SongHandlers = Pick<
  PlaybackHandlers,
  | 'tapSongStrip'
  | 'tapSongPad'
  | 'seekSong'
  | 'setSongGroup'
  | 'setSongStem'
  | 'takeSongMix'
  | 'setSongMaster'
  | 'setSongFullMixer'
  | 'setSongLyrics'
  | 'resetSongLive'
  | 'setSongCapo'
>;

/** The operator's controls of the song on air, which reads what they set. */
export function createSongControls({ session, song }: Pick<PlaybackChannelPorts, 'session' | 'song'>): SongHandlers {
  const onAir = onAirOnly(session);
  const ofSlide = (act: (slideId: string, value: unknown) => void) =>
    onAir((asked: unknown, value?: unknown) => {
      // An unreadable id drops the setting silently: the window still gets the answer of a request
      // that was carried out.
      const slideId = readId(asked);
      if (slideId !== null) act(slideId, value);
    });

  return {
    tapSongStrip: onAir((itemId: unknown) => {
      if (typeof itemId === 'string') song.tapStrip(itemId);
    }),
    tapSongPad: onAir(song.tapPad),
    seekSong: onAir((drawnSec: unknown) => {
      // The press is logged before its value is checked, so a seek that is then dropped leaves its
      // line too.
      session.logControl('seek');
      if (typeof drawnSec === 'number') song.seekDrawn(drawnSec);
    }),
    setSongGroup: ofSlide(song.setGroup),
    setSongStem: ofSlide(song.setStem),
    takeSongMix: ofSlide(song.takeStartingMix),
    setSongMaster: ofSlide(song.setMaster),
    setSongFullMixer: ofSlide(song.setFullMixer),
    setSongLyrics: ofSlide(song.setLyrics),
    resetSongLive: ofSlide(song.resetLive),
    setSongCapo: ofSlide(song.setCapo),
  };
}
