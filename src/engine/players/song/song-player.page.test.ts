/*
 * Plays songs in a real page and measures what comes out: level, pitch, clicks, words and log
 * entries. Each test runs a callback inside the page, which opens songs, drives their players and
 * returns plain facts; the expectations are checked out here. The callbacks take nothing from this
 * file's scope, so values reach them as an argument. The stems are steady sounds of known level,
 * so a measured level tells which of them play and how loud.
 */
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeSteadySound, makeTone } from '../../testing/media-fixtures';
import { openRealPage, type RealPage } from '../../testing/real-page';

let real: RealPage<typeof import('./testing/song-player-page')>;

/** The level that each file sounds at: the Simple mix, which is 0.8 as loud as it should be, and the Full one. */
const simple = { 'sum-vocals': 0.02, 'sum-drums': 0.04, 'sum-pitched': 0.1 };
/**
 * These add up to 0.11; the acoustic stem written below with 0.01 makes the 0.12 of FULL.
 */
const full = { kit: 0.01, percussion: 0.01, bass: 0.01, strings: 0.01, 'lead-vocal': 0.05, choir: 0.01, piano: 0.01 };
/**
 * The three stems add up to 0.16, and 0.16 / 0.8 = 0.2.
 */
const SIMPLE = 0.2;
const FULL = 0.12;

beforeAll(async () => {
  // The page comes first, because the files are written into its folder.
  real = await openRealPage(new URL('./testing/song-player-page.ts', import.meta.url));
  const files = Object.entries({ ...simple, ...full, acoustic: 0.01 });
  await Promise.all(files.map(([file, value]) => makeStem(file, value)));
  // A tone, not a steady sound, so that its pitch can be measured when the key changes.
  await makeTone(join(real.folder, 'pad.wav'), { seconds: 30, value: 0.3, hertz: 440 });
});
afterAll(() => real.close());

/** A member of a package is asked for by its id alone. */
async function makeStem(file: string, value: number) {
  // The sound is written with its extension and then renamed, so that the page finds it under the
  // bare id.
  const path = join(real.folder, file);
  await makeSteadySound(`${path}.wav`, { seconds: 50, value });
  await rename(`${path}.wav`, path);
}

// One song is heard and the other is muted in a controller window; both get the same orders.
it('sounds in the window that is heard, and keeps time with its words in the other', async () => {
  const told = await real.module.evaluate(async ({ openSong, wait }) => {
    const heard = openSong();
    const mirror = openSong({ host: { role: 'controller', muted: true } });
    await Promise.all([heard.ready, mirror.ready]);
    const atRest = [heard, mirror].map(({ player, words }) => [player.song?.heardPlanSec(), words()]);
    // Neither start is awaited, so that the two begin together and not one after the other.
    for (const { player } of [heard, mirror]) void player.start(2);
    await wait(1000);
    const levels = [await heard.level(), await mirror.level()];
    const [heardSec = 0, mirrorSec = 0] = [heard, mirror].map(({ player }) => player.time().currentSec);
    const words = [heard.words(), mirror.words()];
    // The verse gives way to the chorus at about 20 s, so 21 s shows whether both windows turn to
    // the new words.
    for (const { player } of [heard, mirror]) await player.seek(21);
    const later = [heard.words(), mirror.words()];
    for (const { player } of [heard, mirror]) player.teardown();
    return { atRest, levels, apart: Math.abs(heardSec - mirrorSec), heardSec, words, later, faults: heard.faults() };
  });
  // A precision of 0 lets a time be off by less than half a second, which leaves room for the
  // engine to begin.
  expect(told).toEqual({
    atRest: [
      [null, 'Every colour'],
      [null, 'Every colour'],
    ],
    levels: [SIMPLE, 0],
    apart: expect.closeTo(0, 0),
    heardSec: expect.closeTo(3, 0),
    words: ['Every colour', 'Every colour'],
    later: ['We will hono', 'We will hono'],
    faults: [],
  });
});

it('follows the faders at once, and opens another mix with the next Play, where it rests', async () => {
  const told = await real.module.evaluate(async ({ openSong, wait }) => {
    const { player, ready, level, faults } = openSong();
    await ready;
    await player.start(3);
    const lyrics = { linesPerPage: null, chords: null, musiciansView: null };
    const groups = { vocals: { muted: true } };
    // The mute and the Full mixer are set in one go while the song plays: the mute has to be heard
    // at once, the other mix has to wait.
    player.song?.setLive({ groups, lyrics, fullMixer: true }, null);
    await wait(500);
    const muted = await level();
    const before = player.song?.mix();
    player.pause();
    // The mute is lifted before the next Play, so that the Full mix is measured with all its
    // stems.
    player.song?.setLive({ groups: {}, lyrics, fullMixer: true }, null);
    const restsAt = player.time().currentSec;
    // Without a position, Play goes on from where the song rests, even though it opens another mix
    // on the way.
    await player.start();
    const wentOnAt = player.time().currentSec;
    await wait(500);
    const after = player.song?.mix();
    const other = await level();
    player.teardown();
    return { muted, before, moved: Math.abs(wentOnAt - restsAt), after, other, faults: faults() };
  });
  // Without the vocals, 0.14 / 0.8 = 0.175 is left of the Simple mix. The place may move by less
  // than 0.05 s while the mix is changed.
  expect(told).toEqual({
    muted: 0.175,
    before: { heard: 'simple', onPlay: 'full' },
    moved: expect.closeTo(0, 1),
    after: { heard: 'full', onPlay: null },
    other: FULL,
    faults: [],
  });
});

