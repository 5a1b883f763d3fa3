import { type JsonRecord, nonEmptyString, recordOf } from '../../../values/json';
import { isOverlay, isPackageBedConfig } from '../../slideshow/settings';

/**
 * Whether a slideshow's stored settings may differ from its document's own, `slots`, at a dotted path: there, other
 * writers leave what no slot expresses.
 */
export function maySettingDiffer(path: string, slots: unknown, stored: unknown): boolean {
  const isUnder = (entry: string) => path === entry || path.startsWith(`${entry}.`);
  if (isUnder('text')) return !isOverlay(recordOf(slots).text) && !isOverlay(recordOf(stored).text);
  const { visual, audio } = recordOf(recordOf(slots).background);
  const own = { visual: recordOf(visual), audio: recordOf(audio) };
  return Object.entries(LEFTOVERS).some(([entry, mayStay]) => isUnder(entry) && mayStay(own));
}

/** The two halves of the document's own background. */
interface Background {
  visual: JsonRecord;
  audio: JsonRecord;
}

/** What removed parts leave behind, by the path it lies at or under, and when it may stay. */
const LEFTOVERS: Record<string, (own: Background) => boolean> = {
  'background.visual.fit': ({ visual }) => visual.type === 'none',
  'background.audio.pool': ({ audio }) => !isPackageBedConfig(audio),
  'background.audio.crossfade_seconds': ({ audio }) => !isPackageBedConfig(audio),
  'background.audio.volume': ({ audio }) => !isPackageBedConfig(audio) && !nonEmptyString(audio.file_id),
};
