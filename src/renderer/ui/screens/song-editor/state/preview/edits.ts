import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import type { ArrangementContent } from '../../../../../../shared/songs/slide/song-slot';
import { sameList } from '../../../../../../shared/values/lists/same-list';
import { itemIdsOf, padOf } from '../../facts/preview/prepared-song';
import type { SongOnStage } from './song-on-stage';

/** Null when the edit can't be had as a slide. */
export type PrepareEdit = (edit: ArrangementContent) => Promise<PreparedSlide | null>;

/** The edit on its way to the stage: an open song takes it as soon as the hand rests. */
export interface Edits {
  /** Null before the first edit. */
  readonly latest: ArrangementContent | null;
  change(content: ArrangementContent): void;
  /** The latest one as it would play now. */
  prepare(): Promise<PreparedSlide | null>;
  /** Settles once the open song has taken all that was edited by then. */
  catchUp(): Promise<void>;
  catchUpAtRest(): void;
  /** Nobody waits for the hand to rest any more. */
  drop(): void;
}

/** A fader under the hand is heard once it rests, and not at each step. */
const EDIT_RESTS_MS = 150;

export function createEdits(song: SongOnStage, prepareEdit: PrepareEdit): Edits {
  const { getState } = song.state;
  let latest: ArrangementContent | null = null;
  /** Something has been edited since the song was prepared. */
  let isBehind = false;
  let taking: Promise<void> = Promise.resolve();
  let resting: ReturnType<typeof setTimeout> | undefined;

  async function prepare(): Promise<PreparedSlide | null> {
    isBehind = false;
    return latest && prepareEdit(latest).catch(() => null);
  }

  function catchUp(): Promise<void> {
    clearTimeout(resting);
    if (isBehind) taking = take();
    return taking;
  }

  async function take(): Promise<void> {
    const { engine } = song;
    const { status } = getState();
    if (!engine || status === 'off' || status === 'starting') return;
    const isWanted = song.ask();
    const next = await prepare();
    if (!next || !isWanted()) return;
    const before = song.slide;
    song.slide = next;
    const playing = engine.song.applyContent(next);
    const { download, display } = next.song ?? {};
    // The next play opens a mix that has landed meanwhile.
    if (download && download.mixes.hasFull !== before?.song?.download?.mixes.hasFull) {
      engine.song.takeMixes(download.fileId, download.mixes);
    }
    const isReordered = !sameList(itemIdsOf(before), itemIdsOf(next));
    song.set({ order: playing?.order ?? (isReordered ? null : getState().order), ...padOf(next) });
    song.readClock();
    keepPick(display?.linesPerPage === before?.song?.display.linesPerPage);
  }

  /** A picked page stays up through an edit, else its section's first one, for as long as the order holds that section. */
  function keepPick(isPagedAlike: boolean): void {
    const { pick, planSec } = getState();
    if (!pick) return;
    const items = song.slide?.song?.content?.arrangement.items ?? [];
    // A reset order has the same sections in rows of its own.
    const row =
      items.find(({ id }) => id === pick.itemId) ?? items.find(({ sectionId }) => sectionId === pick.sectionId);
    const kept = { ...pick, itemId: row?.id ?? null };
    const isRemoved = pick.itemId !== null && !row;
    if (!isRemoved && ((isPagedAlike && song.showPage(kept, pick.index)) || song.showPage(kept, 0))) return;
    song.seek(planSec);
    song.set({ pick: null });
  }

  return {
    get latest() {
      return latest;
    },
    change(content) {
      latest = content;
    },
    prepare,
    catchUp,
    catchUpAtRest() {
      isBehind = true;
      clearTimeout(resting);
      resting = setTimeout(() => void catchUp(), EDIT_RESTS_MS);
    },
    drop: () => clearTimeout(resting),
  };
}