it('plays on with the mix that it has when the other one is broken, and doesn’t try it again', async () => {
  const told = await real.module.evaluate(async ({ openSong, wait }) => {
    const { player, ready, level, faults } = openSong({ mixes: { hasSimple: true, hasFull: false } });
    await ready;
    // Mixes that arrived for another package are not this song's. Had they been taken, the Full
    // mix would be waiting as soon as the switch is turned below.
    player.song?.takeMixes('another', { hasSimple: true, hasFull: true });
    const untouched = player.song?.mix();
    const lyrics = { linesPerPage: null, chords: null, musiciansView: null };
    // The switch alone asks for nothing while the Full mix is not on this computer.
    player.song?.setLive({ groups: {}, lyrics, fullMixer: true }, null);
    const missing = player.song?.mix();
    // Now it arrives for this very package, with the switch still on, so the next Play is to open
    // it.
    player.song?.takeMixes('package', { hasSimple: true, hasFull: true });
    const landed = player.song?.mix();
    // One missing file is enough to break the Full mix, and the Simple one has no piano, so it is
    // untouched. The real fetch is put back once Play has settled.
    const real = window.fetch;
    window.fetch = async (address, options) =>
      String(address).includes('piano') ? new Response(null, { status: 404 }) : real(address, options);
    await player.start(3);
    window.fetch = real;
    await wait(500);
    const heard = await level();
    const after = player.song?.mix();
    player.teardown();
    return { untouched, missing, landed, heard, after, faults: faults() };
  });
  // What the mix was chosen by is noted before the files are opened. After the failure nothing has
  // changed since then, so no mix waits for the next Play and the log has a single entry.
  expect(told).toEqual({
    untouched: { heard: 'simple', onPlay: null },
    missing: { heard: 'simple', onPlay: null },
    landed: { heard: 'simple', onPlay: 'full' },
    heard: SIMPLE,
    after: { heard: 'simple', onPlay: null },
    faults: ['engine.song.mix-not-opened'],
  });
});

it('holds on a pad that was asked for, in both windows and in every key, and goes on from it', async () => {
  const told = await real.module.evaluate(async ({ openSong, wait }) => {
    const heard = openSong();
    const mirror = openSong({ host: { role: 'controller', muted: true } });
    await Promise.all([heard.ready, mirror.ready]);
    // Only the heard song gets the pad's file; the mirror learns of the pad through what it is
    // told in whereAfter.
    heard.player.song?.takePad('/pad.wav');
    for (const { player } of [heard, mirror]) void player.start(11);
    await wait(500);
    heard.player.song?.tapPad();
    // Asked for at about 11.5 s, the pad is still to come: it holds only at the end of the verse.
    const asked = heard.player.song?.pad();
    // Tells the mirror of the heard song's pad after the wait, as a session would, and reads both
    // places to a tenth of a second.
    const whereAfter = async (ms: number) => {
      await wait(ms);
      mirror.player.song?.setPad(heard.player.song?.pad() ?? null);
      return [heard, mirror].map(({ player }) => Number(player.time().currentSec.toFixed(1)));
    };
    // By itself the mirror has run on to about 21.5 s by now; being told of the hold takes it back
    // to the end of the verse. A place just inside that end rounds to 20.
    const holding = await whereAfter(10_000);
    const pad = await heard.level();
    const hertz = [];
    // Two semitones up make 440 × 2^(2/12) ≈ 494 Hz. The way back to 0 shows that the pad follows
    // each change, not only the first.
    for (const key of [2, 0]) {
      heard.player.applyLiveKeyTempo?.(key, 1);
      hertz.push(await heard.hertz());
    }
    heard.player.song?.releasePad();
    // Tells the mirror of the release without delay, so that both go on from the pad together.
    await whereAfter(0);
    const [heardSec = 0, mirrorSec = 0] = await whereAfter(5000);
    const music = await heard.level();
    const words = [heard.words(), mirror.words()];
    for (const { player } of [heard, mirror]) player.teardown();
    return {
      asked,
      holding,
      pad,
      hertz,
      heardSec,
      apart: Math.abs(heardSec - mirrorSec),
      music,
      words,
      faults: heard.faults(),
    };
  });
  const chorus = 'We will hono';
  // The song is led back into the chorus from before its border: 5 s after the release it is at
  // 21, so it went on at about 16. The Simple level alone shows that the pad has gone by then.
  expect(told).toEqual({
    asked: { afterItemId: 'verse-1', holding: false, asked: true, next: true, played: [], returning: null },
    holding: [20, 20],
    // The swell that led into it still rings.
    pad: expect.closeTo(0.3, 1),
    hertz: [expect.closeTo(494, -1), expect.closeTo(440, -1)],
    heardSec: expect.closeTo(21, 0),
    apart: expect.closeTo(0, 0),
    music: SIMPLE,
    words: [chorus, chorus],
    faults: [],
  });
});

