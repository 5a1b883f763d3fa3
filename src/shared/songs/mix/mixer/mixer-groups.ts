import { mixerGroups } from '../../package/stem-groups';
import { VOCAL_GROUP_ID } from '../../slide/simple-controls';
import { type MixedSong, playedStems } from '../mix-files';

/** A group as a mixer draws it. */
export interface MixerGroup {
  readonly id: string;
  readonly name: string;
  readonly stems: readonly MixerStem[];
}

export interface MixerStem {
  readonly file: string;
  readonly label: string;
}

/** What the Full mix has a fader for. */
export function fullMixerGroups(song: MixedSong): MixerGroup[] {
  const stems = playedStems(song);
  return mixerGroups(song).map(({ id, name }) => ({
    id,
    name,
    stems: stems.filter(({ group }) => group === id).map(({ file, label }) => ({ file, label })),
  }));
}

/** The Simple mix has one for the vocals; null when nothing is sung. */
export function simpleMixerGroup(song: MixedSong): MixerGroup | null {
  const declared = mixerGroups(song).find(({ id }) => id === VOCAL_GROUP_ID);
  const isSung = declared !== undefined || song.audio.coreTier.some(({ role }) => role === 'vocals');
  return isSung ? { id: VOCAL_GROUP_ID, name: declared?.name ?? 'Vocals', stems: [] } : null;
}
