import type { DecidedOrder } from '../../../../../../engine/slide-engine/operator/song-up-now';
import type { SlideEngine } from '../../../../../../engine/slide-engine/slide-engine';
import { reasonOf } from '../../../../../../shared/log';
import type { PreviewGate } from '../../../../window/previews/preview-gate';
import { latest } from '../../../../window/tools/latest';
import { pagedSong } from '../../facts/preview/prepared-song';
import { type PickedRow, rowStartSec } from '../../facts/preview/shown-page';
import type { Edits } from './edits';
import type { Opening } from './opening';
import type { SongOnStage } from './song-on-stage';

/** The operator's presses on the song. */
export interface Playing {
  playPause(): Promise<void>;
  /** Lets a pad that holds go into the song. */
  continueSong(): void;
  tapItem(itemId: string): void;
  tapPad(): void;
  /** To a second of the edit's own order. */
  seekTo(planSec: number): void;
  /** At rest a row shows its first page; while the song plays, a row of the order is played from. */
  pickRow(row: PickedRow): void;
}

export function createPlaying(
  song: SongOnStage,
  edits: Pick<Edits, 'catchUp'>,
  opening: Opening,
  gate: Pick<PreviewGate, 'request'>,
): Playing & { pause(): void } {
  const { getState } = song.state;
  /** A press that has to open the song first: whatever pauses meanwhile takes it back. */
  const press = latest();

  async function play(): Promise<void> {
    const isPressed = press();
    await opening.show();
    // Only a play opens another mix: without it, what was muted just now may be heard.
    await edits.catchUp();
    const { engine } = song;
    if (!engine || !isPressed() || getState().status !== 'paused') return;
    song.turn('playing', { pick: null });
    try {
      await engine.play();
    } catch (failure) {
      if (song.engine === engine) opening.fail(reasonOf(failure));
    }
  }

  function pause(): void {
    press.close();
    if (getState().status !== 'playing') return;
    song.engine?.pause();
    song.turn('paused');
    song.readClock();
  }

  function tap(decide: (controls: SlideEngine['song']) => DecidedOrder | null): void {
    const { engine } = song;
    if (!engine || !opening.mayPlay || getState().status === 'starting') return;
    const decided = decide(engine.song);
    if (decided) song.set({ order: decided.order });
  }

  /** In the edit's own order: what taps have made of it is forgotten. */
  function seekOwn(planSec: number | null): void {
    const { engine, slide } = song;
    const items = slide?.song?.content?.arrangement.items;
    if (!engine || !slide || !items || planSec === null || !Number.isFinite(planSec)) return;
    if (getState().order) engine.song.setOrder(slide.id, { items, origins: {} });
    song.seek(planSec);
    song.set({ order: null, pick: null });
    song.readClock();
  }

  return {
    pause,
    async playPause() {
      if (getState().status === 'playing') pause();
      else if (opening.mayPlay && (await gate.request()) && opening.mayPlay) await play();
    },
    continueSong() {
      if (opening.mayPlay) song.engine?.song.releasePad();
    },
    tapItem: (itemId) => tap((controls) => controls.tapStrip(itemId)),
    tapPad() {
      if (getState().padAvailable) tap((controls) => controls.tapPad());
    },
    seekTo(planSec) {
      const { status } = getState();
      if (opening.mayPlay && (status === 'playing' || status === 'paused')) seekOwn(planSec);
    },
    pickRow({ from, sectionId, itemId }) {
      const items = song.slide?.song?.content?.arrangement.items ?? [];
      if (getState().status !== 'playing') {
        const first = items.find((item) => item.sectionId === sectionId)?.id ?? null;
        song.showPage({ from, sectionId, itemId: itemId ?? first }, 0);
      } else if (from === 'arrangement' && itemId) {
        const own = pagedSong(song.slide, null);
        seekOwn(own && rowStartSec(own, itemId));
      }
    },
  };
}