// The numbers are the key in semitones, the milliseconds between stop and teardown, and the
// seconds of the crossfade.
it.each([
  ['at once, in the middle of a crossfade', 0, 0, 1],
  ['after a cut, while the sound of another key is still on its way', -2, 50, 0],
])('is taken apart without a click %s', async (_when, keyOffset, afterMs, fadeSec) => {
  const heard = await real.module.evaluate(
    async ({ openSong, clickOf, wait }, [key, ms, seconds]) => {
      const { player, ready, record } = openSong();
      await ready;
      // The key is set before Play, so that the sound runs in that key from its beginning.
      player.applyLiveKeyTempo?.(key, 1);
      await player.start(3);
      await wait(1000);
      // The recording starts with the song well under way, so its first sample is the steady
      // level.
      const recording = await record();
      await wait(100);
      if (seconds > 0) {
        player.levelFader?.()?.fadeTo(0, seconds);
        // 400 ms into a crossfade of 1 s, the fader is still on its way when it is told to be at 0
        // at once.
        await wait(seconds * 400);
        // The crossfade lands early.
        player.levelFader?.()?.fadeTo(0, 0);
      }
      player.stop();
      if (ms > 0) await wait(ms);
      player.teardown();
      // The sound ends softly after the teardown, so the recording goes on until that is over; its
      // last sample has to be exactly 0.
      await wait(300);
      const sound = await recording.stop();
      return { before: sound[0], click: clickOf(sound), after: sound.at(-1) };
    },
    [keyOffset, afterMs, fadeSec] as const,
  );
  expect(heard).toEqual({ before: expect.closeTo(SIMPLE, 2), click: expect.any(Number), after: 0 });
  // The limit is a twentieth of the steady level of 0.2; sound cut off at full level would jump by
  // far more.
  expect(heard.click).toBeLessThan(0.01);
});

it('says at each Play that a song can’t be played, and why only to the log', async () => {
  const told = await real.module.evaluate(async ({ openSong }) => {
    const broken = openSong({ folder: 'broken/' });
    await broken.ready;
    // A copy, since the list goes on filling: a failed load must say nothing before somebody
    // presses Play.
    const early = [...broken.events];
    await broken.player.start();
    await broken.player.start();
    // Resume is no Play of its own here: it adds no third sentence.
    broken.player.resume();
    const absent = openSong({ mixes: { hasSimple: false, hasFull: false } });
    await absent.ready;
    await absent.player.start();
    return { early, said: [broken.events, absent.events], faults: [broken.faults(), absent.faults()] };
  });
  const unplayable = 'This song could not be played.';
  // Two Plays give two sentences but one log entry, as the load failed once. A song without any
  // mix has not failed, so its log stays empty.
  expect(told).toEqual({
    early: [],
    said: [[unplayable, unplayable], ['This song is not downloaded on this computer.']],
    faults: [['engine.song.load-failed'], []],
  });
});

it('does what it was told last while it opened', async () => {
  const told = await real.module.evaluate(async ({ openSong, wait }) => {
    const songs = [openSong(), openSong(), openSong({ folder: 'broken/' }), openSong()];
    const [paused, played, broken, left] = songs;
    // Nothing waits for ready, so these orders all reach songs that are still opening.
    for (const { player } of songs) void player.start(4);
    paused?.player.pause();
    played?.player.pause();
    void played?.player.start(6);
    // Torn down before they have opened, these two must stay silent, the broken one about its
    // failed load too.
    for (const gone of [broken, left]) gone?.player.teardown();
    await Promise.all(songs.map(({ ready }) => ready));
    await wait(500);
    const facts = songs.map(({ player, events, faults }) => {
      const { currentSec } = player.time();
      // Whole seconds are enough: half a second after opening, a song started at 6 s is still
      // within its seventh second.
      return {
        at: Math.floor(currentSec),
        counts: player.song?.countInBeat() !== null,
        told: [...events, ...faults()],
      };
    });
    // The other two are torn down already.
    for (const { player } of [paused, played].flatMap((song) => song ?? [])) player.teardown();
    return facts;
  });
  expect(told.slice(0, 2)).toEqual([
    { at: 4, counts: false, told: [] },
    { at: 6, counts: true, told: [] },
  ]);
  // Their position is left out, as only silence matters for a song that has gone.
  expect(told.slice(2).map((song) => [song.counts, song.told])).toEqual([
    [false, []],
    [false, []],
  ]);
});

