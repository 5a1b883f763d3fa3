import { recordedOrder, type SongSections } from '../arrangement/recorded-order';
import type { SlotArrangement, SlotChannel, SongSlideContent } from './song-slot';

/** What the simple controls of a song slide can move: its volume, vocal level, key and tempo. */
export interface SongSimpleChange {
  readonly master?: number | undefined;
  /** Moves the stored master in proportion; `master` wins over it. */
  readonly masterScale?: number | undefined;
  readonly vocalLevel?: number | undefined;
  readonly keyOffset?: number | undefined;
  readonly tempoPercent?: number | undefined;
}

export const VOCAL_GROUP_ID = 'vocals';

export const AS_RECORDED: SlotChannel = { level: 1, muted: false, soloed: false };

/** Whether the simple controls tell the whole of an arrangement: the recorded order, with only the vocals moved. */
export function fitsSimpleControls(arrangement: SlotArrangement, song: SongSections): boolean {
  const { items, groups, stems, fullMixer } = arrangement;
  const recorded = recordedOrder(song);
  return (
    fullMixer !== true &&
    items.length === recorded.length &&
    items.every(({ sectionId, padAfter }, index) => sectionId === recorded[index] && !padAfter) &&
    Object.values(stems).every(isRecorded) &&
    Object.entries(groups).every(([id, channel]) =>
      isRecorded(id === VOCAL_GROUP_ID ? { ...channel, level: 1 } : channel),
    )
  );
}

/** The content with only what the change names moved. Only the scaled master is held to a range. */
export function withSimpleChange(content: SongSlideContent, change: SongSimpleChange): SongSlideContent {
  const { arrangement } = content;
  const { vocalLevel } = change;
  const vocals = arrangement.groups[VOCAL_GROUP_ID] ?? AS_RECORDED;
  return {
    ...content,
    arrangement: {
      ...arrangement,
      groups:
        vocalLevel === undefined
          ? arrangement.groups
          : { ...arrangement.groups, [VOCAL_GROUP_ID]: { ...vocals, level: vocalLevel } },
      master: change.master ?? scaledMaster(arrangement.master, change.masterScale),
    },
    keyOffset: change.keyOffset ?? content.keyOffset,
    tempoPercent: change.tempoPercent ?? content.tempoPercent,
  };
}

/** Scaling never raises a master above as recorded, nor one that already is above it any further. */
function scaledMaster(master: number, scale: number | undefined): number {
  return scale === undefined ? master : Math.max(0, Math.min(master * scale, Math.max(1, master)));
}

function isRecorded({ level, muted, soloed }: SlotChannel): boolean {
  return level === 1 && !muted && !soloed;
}
