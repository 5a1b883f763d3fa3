import type { ChordMode, MusiciansView, PageSize } from '../../shared/songs/lyrics/lyric-choices';
import { chordsEnabled } from '../../shared/songs/lyrics/lyric-pages';
import { cue, type LineCue } from '../../shared/songs/lyrics/pages/line-cue';
import { chordsAtTop, showsTitle } from '../../shared/songs/lyrics/pages/opening';
import { isLeadingBack, type PadReturn, padHoldPage, pageAt } from '../../shared/songs/lyrics/pages/placed-page';
import type { LyricPage } from '../../shared/songs/lyrics/pages/section-pages';
import type { SongPackage } from '../../shared/songs/package/manifest';
import { type PlannedItem, type Position, plan } from '../../shared/songs/plan/song-plan';
import { rememberLast } from '../../shared/values/remember-last';

/** Where a song is: in the engine that sounds it, or by the clock of a window that shows it alone. */
export interface LyricSource {
  readonly position: Position;
  readonly arrangement: readonly PlannedItem[];
  /** Null while the recording's length is unknown. */
  readonly recordingEndSec: number | null;
  readonly isHoldingPad: boolean;
  /** How much of the song would have gone by since a pad took over; null while none holds or the song rests. */
  readonly padHeldSec: number | null;
  /** The item that the next pad follows, or the one holding. */
  readonly padAfterItemId: string | null;
  /** The music on its way back from a pad. */
  readonly padReturn: PadReturn | null;
}

/** How this play shows its words, and to whom. */
export interface LyricView {
  readonly linesPerPage: PageSize;
  readonly chords: ChordMode;
  readonly musiciansView: MusiciansView;
  /** The congregation sees no chords, and nothing that is meant for the operator. */
  readonly onCongregationScreen: boolean;
}

/** What stands on the stage at one moment of a song. */
export interface LyricScene {
  readonly main: LyricPage | 'title' | null;
  /** The page whose chords stand along the top. */
  readonly top: LyricPage | null;
  /** What comes up next; a pad stops the words. */
  readonly cue: LineCue | 'pad' | null;
  /** The order that the musicians' panel follows; null without a panel. */
  readonly panel: readonly PlannedItem[] | null;
  readonly credits: boolean;
}

const NOTHING: LyricScene = { main: null, top: null, cue: null, panel: null, credits: false };

/** `pinned` is a page that the Song Editor rests the song on. */
export function lyricScene(
  song: SongPackage,
  source: LyricSource,
  view: LyricView,
  pinned: LyricPage | null,
): LyricScene {
  const { position, recordingEndSec, padHeldSec, padReturn } = source;
  const { linesPerPage } = view;
  const chords = shownChords(song, view);
  // Chords alone are the congregation's page only where they stand above its words.
  const pageMain = (page: LyricPage | null) => (page?.isInstrumental && chords !== 'inline' ? null : page);

  if (source.isHoldingPad) {
    // Nobody knows yet which section follows.
    if (padHeldSec === null || pinned) return NOTHING;
    const page = padHoldPage(song, position.sectionId, padHeldSec, linesPerPage, recordingEndSec);
    return { ...NOTHING, main: pageMain(page) };
  }

  const order = lyricOrder(source);
  const panel = chords === 'corner' ? order : null;
  if (pinned) return { main: pageMain(pinned), top: null, cue: null, panel, credits: true };

  const page = pageAt(song, order, position, linesPerPage, recordingEndSec, padReturn);
  const isAtTop = chordsAtTop(position, page);
  const isTitle = !isLeadingBack(position, padReturn) && showsTitle(position, page);
  return {
    main: isTitle ? 'title' : isAtTop ? null : pageMain(page),
    top: isAtTop && chords === 'inline' ? page : null,
    cue: cueAt(song, source, order, view, chords),
    panel,
    credits: true,
  };
}

export function shownChords(song: SongPackage, { chords, onCongregationScreen }: LyricView): ChordMode {
  return onCongregationScreen || !chordsEnabled(song) ? 'off' : chords;
}

/** The order playing, up to the next pad: nothing past it is shown early. */
function lyricOrder({ arrangement, padAfterItemId }: LyricSource): readonly PlannedItem[] {
  return orderUpTo(arrangement, padAfterItemId);
}

const orderUpTo = rememberLast((arrangement: readonly PlannedItem[], itemId: string | null) => {
  const last = arrangement.findIndex(({ id }) => id === itemId);
  return last === -1 ? arrangement : arrangement.slice(0, last + 1);
});

function cueAt(
  song: SongPackage,
  { position, recordingEndSec, padAfterItemId }: LyricSource,
  order: readonly PlannedItem[],
  { linesPerPage, onCongregationScreen }: LyricView,
  chords: ChordMode,
): LyricScene['cue'] {
  const played = plan(song, order, recordingEndSec);
  const next = cue(song, played, position, { linesPerPage, cueingChords: chords === 'inline' });
  if (next || onCongregationScreen) return next;
  const last = played.entries.find(({ itemId }) => itemId === padAfterItemId);
  if (!last) return null;
  const leftSec = last.planStartSec + last.durationSec - position.planSec;
  return leftSec > 0 && leftSec <= song.display.cueDurationSec ? 'pad' : null;
}
