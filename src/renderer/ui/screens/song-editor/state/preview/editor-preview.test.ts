/*
 * Drives the preview through its public methods against fake engines and a fake clock, then checks
 * its state and the list of what the engines were asked to do. open() wires a preview to the gate
 * and a stage, and no engine opens until an edit comes. openSong() goes on from there to a loaded
 * song at rest and empties the list, so that a test finds only its own doings in it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createEmitter } from '../../../../../../engine/players/emitter';
import type { EngineEvents } from '../../../../../../engine/slide-engine/engine-events';
import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import type { SongOrder } from '../../../../../../shared/playback/song-on-air';
import { fullBandSong } from '../../../../../../shared/songs/package/fixtures/full-band';
import { naturalContent } from '../../../../../../shared/songs/slide/natural-content';
import type { ArrangementContent, SlotItem } from '../../../../../../shared/songs/slide/song-slot';
import { exampleSongSlide } from '../../../../testing/example-song';
import { createPreviewGate } from '../../../../window/previews/preview-gate';
import { createEditorPreview } from './editor-preview';
import type { EditorPreviewEngine } from './engine-seat';

/**
 * The preview itself only checks that a stage is there and passes it on, and the fake opener
 * ignores it, so an empty object will do.
 */
const stage = {} as HTMLElement;
const stamp = { occupancyId: 'song-editor-song-slide', slideId: 'song-slide' };
/**
 * Row and section share one id here, so expectations can name a row by its section.
 */
const items = (...ids: string[]): SlotItem[] => ids.map((id) => ({ id, sectionId: id, padAfter: false }));

const editOf = (order: readonly SlotItem[], linesPerPage: 4 | 2 = 4): ArrangementContent => {
  const natural = naturalContent(fullBandSong, () => '');
  const lyrics = { ...natural.lyrics, linesPerPage };
  return { ...natural, arrangement: { ...natural.arrangement, items: order }, lyrics };
};
const ORDER = items('intro', 'verse-1', 'chorus', 'tag');

/** As the main process prepares an edit. */
function slideOf(edit: ArrangementContent): PreparedSlide {
  // The slide takes on the edit's rows and lines per page, because the preview compares both with
  // the slide before to decide whether a tapped order and a picked page still hold.
  const slide = exampleSongSlide({}, { padUrl: null, padKey: 'G' });
  const { song } = slide;
  if (!song?.download || !song.content) throw new Error('No song');
  return {
    ...slide,
    song: {
      ...song,
      content: { ...song.content, ...edit },
      download: { ...song.download, song: fullBandSong, recordingEndSec: null },
      display: { ...song.display, linesPerPage: edit.lyrics.linesPerPage ?? 4 },
    },
  };
}

/**
 * Shared by all tests here in place of the default gate, so a registration that refuses has to be
 * taken back before its test goes on to play.
 */
const gate = createPreviewGate();

/** Engines that tell what is asked of them, each under its number, and are where they were last sent. */
function open({ prepare = async (edit: ArrangementContent): Promise<PreparedSlide | null> => slideOf(edit) } = {}) {
  const told: string[] = [];
  const engines: ReturnType<typeof createEmitter<EngineEvents>>[] = [];
  const asked = vi.fn(prepare);
  let tapped: SongOrder | null = null;
  const log = { warn: vi.fn() };

  async function openEngine(_stage: HTMLElement, isStill: boolean): Promise<EditorPreviewEngine> {
    const { on, emit, clear } = createEmitter<EngineEvents>();
    // push answers the new length, so engines count from 1 in the list while engines[0] is the
    // emitter of the first.
    const number = engines.push({ on, emit, clear });
    // The null doubles as the answer of applyContent and tapPad: the engine has decided no order,
    // and the preview settles it alone.
    const tell = (what: string) => {
      told.push(`${number} ${what}`);
      return null;
    };
    // Moves only when the engine is sent somewhere, not while it plays, so the seconds that tests
    // expect are exact.
    let atSec = 0;
    const goTo = (sec: number, what: string): void => {
      atSec = sec;
      tell(`${what} ${Number(sec.toFixed(2))}`);
    };
    tell(isStill ? 'opens still' : 'opens');
    return {
      engine: {
        on,
        load: async () => void tell('loads'),
        play: async () => void tell('plays'),
        pause: () => tell('pauses'),
        seek: async (sec) => goTo(sec, 'seeks'),
        time: () => ({ kind: 'plan', currentSec: atSec, durationSec: 48 }),
        song: {
          applyContent: () => tell('takes the edit'),
          restOnPage: (sec: number) => goTo(sec, 'rests at'),
          setOrder: () => tell('forgets its taps'),
          // The preview passes its audition on after each load. One with the click off stays out
          // of the list.
          setCueAudition: ({ click }: { click: boolean }) => click && tell('clicks'),
          // Null until a test has set an order through tap(); on null the preview keeps the order
          // it has.
          tapStrip: () => tapped && { order: tapped, occupancyId: stamp.occupancyId },
          tapPad: () => tell('takes a pad'),
          takeMixes: () => tell('takes its mixes'),
          releasePad: () => tell('lets the pad go'),
        } as unknown as EditorPreviewEngine['engine']['song'],
      },
      close: () => tell('closes'),
    };
  }

  const preview = createEditorPreview({ open: openEngine, prepare: asked, log, gate });
  const leave = preview.follow();
  preview.attach(stage);
  const tap = (order: SongOrder) => {
    tapped = order;
    preview.tapItem('tag');
  };
  return { preview, leave, told, engines, asked, log, tap, shown: () => preview.state.getState() };
}

