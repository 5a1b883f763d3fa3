import { isDiskFull } from '../../../shared/files/disk-full';
import type { SongSaveChoice, SongSaveOutcome, SongSaveRefusal } from '../../../shared/ipc/songs';
import { type Log, reasonOf } from '../../../shared/log';
import { ownMember, recordOf } from '../../../shared/values/json';

/** Which Song Editor saves, and what: a slide, a saved arrangement, or a new arrangement of a song. */
export interface SavingEditor {
  readonly editor: 'slide' | 'arrangement' | 'newArrangement';
  readonly id: string;
}

/** By the message of the failure. */
const REFUSALS: Readonly<Record<string, SongSaveRefusal>> = {
  'on-air': 'revertOnAir',
  'arrangement-not-found': 'arrangementGone',
  'not-found': 'arrangementGone',
  'not-a-song-slide': 'notASongSlide',
  'not-downloaded': 'notDownloaded',
  'empty-name': 'noName',
  'a new arrangement needs a name': 'noName',
  unreadable: 'unreadable',
  'unreadable song edit': 'unreadable',
};

/** Runs a save of a Song Editor, which tells its operator why one was refused. What it sent is read inside `save` too. */
export function songSaveOutcome(log: Log, { editor, id }: SavingEditor, save: () => unknown): SongSaveOutcome {
  try {
    save();
    return { kind: 'saved' };
  } catch (failure) {
    const reason = reasonOf(failure);
    const refusal = ownMember(REFUSALS, reason) ?? (isDiskFull(failure) ? 'diskFull' : 'notStored');
    log.warn('songs.save.refused', { editor, id, refusal, reason });
    return { kind: 'refused', reason: refusal };
  }
}

/** Where a Save goes; this playlist, unless it says otherwise. */
export function saveChoiceOf(raw: unknown): SongSaveChoice {
  const { kind, name } = recordOf(raw);
  if (kind === 'updateSource' || kind === 'revertToSource') return { kind };
  if (kind !== 'saveAsNew') return { kind: 'thisPlaylist' };
  const trimmed = typeof name === 'string' ? name.trim() : '';
  if (trimmed === '') throw new Error('a new arrangement needs a name');
  return { kind, name: trimmed };
}
