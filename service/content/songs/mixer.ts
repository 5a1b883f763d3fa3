/*
 * Describes a song's sound files for its manifest: the sums of the core tier, a stem for each part
 * the score uses, and the mixer groups they stand in. The file names given here are the ones
 * packages.ts later looks up among the members.
 */
import type { SongAudio } from '../../../src/shared/songs/package/manifest';
import type { Part } from './playing/band';
import { CUES, SUM_GAIN, SUMS } from './recording/record-song';
import { partsOf, type Song } from './score';

/**
 * Parts that share a group must share its title too, as the map of groups keeps one title for
 * each.
 */
const CHANNELS: Readonly<Record<Part, { label: string; group: string; title: string }>> = {
  lead: { label: 'Lead voice', group: 'vocals', title: 'Vocals' },
  choir: { label: 'Choir', group: 'vocals', title: 'Vocals' },
  piano: { label: 'Piano', group: 'piano', title: 'Piano' },
  guitar: { label: 'Acoustic guitar', group: 'acoustic', title: 'Acoustic Guitar' },
  strings: { label: 'Strings', group: 'strings', title: 'Strings' },
  organ: { label: 'Organ', group: 'keyboard', title: 'Keyboard' },
  pad: { label: 'Pad', group: 'pads', title: 'Pads' },
  bass: { label: 'Bass', group: 'bass', title: 'Bass' },
  drums: { label: 'Drums', group: 'drums', title: 'Drums' },
};

/** Which files a song has, and where each stands in the mixer. */
export function audioOf({ score }: Song): SongAudio {
  const parts = partsOf(score);
  // Lead and choir fall together into one group, which keeps the place of the first. Lead, choir
  // and drums give vocals 0, drums 1 and cues 2.
  const groups = new Map(parts.map((part) => [CHANNELS[part].group, CHANNELS[part].title])).set('cues', 'Cues');
  const roles = { 'sum-vocals': 'vocals', 'sum-drums': 'drums', 'sum-pitched': 'pitched' } as const;
  return {
    coreTier: (Object.keys(SUMS) as (keyof typeof SUMS)[]).map((file) => ({ file, role: roles[file] })),
    coreTierGain: SUM_GAIN,
    groups: [...groups].map(([id, title], order) => ({ id, title, order })),
    fullStems: [
      ...parts.map((part) => ({
        file: part,
        label: CHANNELS[part].label,
        group: CHANNELS[part].group,
        pitched: part !== 'drums',
        cueOnly: false,
      })),
      { file: CUES, label: 'Click and calls', group: 'cues', pitched: false, cueOnly: true },
    ],
  };
}
