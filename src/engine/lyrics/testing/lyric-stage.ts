/*
 * Sets up a lyric layer in a host element of fixed size, for drawing a song at whichever plan
 * second is asked for. `lyricMoments` turns that second into a source, and `draw` hands it to the
 * layer.
 */
import type { LyricDisplay } from '../../../shared/songs/lyrics/lyric-choices';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { createEachFrame } from '../../media/each-frame';
import faces from '../../slide-faces.css?inline';
import { ensureStyles } from '../../stack/stage-styles';
import type { SongCredits } from '../credits';
import { createLyricLayer } from '../lyric-layer';
import type { LyricSource } from '../lyric-scene';
import { lyricMoments } from './lyric-moments';

export interface StageOptions extends Partial<LyricDisplay> {
  readonly song: SongPackage;
  /**
   * Section ids, which serve as item ids too: in an order that names a section twice, a search by
   * id stops at the first.
   */
  readonly order: readonly string[];
  readonly size?: readonly [width: number, height: number];
  readonly onCongregationScreen?: boolean;
  readonly credits?: SongCredits | null;
}

/** A song's words on a stage of their own, at any second of the order. */
export function openLyricStage({ song, order, size = [1280, 720], credits = null, ...view }: StageOptions) {
  ensureStyles(document, 'faces', faces);
  const host = document.createElement('div');
  Object.assign(host.style, { position: 'absolute', left: '0', top: '0' });
  resize(...size);
  // Replaces whatever the body held, so an earlier stage leaves the document.
  document.body.replaceChildren(host);
  const layer = createLyricLayer({
    host,
    song,
    view: { linesPerPage: 4, chords: 'off', musiciansView: 'pages', onCongregationScreen: false, ...view },
    credits,
    eachFrame: createEachFrame(window),
  });

  function resize(width: number, height: number) {
    Object.assign(host.style, { width: `${width}px`, height: `${height}px` });
  }

  const sourceAt = lyricMoments(song, order);
  return {
    host,
    layer,
    resize,
    sourceAt,
    // `changes` override the computed source, so `{ isHoldingPad: true }` shows a pad at that
    // second.
    draw: (planSec: number, changes?: Partial<LyricSource>) => layer.draw(sourceAt(planSec, changes)),
  };
}
