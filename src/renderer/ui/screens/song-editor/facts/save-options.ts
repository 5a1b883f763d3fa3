/*
 * Turns what is being edited into the ways to save it and into the sentences said around that. A
 * sentence stays a list of parts until `written` joins it, so that our own words can be respelled
 * while a name passes through untouched. The options depend on the target's kind and, for a slide,
 * on whether it follows an arrangement with a name. Their order matters, as the first one starts
 * out chosen.
 */
import type { SongEditorTarget, SongSaveChoice } from '../../../../../shared/ipc/songs';
import type { Wording } from '../../../../../shared/words/wording';

/** Our own words round a name, which nobody respells. */
export type Sentence = readonly Wording[];

/**
 * Parts are joined with nothing between them, so spaces and quotes must stand in the copy: 'Update
 * “', the name Quiet and '”' become Update “Quiet”, with `spell` run on the first and last part
 * alone.
 */
export const written = (sentence: Sentence, spell: (copy: string) => string): string =>
  sentence.map((part) => ('copy' in part ? spell(part.copy) : part.name)).join('');

export interface SaveOption {
  readonly kind: Exclude<SongSaveChoice['kind'], 'revertToSource'>;
  readonly icon: string;
  readonly title: Sentence;
  readonly detail: Sentence;
}

/** The ways to save. The first is chosen until the operator chooses. */
export function saveOptions(target: SongEditorTarget): readonly SaveOption[] {
  switch (target.kind) {
    case 'newArrangement':
      return [asNew(plain('Adds a new arrangement to this song.'))];
    case 'arrangement': {
      const { name } = target.arrangement;
      return [
        updating(name, 'Rewrites the saved arrangement. Playlists keep their copy.'),
        asNew(keeping(name, ' and adds a new one to this song.')),
      ];
    }
    case 'slide':
      // A followed arrangement without a name is handled like none at all: the options are then
      // those of a slide's own copy.
      return target.follows?.name ? followingSlide(target.follows.name) : ownCopy(target.cameFrom?.name);
  }
}

function followingSlide(name: string): readonly SaveOption[] {
  return [
    justHere(around('Only this slide changes. “', name, '” stays as it is.')),
    updating(name, 'Rewrites the saved arrangement. Other playlists keep their copy.'),
    asNew(keeping(name, ' and adds a new one to this song.')),
  ];
}

/**
 * With a name there are three options; without one, or with an empty one, updating drops out and
 * two remain.
 */
function ownCopy(cameFrom: string | undefined): readonly SaveOption[] {
  const rewrites =
    'Rewrites the saved arrangement this slide came from, and this slide follows it again. Other playlists keep their copy.';
  return [
    justHere(plain('Only this slide changes.')),
    ...(cameFrom ? [updating(cameFrom, rewrites)] : []),
    asNew(plain('Adds a new arrangement to this song, and this slide follows it.')),
  ];
}

/** The saved arrangement that a slide's own copy can go back to. */
export const revertsTo = (target: SongEditorTarget): string | null =>
  target.kind === 'slide' && !target.follows ? target.cameFrom?.name || null : null;

/** What is edited, beside the song's title; null when there is nothing to say. */
export function whatIsEdited(target: SongEditorTarget): Sentence | null {
  switch (target.kind) {
    case 'arrangement':
      return [{ name: target.arrangement.name }, { copy: ' · Saved arrangement' }];
    case 'newArrangement':
      return plain('New arrangement · As recorded');
    case 'slide':
      if (!target.follows) return plain('This playlist only');
      // Null where the followed arrangement has no name, since “This playlist only” would be
      // untrue of a slide that follows one.
      return target.follows.name ? around('From “', target.follows.name, '”') : null;
  }
}

export const revertTitle = (name: string): Sentence => around('Revert to “', name, '”?');

/** Asked before changes are lost. */
export const leaveMessage = (songTitle: string, duringService: boolean): Sentence =>
  around(
    "You've changed “",
    songTitle,
    duringService
      ? '”. Nothing has been heard or shown yet: save to apply your changes, or discard them.'
      : '”. Save to keep your changes, or discard them.',
  );

/**
 * The helpers from here on are constants, so they can be called only once the module has loaded;
 * the functions above use them inside their bodies alone.
 */
const plain = (copy: string): Sentence => [{ copy }];
export const around = (before: string, name: string, after: string): Sentence => [
  { copy: before },
  { name },
  { copy: after },
];
/**
 * The closing quote goes into the same part as `after`, so that `spell` gets “” and adds a new one
 * to this song.” in one piece.
 */
const keeping = (name: string, after: string) => around('Keeps “', name, `”${after}`);

const justHere = (detail: Sentence): SaveOption => ({
  kind: 'thisPlaylist',
  icon: 'circle-check',
  title: plain('Just this playlist'),
  detail,
});
const updating = (name: string, detail: string): SaveOption => ({
  kind: 'updateSource',
  icon: 'wave-square',
  title: around('Update “', name, '”'),
  detail: plain(detail),
});
const asNew = (detail: Sentence): SaveOption => ({
  kind: 'saveAsNew',
  icon: 'clone',
  title: plain('Save as a new arrangement'),
  detail,
});
