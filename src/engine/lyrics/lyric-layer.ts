import type { LyricPage } from '../../shared/songs/lyrics/pages/section-pages';
import type { SongPackage } from '../../shared/songs/package/manifest';
import { sameList } from '../../shared/values/lists/same-list';
import type { EachFrame } from '../media/each-frame';
import { createStageElement, ensureStyles } from '../stack/stage-styles';
import { creditsFooter, creditsOpacity, type SongCredits } from './credits';
import { createScenePainter } from './draw-scene';
import { createFadeSlot } from './fade-slot';
import { type LyricScene, type LyricSource, type LyricView, lyricScene, shownChords } from './lyric-scene';
import lyricCss from './lyrics.css?raw';
import { createMusiciansPanel } from './panel/musicians-panel';
import { createMeasure } from './text/measure';

/** A song's words on the stage, over its background. */
export interface LyricLayer {
  /** Shows what the moment calls for. */
  draw(source: LyricSource): void;
  /** Shows a page in place of the play's; null returns to that. */
  pin(page: LyricPage | null): void;
  /** Draws on every display frame. */
  start(source: LyricSource): void;
  /** What is shown stays. */
  stop(): void;
  dispose(): void;
}

export interface LyricLayerOptions {
  /** The element that the layer fills. */
  readonly host: HTMLElement;
  /** In the key it is played in, under the capo, spelt for the customer. */
  readonly song: SongPackage;
  readonly view: LyricView;
  /** Null shows none. */
  readonly credits: SongCredits | null;
  readonly eachFrame: EachFrame;
}

/** Words fade in over three times as long: nobody sees that they are looked for no more often. */
const LOOK_EVERY_MS = 45;

/** The face of all that the layer draws. */
const FACE = '600 1em Inter';

export function createLyricLayer({ host, song, view, credits, eachFrame }: LyricLayerOptions): LyricLayer {
  const page = host.ownerDocument;
  ensureStyles(page, 'qx-lyric-style', lyricCss);
  const chords = shownChords(song, view);
  const layer = createStageElement(page, 'qx-lyric-layer');
  layer.dataset.chords = chords;
  const words = createStageElement(page, 'qx-lyric-slot');
  const cueLane = createStageElement(page, 'qx-lyric-slot qx-lyric-cue-lane');
  layer.append(words, ...(credits ? [creditsFooter(page, song, credits)] : []), cueLane);
  host.append(layer);

  const measure = createMeasure(layer);
  const createPaint = () => createScenePainter({ page, song, chords, linesPerPage: view.linesPerPage, measure });
  let paint = createPaint();
  const slots = { main: createFadeSlot(words), top: createFadeSlot(words), cue: createFadeSlot(cueLane) };
  const panel =
    chords === 'corner'
      ? createMusiciansPanel({ layer, song, measure, linesPerPage: view.linesPerPage }, view.musiciansView)
      : null;

  /** What each slot shows, by a key; none before the first drawing, and after a pin was set or let go. */
  let shown: Partial<Record<keyof typeof slots, string>> = {};
  let creditsShown = Number.NaN;
  let last: LyricSource | null = null;
  let pinned: LyricPage | null = null;
  let stopFrames: () => void = () => undefined;

  function show(slot: keyof typeof slots, key: string, draw: () => HTMLElement | null) {
    if (shown[slot] === key) return;
    // A layer takes the place of another one, whose words were up already.
    const atOnce = last === null;
    shown[slot] = key;
    slots[slot].show(draw(), { atOnce });
  }

  function draw(source: LyricSource) {
    const scene = lyricScene(song, source, view, pinned);
    show('main', mainKey(scene.main), () => paint.main(scene.main));
    show('top', scene.top?.id ?? '', () => paint.top(scene.top));
    show('cue', cueKey(scene.cue), () => paint.cue(scene.cue));
    if (scene.panel) panel?.draw(scene.panel, source, pinned);
    else panel?.clear();
    const { planSec, planDurationSec } = source.position;
    const opacity = credits && scene.credits ? creditsOpacity(planSec, planDurationSec) : 0;
    if (opacity !== creditsShown) layer.style.setProperty('--credits', opacity.toFixed(3));
    creditsShown = opacity;
    last = source;
  }

  function stop() {
    stopFrames();
    stopFrames = () => undefined;
  }

  /** Words measured in another face have the wrong size. */
  async function drawInFace() {
    if (page.fonts.check(FACE)) return;
    await Promise.allSettled([page.fonts.load(FACE)]);
    if (!layer.isConnected) return;
    const source = last;
    paint = createPaint();
    shown = {};
    last = null;
    panel?.clear();
    if (source) draw(source);
  }
  void drawInFace();

  return {
    draw,
    pin(next) {
      if (samePage(pinned, next)) return;
      pinned = next;
      delete shown.main;
      if (last) draw(last);
    },
    start(source) {
      stop();
      draw(source);
      let drawnMs = 0;
      stopFrames = eachFrame((elapsedMs) => {
        const isMoving = panel !== null || (creditsShown > 0 && creditsShown < 1);
        if (isMoving || elapsedMs - drawnMs >= LOOK_EVERY_MS) {
          draw(source);
          drawnMs = elapsedMs;
        }
        return true;
      });
    },
    stop,
    dispose() {
      stop();
      layer.remove();
    },
  };
}

function mainKey(main: LyricScene['main']): string {
  return main === 'title' ? 'title:' : (main?.id ?? '');
}

function cueKey(cue: LyricScene['cue']): string {
  return cue === null || cue === 'pad' ? (cue ?? '') : `${cue.sectionId}:${cue.lineIndex}`;
}

function samePage(a: LyricPage | null, b: LyricPage | null): boolean {
  return a === b || (a !== null && b !== null && a.id === b.id && sameList(a.lineIndices, b.lineIndices));
}
