/*
 * Keeps the song editor's fixed wording and builds the two sentences that depend on state. A
 * refused save goes through `notSaved`, which looks up its reason in a table private to this
 * module. `stagedBanner` puts its line together from whether the edit has changes and what is on
 * air.
 */
import { SONG_EDITOR_COPY } from '../../../../shared/customer-copy/songs';
import type { SongSaveRefusal } from '../../../../shared/ipc/songs';

export const TALK_PAD = 'Talk pad';

/** What the editor says about saving, and about leaving without. */
export const EDITOR_COPY = {
  saveTitle: 'Save arrangement',
  nameTitle: 'Name this arrangement',
  saveQuestion: 'How do you want to save?',
  leaveTitle: 'Save your changes?',
  revertMessage: `${SONG_EDITOR_COPY.revertLoses}, along with any you haven't saved.`,
} as const;

/** In the place of the faders of a Full mix that isn't here. */
export const FADERS_COPY = {
  arriving: "Each instrument's fader appears when it has downloaded. Sections, key and tempo work now.",
  missing:
    "Each instrument's fader needs extra files this computer doesn't have. Sections, key and tempo work without them.",
} as const;

/**
 * Keyed by the whole `SongSaveRefusal` union, so a reason added there doesn't compile until it has
 * words here. Each text follows "Not saved. " and must read as a sentence of its own.
 */
const SAVE_REFUSALS: Readonly<Record<SongSaveRefusal, string>> = {
  revertOnAir: SONG_EDITOR_COPY.revertOnAir,
  arrangementGone: 'That arrangement no longer exists.',
  notASongSlide: "That slide isn't a multitrack song.",
  notDownloaded: "This song isn't downloaded on this computer.",
  noName: 'An arrangement needs a name.',
  unreadable: "This arrangement can't be read.",
  diskFull: 'The disk is full.',
  notStored: 'Try again, or cancel to leave everything as it was.',
};

export const notSaved = (reason: SongSaveRefusal): string => `Not saved. ${SAVE_REFUSALS[reason]}`;

/** While a service plays, whether it is this song or another slide. */
export function stagedBanner(changed: boolean, onAir: { readonly hasPlayed: boolean } | null): string {
  const playing = onAir ? 'Playing now' : 'Playlist playing';
  const changes = changed ? 'your changes' : 'changes';
  // Only an unchanged edit with `onAir` null gets "changes here"; unchanged with this song on air,
  // it is plain "changes".
  const where = changed || onAir ? changes : `${changes} here`;
  const locked = onAir?.hasPlayed ? ' Sections already played are locked.' : '';
  return `${playing} — ${where} aren't heard or shown until you save.${locked}`;
}