it('has its Full mixer switch for the next Play, and plays on as the operator has it', async () => {
  const told = await real.module.evaluate(async ({ openSong, songSlide, wait }) => {
    const { player, ready, level } = openSong();
    await ready;
    await player.start(3);
    const lyrics = { linesPerPage: null, chords: null, musiciansView: null };
    // Only where the Full mixer is off do the vocals sound beside a solo of the drums.
    player.song?.setLive({ groups: { vocals: { level: 0.2 }, drums: { soloed: true } }, lyrics }, null);
    // Saves the slide with the switch turned, gives the gains time to settle, then reads the level
    // and the mix that waits.
    const heardWith = async (fullMixer: boolean) => {
      player.song?.applyContent(songSlide({ arrangement: { fullMixer } }));
      await wait(300);
      return [await level(), player.song?.mix()?.onPlay];
    };
    const off = await heardWith(false);
    // The same Save is measured on both sides of this Play, so a difference can come only from the
    // Play.
    player.pause();
    await player.start();
    const facts = [off, await heardWith(false), await heardWith(true)];
    player.teardown();
    return facts;
  });
  // First the vocals are silent: 0.14 / 0.8 = 0.175. After the Play they sound at a fifth: (0.14 +
  // 0.02 × 0.2) / 0.8 = 0.18. Turning the switch on leaves that sound as it is and only has the
  // Full mix wait.
  expect(told).toEqual([
    [0.175, null],
    [0.18, null],
    [0.18, 'full'],
  ]);
});

it('takes a Save where it is, with the order that it can still play', async () => {
  const told = await real.module.evaluate(async ({ openSong, songSlide, wait }) => {
    const { player, ready, level, words } = openSong();
    await ready;
    await player.start(3);
    await wait(300);
    const tapped = player.song?.tapStrip('verse-1');
    const groups = { vocals: { level: 0, muted: false, soloed: false } };
    const items = ['chorus', 'verse-1'].map((sectionId) => ({ id: sectionId, sectionId, padAfter: false }));
    // This Save changes the faders alone, and the silent vocals show that it is heard without a
    // new Play.
    const same = player.song?.applyContent(songSlide({ arrangement: { groups } }));
    await wait(300);
    const quieter = await level();
    // This one puts the chorus before the verse that is sounding and has no fader settings, so the
    // vocals come back.
    const other = player.song?.applyContent(songSlide({ arrangement: { items } }));
    await wait(300);
    const facts = { tapped: tapped?.items.length, same, other, quieter, level: await level(), words: words() };
    const lock = player.song?.lock();
    player.teardown();
    return { ...facts, lock };
  });
  // The verse plays on through both Saves. The chorus counts as fixed although it was not heard,
  // because it now stands before the playing item.
  expect(told).toEqual({
    tapped: 3,
    same: null,
    other: null,
    quieter: 0.175,
    level: SIMPLE,
    words: 'Every colour',
    lock: { fixedItemIds: ['chorus', 'verse-1'], playingItemId: 'verse-1', holdingPad: false, nextFixed: false },
  });
});

it('takes taps in an order that names a section which the song has lost, also after a seek', async () => {
  const told = await real.module.evaluate(async ({ openSong, wait }) => {
    // The song has no section for the first item, so at 3 s the verse is what plays.
    const items = ['lost', 'verse-1', 'chorus'].map((sectionId) => ({ id: sectionId, sectionId, padAfter: false }));
    const { player, ready } = openSong({ arrangement: { items } });
    await ready;
    await player.start(3);
    await wait(300);
    const repeat = () => player.song?.tapStrip('verse-1')?.items.map(({ sectionId }) => sectionId);
    const first = repeat();
    // Hands the order with the lost section back in, so the second tap meets it again.
    player.song?.setOrder({ items, origins: {} });
    const facts = { first, again: repeat(), lock: player.song?.lock() };
    player.teardown();
    return facts;
  });
  const repeated = ['verse-1', 'verse-1', 'chorus'];
  // A tap answers without the lost item and with the verse twice, while the lock still names it,
  // since it stands before the playing one.
  expect(told).toEqual({
    first: repeated,
    again: repeated,
    lock: { fixedItemIds: ['lost', 'verse-1'], playingItemId: 'verse-1', holdingPad: false, nextFixed: false },
  });
});
