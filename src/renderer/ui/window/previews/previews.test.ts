/*
 * Runs the slide preview and the song preview on fake engines, which write the calls made to them
 * into one list of text lines. The tests read that list for order as much as for content: silence
 * before loading, closing last. One gate serves the whole file, so a test can stop a preview that
 * follows it just as another preview would. Timers are faked, and the song's fades are walked
 * through by moving the clock.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createEmitter } from '../../../../engine/players/emitter';
import type { EngineEvents } from '../../../../engine/slide-engine/engine-events';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import { createPreviewGate } from './preview-gate';
import { mergePreviewLevels, type PreviewLevels } from './preview-levels';
import type { PreviewStage } from './private-stage';
import { createSlidePreview } from './slide-preview';
import { createSongPreview, inlinePreviewWindow } from './song-preview';

/** Engines that tell what is asked of them, each under its number. */
function stages({ durationSec = 200 } = {}) {
  // Shared by the engines of one call, so a line's place also shows what happened between two
  // engines.
  const told: string[] = [];
  const engines: ReturnType<typeof createEmitter<EngineEvents>>[] = [];
  async function open(): Promise<PreviewStage> {
    const emitter = createEmitter<EngineEvents>();
    // `push` answers the new length: the first engine is number 1, and its emitter is
    // `engines[0]`.
    const number = engines.push(emitter);
    // `join` writes an undefined fact as nothing, which is why a song without a key offset leaves
    // a space at the end of its "loads" line.
    const tell = (what: string, ...facts: unknown[]) => void told.push([number, what, ...facts].join(' '));
    return {
      engine: {
        on: emitter.on,
        load: async (slide, occupancyId) => tell('loads', occupancyId, slide.keyOffset),
        play: async () => tell('plays'),
        seek: async (toSec) => tell('seeks', toSec),
        time: () => ({ kind: 'plan', currentSec: 0, durationSec }),
        // The fade's cosine gives long fractions; rounded to three places, halfway reads 0.5.
        setVolume: (level) => tell('at', Number(level.toFixed(3))),
        setSplitTrackVolumes: () => undefined,
        applyKeyTempo: (keyOffset, rate) => tell('moves to', keyOffset, rate),
      },
      close: () => tell('closes'),
    };
  }
  return { told, engines, open };
}

/**
 * Handed in explicitly, so that the previews here don't use the default gate of the module.
 */
const gate = createPreviewGate();
const log = { warn: vi.fn() };
const container = {} as HTMLElement;
/**
 * The occupancy id that the slide preview loads the film under: `preview-` and the slide's id.
 */
const stamp = { occupancyId: 'preview-film', slideId: 'film' };
const film = preparedSlide({ id: 'film', mediaType: 'video', volume: 0.8, keyOffset: 0, playbackRate: 1 });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  log.warn.mockClear();
});

/**
 * Follows the gate, so that `stopAll` reaches it, and shows the film first, since `play` does
 * nothing without a slide.
 */
function openSlide() {
  const all = stages();
  const onMoved = vi.fn();
  const preview = createSlidePreview({ open: all.open, onMoved, log, gate });
  preview.follow();
  preview.show(film);
  return { ...all, preview, onMoved };
}

// The key 3.7 is cut to 3 and then held to the upper limit, 2. The rate 1.0005 reaches the engine
// but isn't stored, being within 0.001 of where it opened. Showing another slide stops the film
// while it is still the current one, so the change goes out under "film"; the later `stop` finds
// nothing playing and hands over nothing.
it('hands over what was moved once, for the slide that it was moved of', async () => {
  const { preview, onMoved, told } = openSlide();
  await preview.play(container);
  preview.move({ keyOffset: 3.7, playbackRate: 1.0005 });
  expect(told).toContain('1 moves to 2 1.0005');
  preview.show(preparedSlide({ id: 'other' }));
  preview.stop();
  expect(onMoved.mock.calls).toEqual([['film', { key_offset: 2 }]]);
  expect(preview.state.getState()).toMatchObject({ isPlaying: false, levels: { keyOffset: 0, volume: 1 } });
});

// The volume does move to 0.3, but an image's media type makes `movedLevels` answer null.
it('leaves nothing to store of a slide without sound', async () => {
  const { preview, onMoved } = openSlide();
  preview.show(preparedSlide({ id: 'picture', mediaType: 'image' }));
  await preview.play(container);
  preview.move({ volume: 0.3 });
  preview.stop();
  expect(onMoved).not.toHaveBeenCalled();
});