async function openSong(options?: Parameters<typeof open>[0]) {
  const all = open(options);
  all.preview.edit(editOf(ORDER));
  // Advancing by 0 lets pending promises settle, but reaches neither the 150 ms rest of an edit
  // nor the 250 ms clock.
  await vi.advanceTimersByTimeAsync(0);
  all.told.length = 0;
  return all;
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('asks once for edits that follow one another, and keeps one made while the song opens', async () => {
  const { preview, told, asked, shown } = open();
  preview.edit(editOf(ORDER));
  preview.edit(editOf(items('chorus')));
  expect(shown().status).toBe('starting');
  await vi.advanceTimersByTimeAsync(0);
  // The second edit raises the count of news from 0 to 1 after the opening has noted 0, so it is
  // taken right after the load, while its own 150 ms timer is still pending.
  expect(told).toEqual(['1 opens', '1 loads', '1 takes the edit']);
  asked.mockClear();
  // Each of the three clears the timer before it, the first also the one left from the opening. Of
  // 200 ms, 150 are enough for the last timer alone to fire, so only 'chorus' is asked for.
  for (const id of ['tag', 'intro', 'chorus']) preview.edit(editOf(items(id)));
  await vi.advanceTimersByTimeAsync(200);
  expect(asked.mock.calls.map(([edit]) => edit.arrangement.items[0]?.id)).toEqual(['chorus']);
});

it('drops what comes after its editor has closed, and opens one engine at a time', async () => {
  const answers: ((slide: PreparedSlide) => void)[] = [];
  const { preview, told, leave } = open({ prepare: () => new Promise((resolve) => answers.push(resolve)) });
  preview.edit(editOf(ORDER));
  // Comes while the first opening is under way and replaces it: two slides are asked for, but just
  // one engine opens, and that one still.
  preview.setStill(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(told).toEqual(['1 opens still']);
  leave();
  // Both requests are answered only after the preview has stopped, so neither slide may be loaded.
  for (const answer of answers) answer(slideOf(editOf(ORDER)));
  await vi.advanceTimersByTimeAsync(0);
  expect(told).toEqual(['1 opens still', '1 closes']);
});

it('plays once the gate allows it, pauses for any other preview, and comes back to the top at its end', async () => {
  const { preview, told, engines, shown } = await openSong();
  preview.setCueAudition({ click: true, calls: false });
  // A registered preview that answers false makes the gate refuse the request, so the press leaves
  // the song paused.
  const stop = gate.register(async () => false);
  await preview.playPause();
  expect(shown().status).toBe('paused');
  stop();
  await preview.playPause();
  expect(shown().status).toBe('playing');
  gate.stopAll();
  expect(shown().status).toBe('paused');
  await preview.playPause();
  // The end closes engine 1 and opens a second one at 0. The click was set once, yet engine 2
  // hears of it too, since the preview keeps the audition across engines.
  engines[0]?.emit('media-ended', stamp);
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toMatchObject({ status: 'paused', planSec: 0 });
  expect(told).toEqual(['1 clicks', '1 plays', '1 pauses', '1 plays', '1 closes', '2 opens', '2 loads', '2 clicks']);
});

it('plays what was edited just before the press', async () => {
  const { preview, told, shown } = await openSong();
  preview.edit(editOf(items('chorus')));
  await preview.playPause();
  expect(told).toEqual(['1 takes the edit', '1 plays']);
  expect(shown().status).toBe('playing');
});

it('rests on a picked page through edits, on the section’s first one once it is cut otherwise', async () => {
  const { preview, shown } = await openSong();
  preview.pickRow({ from: 'sections', sectionId: 'verse-1', itemId: null });
  expect(shown().shown).toMatchObject({ sectionId: 'verse-1', itemId: 'verse-1', index: 0, count: 2, isPinned: true });
  preview.showPage({ from: 'sections', sectionId: 'verse-1', itemId: 'verse-1' }, 1);
  const take = async (edit: ArrangementContent) => {
    preview.edit(edit);
    await vi.advanceTimersByTimeAsync(200);
    return shown().pick?.index ?? null;
  };
  // Still four lines a page, so index 1 means the same page as before and is kept.
  expect(await take(editOf(items('verse-1', 'chorus')))).toBe(1);
  // At two lines a page the old index could point at other words, so the pick falls back to index
  // 0.
  expect(await take(editOf(items('verse-1', 'chorus'), 2))).toBe(0);
  await preview.playPause();
  expect(shown().pick).toBeNull();
});

it('shows what plays where it rests once the picked section is removed', async () => {
  const { preview, told, shown } = await openSong();
  const take = async (...ids: string[]) => {
    preview.edit(editOf(items(...ids)));
    await vi.advanceTimersByTimeAsync(200);
    return shown().shown;
  };
  // Both ways of picking must end alike: by the row's own id, and by the section alone, where the
  // preview looks up the first row that holds it.
  for (const from of ['arrangement', 'sections'] as const) {
    preview.pickRow({ from, sectionId: 'verse-1', itemId: from === 'sections' ? null : 'verse-1' });
    expect(await take('intro', 'verse-1', 'tag')).toMatchObject({ sectionId: 'verse-1', isPinned: true });
    // With verse-1 gone neither its page nor its first page can be shown. The preview seeks to the
    // second where it rested, which now lies in the chorus, and drops the pick.
    expect(await take('intro', 'chorus', 'tag')).toMatchObject({ sectionId: 'chorus', isPinned: false });
    expect(shown().pick).toBeNull();
    expect(told.at(-1)).toMatch('seeks');
    // Puts verse-1 back, so that the second round has a row to pick.
    await take('intro', 'verse-1', 'tag');
  }
  // One that the order has never held is only looked at.
  preview.pickRow({ from: 'sections', sectionId: 'chorus', itemId: null });
  // The order was intro, verse-1, tag when the chorus was picked, so no row was found for it. Its
  // page is held all the same, and an edit that removes another section doesn't unpin it.
  expect(await take('intro', 'tag')).toMatchObject({ sectionId: 'chorus', isPinned: true });
});

it('rests on a picked page through a reset, where the same sections stand in new rows', async () => {
  const { preview, shown } = await openSong();
  preview.showPage({ from: 'arrangement', sectionId: 'verse-1', itemId: 'verse-1' }, 1);
  // All row ids change while the section ids stay, so the picked page has to be found again
  // through its section. Index 1 holds because the lines per page are the same.
  preview.edit(editOf(ORDER.map((item) => ({ ...item, id: `new ${item.id}` }))));
  await vi.advanceTimersByTimeAsync(200);
  const page = { sectionId: 'verse-1', itemId: 'new verse-1', index: 1, isPinned: true };
  expect(shown().shown).toMatchObject(page);
});

it('plays on from a row that is pressed, in the edit’s own order', async () => {
  const { preview, told, tap, shown } = await openSong();
  await preview.playPause();
  tap({ items: items('intro', 'tag'), origins: {} });
  expect(shown().order?.items).toHaveLength(2);
  // While the song plays, a press in the list of sections does nothing: the engine has still been
  // told only to play.
  preview.pickRow({ from: 'sections', sectionId: 'chorus', itemId: null });
  expect(told).toEqual(['1 plays']);
  // The chorus starts at 28 in the edit's own order, though the tapped order doesn't hold it. The
  // engine's order is therefore set back before the seek.
  preview.pickRow({ from: 'arrangement', sectionId: 'chorus', itemId: 'chorus' });
  await vi.advanceTimersByTimeAsync(0);
  expect(told.slice(1)).toEqual(['1 forgets its taps', '1 seeks 28']);
  expect(shown()).toMatchObject({ order: null, planSec: 28 });
  // The slide was made without a pad, so the tap is dropped before it reaches the engine.
  preview.tapPad();
  expect(told).not.toContain('1 takes a pad');
});

it('is looked at while a service plays, on the page that was up', async () => {
  const { preview, told, shown } = await openSong();
  preview.pickRow({ from: 'arrangement', sectionId: 'chorus', itemId: 'chorus' });
  // The pick is remembered before engine 1 closes, and engine 2 is sent back to it after its load:
  // both rest at 28.01, just inside the row that starts at 28.
  preview.setStill(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(shown().shown).toMatchObject({ sectionId: 'chorus', isPinned: true });
  // Neither the press nor the tap after it gets past the still flag, so the list ends with the
  // rest of engine 2.
  await preview.playPause();
  preview.tapItem('tag');
  expect(told).toEqual(['1 rests at 28.01', '1 closes', '2 opens still', '2 loads', '2 rests at 28.01']);
});

it('says why a song can’t be heard, and tries again', async () => {
  const { preview, log, engines, shown } = await openSong();
  await preview.playPause();
  // An error of the engine is logged once with its message and closes the engine, which leaves the
  // status at 'off' and not at 'paused'.
  engines[0]?.emit('media-error', { ...stamp, message: 'No sound' });
  expect(shown().status).toBe('off');
  expect(log.warn).toHaveBeenCalledExactlyOnceWith('playback.preview.failed', { reason: 'No sound' });
  // From 'off' a press first opens and loads the song on a new engine, and plays once it has come
  // to rest.
  await preview.playPause();
  await vi.advanceTimersByTimeAsync(0);
  expect(shown().status).toBe('playing');
});
