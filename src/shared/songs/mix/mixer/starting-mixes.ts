import type { SongLiveMix } from '../../../playback/song-on-air';
import { AS_RECORDED } from '../../slide/simple-controls';
import type { ArrangementMix } from '../channels';
import type { MixedSong } from '../mix-files';
import { sameMix } from './heard-mix';

/** A mix to begin from: the recording without some of its groups. */
export interface StartingMix {
  readonly title: string;
  readonly mutes: readonly string[];
}

export const MIX_PRESETS: readonly StartingMix[] = [
  { title: 'Full', mutes: [] },
  { title: 'Instrumental', mutes: ['vocals'] },
  { title: 'Soft', mutes: ['drums', 'bass', 'electric', 'keyboard', 'other'] },
];

/** The master stays where it is. */
export function presetMix({ mutes }: StartingMix, { audio }: MixedSong, master: number): SongLiveMix {
  const muted = (audio.groups ?? []).filter(({ id }) => mutes.includes(id));
  return {
    groups: Object.fromEntries(muted.map(({ id }) => [id, { ...AS_RECORDED, muted: true }])),
    stems: {},
    master,
  };
}

/** Whether a mix is exactly that starting mix, at any master. */
export function matchesPreset(preset: StartingMix, mix: ArrangementMix, song: MixedSong): boolean {
  return sameMix(mix, presetMix(preset, song, mix.master ?? 1));
}
