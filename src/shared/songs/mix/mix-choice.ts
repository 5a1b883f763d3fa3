import type { SongMix, SongMixes } from '../../playback/song-on-air';
import type { SongDownloads } from '../../settings/song-downloads';
import { VOCAL_GROUP_ID } from '../slide/simple-controls';
import { type ArrangementMix, levelsDiffer } from './channels';
import { stemLevels } from './levels';
import { hasFullMix, hasSimpleMix, type MixedSong } from './mix-files';

/** The mix that a play starts on. It is worked out anew for each play and never changes during one. */
export interface MixChoice {
  readonly mix: SongMix;
  /** The song or its arrangement asks for it, and not only this computer's setting. */
  readonly required: boolean;
}

/** A switch that was turned wins over the levels: turned off, the Simple mix plays them as well as it can. */
export function choice(mix: ArrangementMix, song: MixedSong, downloads: SongDownloads | null): MixChoice {
  if (!hasSimpleMix(song)) return { mix: 'full', required: true };
  if (!hasFullMix(song)) return { mix: 'simple', required: true };
  if (mix.fullMixer !== undefined) return { mix: mix.fullMixer ? 'full' : 'simple', required: true };
  if (needed(mix, song) === 'full') return { mix: 'full', required: true };
  return { mix: downloads === 'full' ? 'full' : 'simple', required: false };
}

/** The mix that plays an arrangement as saved: the Simple mix can move the vocals as a whole, and nothing else. */
export function needed(mix: ArrangementMix, song: MixedSong): SongMix {
  if (!hasSimpleMix(song)) return 'full';
  if (!hasFullMix(song)) return 'simple';
  const levels = stemLevels(mix, song);
  const lead = levels.find(({ group }) => group === VOCAL_GROUP_ID);
  const fits = levels.every(
    ({ group, level }) => !levelsDiffer(level, lead && group === VOCAL_GROUP_ID ? lead.level : 1),
  );
  return fits ? 'simple' : 'full';
}

/** The mix to open of those whole on this computer: the other one stands in; null when there is neither. */
export function toPlay({ mix }: MixChoice, { hasSimple, hasFull }: SongMixes): SongMix | null {
  if (hasSimple && hasFull) return mix;
  if (hasSimple) return 'simple';
  return hasFull ? 'full' : null;
}

/** Whether the song plays its Simple mix only until the Full mix that it asks for is here. */
export function lacksAskedFullMix({ mix, required }: MixChoice, { hasSimple, hasFull }: SongMixes): boolean {
  return mix === 'full' && required && hasSimple && !hasFull;
}
