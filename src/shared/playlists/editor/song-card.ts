import { backgroundKind } from '../../songs/look/background-words';
import type { Wording } from '../../words/wording';
import type { SongSlideView } from '../playlist-rows';

/** A fact about a slide: a glyph and a word. A warning asks for the operator. */
export interface FactPill {
  readonly icon: string | null;
  readonly text: string;
  readonly warning?: true;
  /** Names what the fact is about, for whoever has to find it. */
  readonly className?: string;
}

/** The words over a song's poster. */
export interface PosterText {
  readonly title: string;
  readonly author: string | null;
  readonly ccli: string | null;
  readonly copyright: string | null;
}

/** How a song slide looks, whoever draws it. */
export interface SongCardDisplay {
  readonly posterUrl: string | null;
  readonly fill: string | null;
  readonly posterText: PosterText | null;
  /** The song isn't on this computer. */
  readonly missing: boolean;
  readonly pills: readonly FactPill[];
}

/** `look` is how the song's background is drawn: a still, or a colour. */
export function songCardDisplay(
  song: SongSlideView,
  look: { readonly posterUrl: string | null; readonly fill: string | null },
): SongCardDisplay {
  const missing = song.title === null;
  // A song that has gone is remembered by the poster it had, which carries its own words.
  const keptPoster = missing && !song.background ? (song.keepsake?.posterUrl ?? null) : null;
  return {
    ...(keptPoster ? { posterUrl: keptPoster, fill: null } : look),
    posterText: keptPoster ? null : posterText(song),
    missing,
    pills: [...(missing ? [] : [backgroundKind(song.background)]), ...songNotices(song)],
  };
}

function posterText({ title, keepsake, author, ccli, copyright }: SongSlideView): PosterText | null {
  if (title !== null) return { title, author, ccli, copyright };
  return keepsake?.title ? { title: keepsake.title, author: null, ccli: null, copyright: null } : null;
}

function songNotices({ needsReview, newerArrangement, fullMixAsked, fullMixHere }: SongSlideView): FactPill[] {
  const pills: FactPill[] = [];
  if (needsReview) pills.push({ icon: 'triangle-exclamation', text: 'Review', warning: true });
  else if (newerArrangement) pills.push({ icon: 'rotate', text: 'Updated arrangement', warning: true });
  if (fullMixAsked && !fullMixHere) pills.push({ icon: 'circle-info', text: 'Simple mix', warning: true });
  return pills;
}

/** The arrangement that a song slide plays. */
export const songArrangementTitle = ({ arrangementName: name }: SongSlideView): Wording =>
  name === null ? { copy: 'Custom arrangement' } : { name };