// Three ways to end without `stop` being called from outside; in each the engine's last line has
// to be its closing.
it.each<[what: string, end: (all: ReturnType<typeof openSlide>) => void]>([
  ['another preview begins', () => gate.stopAll()],
  ['its film ends', ({ engines }) => engines[0]?.emit('media-ended', stamp)],
  ['its film can’t be played', ({ engines }) => engines[0]?.emit('media-error', { ...stamp, message: 'No' })],
])('closes its engine when %s', async (_what, end) => {
  const all = openSlide();
  await all.preview.play(container);
  end(all);
  expect(all.told.at(-1)).toBe('1 closes');
  expect(all.preview.state.getState().isPlaying).toBe(false);
});

// A stage that can't be opened is logged as "unavailable", apart from a failure while loading or
// playing.
it('stays stopped where the window can’t play sound', async () => {
  const open = () => Promise.reject(new Error('No sound'));
  const preview = createSlidePreview({ open, onMoved: vi.fn(), log, gate });
  preview.show(film);
  await preview.play(container);
  expect(preview.state.getState().isPlaying).toBe(false);
  expect(log.warn).toHaveBeenCalledExactlyOnceWith('playback.preview.unavailable', { reason: 'No sound' });
});

// The stored volume is 0.8 before and after, so the moved 0.5 stays; the stored key went from 0 to
// 1, so 1 counts.
it('keeps what was moved when something else of the slide is stored', () => {
  const before: PreviewLevels = { volume: 0.8, vocalLevel: 1, keyOffset: 0, playbackRate: 1 };
  const merged = mergePreviewLevels(before, { ...before, volume: 0.5 }, { ...before, keyOffset: 1 });
  expect(merged).toEqual({ ...before, volume: 0.5, keyOffset: 1 });
});

/**
 * `play` settles only once the excerpt has ended or failed, so a test that looks at it midway must
 * not await it first.
 */
function openSong(prepare: () => Promise<PreparedSlide | null> = async () => preparedSlide({ id: 'song' })) {
  const all = stages();
  const preview = createSongPreview({ open: all.open, log, gate });
  preview.follow();
  return { ...all, preview, play: () => preview.play(container, prepare) };
}

// A fade has 30 steps of 40 ms. After 600 ms, 15 are done and the level is 0.5. The next 28,200 ms
// are the other 600 of the fade and 27,600 at full level; the last 1,200 fade out to 0.
it('plays half a minute of a song, faded in and out', async () => {
  const { preview, play, told } = openSong();
  const played = play();
  await vi.advanceTimersByTimeAsync(600);
  expect(preview.state.getState()).toBe('playing');
  expect(told.slice(0, 4)).toEqual(['1 at 0', '1 loads song-inline-preview-song ', '1 seeks 45', '1 plays']);
  expect(told.at(-1)).toBe('1 at 0.5');
  await vi.advanceTimersByTimeAsync(28_200);
  expect(told.at(-1)).toBe('1 at 1');
  await vi.advanceTimersByTimeAsync(1_200);
  await played;
  expect(told.slice(-2)).toEqual(['1 at 0', '1 closes']);
  expect(preview.state.getState()).toBe('idle');
});

// Stopped 400 ms into the fade, the first run still has a timer pending. It fires during the
// second play, and must not set a volume any more: after the first closing, every line has to come
// from engine 2.
it('is silent at once when all previews stop, and leaves the next play alone', async () => {
  const { preview, play, told } = openSong();
  void play();
  await vi.advanceTimersByTimeAsync(400);
  gate.stopAll();
  expect([told.at(-1), preview.state.getState()]).toEqual(['1 closes', 'idle']);
  void play();
  await vi.advanceTimersByTimeAsync(400);
  expect(told.slice(told.indexOf('1 closes') + 1).every((line) => line.startsWith('2'))).toBe(true);
});

// The first answer is null and the second a slide: a failed phase must not block the next press.
it('says that a song can’t be played, and tries again', async () => {
  const prepare = vi.fn().mockResolvedValueOnce(null).mockResolvedValue(preparedSlide());
  const { preview, play } = openSong(prepare);
  await play();
  expect(preview.state.getState()).toBe('failed');
  expect(log.warn).toHaveBeenCalledExactlyOnceWith('playback.preview.failed', { reason: 'not prepared' });
  void play();
  await vi.advanceTimersByTimeAsync(100);
  expect(preview.state.getState()).toBe('playing');
});

// At 60 seconds only 15 are left after 45. At exactly 45 it begins at 0, because the song has to
// be longer than the start. Three seconds shorten the fades to a third, 1; no length gives zeros
// throughout.
it.each([
  [200, 45, 30, 1.2],
  [60, 45, 15, 1.2],
  [45, 0, 30, 1.2],
  [3, 0, 3, 1],
  [0, 0, 0, 0],
])('of %i seconds it plays from %i for %i, with fades of %f', (durationSec, fromSec, lengthSec, fadeSec) =>
  expect(inlinePreviewWindow(durationSec)).toEqual({ fromSec, lengthSec, fadeSec }),
);
