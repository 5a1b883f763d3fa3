import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { PlaybackChannelPorts } from '../ports';

/** Songs that play or show outside a queue, as one would hold them: their pads are in their own key. */
export interface QueuedSongs {
  /** A slide of another kind stays as it is. */
  asQueued(slide: PreparedSlide): PreparedSlide;
  /** Has the song's pad downloaded when this computer lacks it. */
  askForPad(slide: PreparedSlide): void;
}

export function createQueuedSongs({
  asQueued,
  songPadMissing,
}: Pick<PlaybackChannelPorts, 'asQueued' | 'songPadMissing'>): QueuedSongs {
  return {
    asQueued: (slide) => (slide.song ? asQueued(slide) : slide),
    askForPad({ song }) {
      if (song && song.padUrl === null && song.padKey !== null) songPadMissing(song.padKey);
    },
  };
}
