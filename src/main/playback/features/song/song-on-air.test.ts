/*
 * Drives the song on air through a session on a fake clock, then looks at the public state, the
 * queue, the log and the messages sent to the windows. A service of slides is started and played
 * for one second before a test acts on it; only the table of lengths calls its function directly.
 * The tests take the parts of the engine, the operator, the editor that saves and the downloads
 * that land.
 */
import { expect, it } from 'vitest';
import { computeEffectivePadKey } from '../../../../shared/pads/pad-key';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { StripItem } from '../../../../shared/playback/song-on-air';
import { createSessionRig } from '../../testing/session-rig';
import { connector, film, playlistOf, songSlide } from '../../testing/slides';
import type { SavedSongSlide } from '../playback-features';
import { slideLengthSec } from './song-length';
import { createSongOnAir } from './song-on-air';

type Changes = Parameters<typeof songSlide>[0];

const verse = { id: 'V', sectionId: 'verse-1', padAfter: false };
const chorus = { id: 'C', sectionId: 'chorus', padAfter: false };
const tag = { id: 'T', sectionId: 'tag', padAfter: false };

/** A verse of 20 seconds, a chorus of 10 and a tag of 4, as far as they are asked for. */
function song(id: string, items: readonly StripItem[] = [verse, chorus], { song: _, ...changes }: Changes = {}) {
  const slide = songSlide({ id, ...changes });
  const { content } = slide.song ?? {};
  if (!slide.song || !content) throw new Error('no song');
  const placed = items.map((item) => ({ padAfter: false, ...item }));
  const arrangement = { ...content.arrangement, items: placed };
  // The 30 seconds are those of verse and chorus and don't follow the items given; the length is
  // only worked out from the items once the engine has told an order.
  return { ...slide, song: { ...slide.song, content: { ...content, arrangement }, durationSec: 30 } };
}

function service(slides: readonly PreparedSlide[], options: Parameters<typeof createSessionRig>[0] = {}) {
  /** Pads that are on this computer, by key. */
  const pads = new Map<string, string>();
  const savedInService: string[] = [];
  const rig = createSessionRig({
    fileSeconds: { 'package-1': 34, film: 60 },
    ...options,
    features: (session, log) => ({
      song: createSongOnAir({
        session,
        // Looks in the map at each call, so a pad that a test adds later is found by the next
        // look. The key offset counts in the key that is looked up.
        asQueued(slide) {
          const { song, musicKey, keyOffset } = slide;
          if (!song) return slide;
          const padKey = computeEffectivePadKey(musicKey, keyOffset) ?? song.padKey;
          return { ...slide, song: { ...song, padKey, padUrl: pads.get(padKey ?? '') ?? null } };
        },
        savedInService: (slideId) => void savedInService.push(slideId),
        renewBridges: () => undefined,
        log,
      }),
    }),
  });
  rig.session.start(playlistOf(slides));
  rig.session.play();
  // One second into the song, with the news of the start read away, so that a test sees the news
  // of its own steps.
  rig.time.pass(1000);
  rig.news();
  const state = () => {
    const told = rig.session.getPublicState();
    if (!told) throw new Error('nothing is on air');
    return told;
  };
  const queued = () => rig.session.getPlaylistInfo()?.slides ?? [];
  const stamp = () => ({ occupancyId: String(state().occupancyId) });
  return { ...rig, song: rig.features.song, pads, savedInService, state, queued, stamp };
}

const noPad = { holding: false, asked: false, next: false, played: [], returning: null };

it('lasts as long as the order that the engine plays', () => {
  const { song: onAir, state, stamp, log } = service([song('one')]);
  expect(state().slideDuration).toBe(30);
  const again = { id: 'V2', sectionId: 'verse-1', padAfter: false };
  // Verse, verse and chorus make 20 + 20 + 10 = 50 seconds in place of 30. The copy needs an
  // origin, as the song itself has no V2.
  onAir.takeOrder({ ...stamp(), items: [verse, again, chorus], origins: { V2: 'V' } });
  const longer = state().slideDuration;
  expect(longer).toBeGreaterThan(49);

  // In turn: a copy without an origin, one id used twice, a copy of another section than its
  // origin, an item without a section, and items that are no list. The order taken before stays in
  // force.
  const refused = [
    { items: [verse, again], origins: {} },
    { items: [verse, verse], origins: {} },
    { items: [verse, { ...again, sectionId: 'chorus' }], origins: { V2: 'V' } },
    { items: [{ id: 'V' }], origins: {} },
    { items: 'V' },
  ];
  for (const order of refused) onAir.takeOrder({ ...stamp(), ...order });
  expect(log.lines.filter(({ name }) => name === 'playback.song-order.refused')).toHaveLength(refused.length);
  onAir.takeOrder({ occupancyId: 'left', items: [], origins: {} });
  expect([state().songOrder?.items.length, state().slideDuration]).toEqual([3, longer]);
});

// The last column tells whether the song holds once it has a pad to play. A connector takes the
// hold after the last item: with the verse as the only item none is left that may hold, while a
// verse before a chorus still may.
it.each<[string, readonly StripItem[], Changes, boolean]>([
  ['no pad', [verse, chorus], {}, false],
  ['a pad inside', [{ ...verse, padAfter: true }, chorus], { transition: connector() }, true],
  ['a pad at its end', [verse, { ...chorus, padAfter: true }], {}, true],
  ['a pad at its end, which its connector takes', [{ ...verse, padAfter: true }], { transition: connector() }, false],
])('has an end with %s', (_, items, changes, holds) => {
  const slide = song('one', items, changes);
  const withPad = { ...slide, song: { ...slide.song, padUrl: 'pad' } };
  expect(slideLengthSec(slide, null, { order: null, pad: null })).toBe(30);
  expect(slideLengthSec(withPad, null, { order: null, pad: null })).toBe(holds ? Infinity : 30);
  // The engine's word outranks the arrangement: no pad is coming, so even the rows that hold have
  // an end again.
  expect(slideLengthSec(withPad, null, { order: null, pad: { ...noPad, afterItemId: null } })).toBe(30);
});

it('goes on after its pad, which a Next lets go', () => {
  const { session, song: onAir, state, stamp, time, told } = service([song('one'), film('film')]);
  onAir.takePad({ ...stamp(), ...noPad, afterItemId: 'V' });
  expect(state().slideDuration).toBe(Infinity);
  onAir.takePad({ ...stamp(), ...noPad, afterItemId: 'V', holding: true });
  time.pass(60_000);
  // Next goes to the pad first: it sends one release and leaves the slide on air.
  session.next();
  expect([told('playback:song-pad-release').length, state().currentSlideId]).toEqual([1, 'one']);
  // With no pad left the 30 seconds count again, and the session moves on. Leaving resets the
  // record, which clears the pad from the state.
  onAir.takePad({ ...stamp(), ...noPad, afterItemId: null });
  time.pass(40_000);
  expect(state()).toMatchObject({ currentSlideId: 'film', songPad: null });
});

it('keeps what the operator changes for this play alone, and only what differs', () => {
  const { session, song: onAir, state, told, news } = service([song('one'), song('two')]);
  // None of these leaves a difference to keep: 0.9996 is as good as full level, 2 lies above it,
  // the second song isn't on air, and a capo of 0 is none.
  onAir.setGroup('one', { groupId: 'drums', level: 0.9996 });
  onAir.setGroup('two', { groupId: 'drums', level: 0.5 });
  onAir.setGroup('one', { groupId: 'drums', level: 2 });
  onAir.setCapo('one', 0);
  for (const fret of [8, 2.5, -1]) onAir.setCapo('one', fret);
  expect([state().songLive, state().songCapo]).toEqual([null, null]);
  news();
  onAir.resetLive('one');
  expect(news()).toEqual([]);

  onAir.setGroup('one', { groupId: 'drums', level: 0.5 });
  onAir.setStem('one', { file: 'bass', muted: true });
  onAir.setMaster('one', 0.8);
  onAir.setFullMixer('one', true);
  onAir.setLyrics('one', { linesPerPage: 2, chords: null, musiciansView: null });
  onAir.setCapo('one', 3);
  expect(state()).toMatchObject({
    songLive: {
      groups: { drums: { level: 0.5 } },
      stems: { bass: { muted: true } },
      master: 0.8,
      lyrics: { linesPerPage: 2 },
    },
    songCapo: 3,
  });
  // Replaces the mix alone: the master goes from 0.8 to 0.5, while the lines per page and the capo
  // stay as the operator set them.
  onAir.takeStartingMix('one', { groups: {}, stems: {}, master: 0.5 });
  expect(told('playback:song-mix-taken')).toMatchObject([
    { slideId: 'one', live: { groups: {}, master: 0.5 }, capo: 3 },
  ]);
  expect(state().songLive).toMatchObject({ groups: {}, master: 0.5, lyrics: { linesPerPage: 2 } });
  session.next();
  session.previous();
  expect(state()).toMatchObject({ currentSlideId: 'one', songLive: null, songCapo: null });
});

it('is moved within its own order', () => {
  const { song: onAir, stamp, state, news } = service([song('one', [verse, chorus], { playbackRate: 1.1 })]);
  onAir.takeOrder({ ...stamp(), items: [chorus], origins: {} });
  news();
  // The place is meant in the whole song, and 22 seconds lie beyond the 10 of the chorus that
  // plays alone. So the order goes first, then comes the seek, to 22 / 1.1 = 20 seconds at this
  // speed.
  onAir.seekDrawn(22);
  expect(news()).toEqual(['song-own-order', 'seek']);
  expect(state().songOrder).toBeNull();
  expect(state().currentTime).toBeCloseTo(20);
});

/** The song as it is stored now. */
const stored = (slide: PreparedSlide) => (): SavedSongSlide => ({ slide, slot: {} });

it('plays a save at once where it is heard, at the same place of the music', () => {
  const { song: onAir, stamp, state, told, queued, savedInService } = service([song('one'), song('two'), song('one')]);
  onAir.setCapo('one', 3);
  onAir.takeOrder({ ...stamp(), items: [verse, tagCopy], origins: { T2: 'C' } });
  onAir.takeOrder({ ...stamp(), items: [chorus], origins: {} });
  const faster = song('one', [verse, chorus], { playbackRate: 1.1, keyOffset: 2 });
  // The speed is still 1, so the time on the clock is also the place in the music. At 1.1 the same
  // place comes sooner, hence the division below.
  const mediaSec = state().currentTime;
  onAir.takeSave('one', stored(faster));
  // The save clears the capo, but the order stays, as the chorus that it plays is still in the
  // saved song.
  expect(state()).toMatchObject({ songCapo: null, songOrder: { items: [chorus] } });
  expect(state().currentTime).toBeCloseTo(mediaSec / 1.1);
  expect(queued().map(({ keyOffset }) => keyOffset)).toEqual([2, null, 2]);

  onAir.takeSave('one', stored(song('one', [tag])));
  expect(state().songOrder).toBeNull();
  expect(told('playback:song-content').map(({ slide }) => slide.song?.content?.arrangement.items.length)).toEqual([
    2, 1,
  ]);
  expect(savedInService).toEqual(['one', 'one']);
  // The engine plays on what it holds already, though the save has taken it out.
  onAir.takeOrder({ ...stamp(), items: [chorus, tag], origins: {} });
  expect(state().songOrder?.items).toEqual([chorus, tag]);
});
const tagCopy = { id: 'T2', sectionId: 'verse-1', padAfter: false };

it("keeps a save that isn't to be heard for the slide's next play", () => {
  const { session, song: onAir, state, queued, told } = service([song('one'), song('two'), song('one')]);
  onAir.setCapo('one', 3);
  // The song on air keeps its two items and its capo, and nothing is sent. The later place of the
  // same slide takes the save straight away, the first one when the song has left.
  onAir.takeSave('one', stored(song('one', [tag], { keyOffset: 2 })), { heard: false });
  const items = () => queued().map((slide) => slide.song?.content?.arrangement.items.length);
  expect([items(), state().songCapo, told('playback:song-content')]).toEqual([[2, 2, 1], 3, []]);
  session.next();
  expect([items(), queued()[0]?.keyOffset]).toEqual([[1, 2, 1], 2]);
});

it('has another mix from its next play on, and all else as the operator has changed it', () => {
  const { session, song: onAir, stamp, state, told } = service([song('one')]);
  const alone = song('arrangement_own', [verse, chorus], { playbackRate: 1.1 });
  session.startPreview(alone, { asSingle: true, confirmed: true });
  session.play();
  session.setKeyTempo(-2, 0.9);
  onAir.setGroup(alone.id, { groupId: 'drums', muted: true });
  onAir.setCapo(alone.id, 3);
  onAir.takeOrder({ ...stamp(), items: [chorus], origins: {} });
  const before = state();
  // The content that is sent has the new flag together with the operator's key and speed, not the
  // 1.1 that the slide came with. The current play goes on as it was.
  onAir.takeFullMixer(alone.id, true);
  const { songLive, songCapo, songOrder, currentTime } = before;
  expect(state()).toMatchObject({ songLive, songCapo, songOrder, currentTime });
  const content = { arrangement: { fullMixer: true, items: [verse, chorus] } };
  const slide = { keyOffset: -2, playbackRate: 0.9, song: { content } };
  expect([told('playback:song-content'), state().currentSlide]).toMatchObject([[{ slide }], slide]);
});

it('keeps a pad that landed after such a save', () => {
  const { session, song: onAir, pads, queued } = service([song('one', [verse], { musicKey: 'G' }), song('two')]);
  // The save is still waiting when the pad lands, so after Next the slide must have both, and
  // neither may undo the other.
  onAir.takeSave('one', stored(song('one', [tag], { musicKey: 'G' })), { heard: false });
  pads.set('G', 'pad in G');
  onAir.padLanded();
  session.next();
  const { content, padUrl } = queued()[0]?.song ?? {};
  expect([content?.arrangement.items, padUrl]).toEqual([[tag], 'pad in G']);
});

it('leaves a song alone whose save reads as none', () => {
  const { song: onAir, log, queued } = service([song('one')]);
  const before = queued();
  const unreadable = () => {
    throw new Error('gone');
  };
  // A read that yields nothing, a slide that holds no song, and a read that fails. Only the last
  // has a message to log as its reason.
  const reads = [() => null, stored(film('one')), unreadable];
  for (const read of reads) onAir.takeSave('one', read);
  onAir.takeSave('elsewhere', unreadable);
  expect(log.lines.filter(({ name }) => name === 'playback.song-save.unread').map(({ payload }) => payload)).toEqual([
    { slideId: 'one', reason: null },
    { slideId: 'one', reason: null },
    { slideId: 'one', reason: 'gone' },
  ]);
  expect(queued()).toEqual(before);
});

it("opens a package's new mix with the next play", () => {
  const { session, song: onAir, queued, told } = service([song('one'), song('two'), film('film')]);
  const hasFull = () => queued().map((slide) => slide.song?.download?.mixes.hasFull);
  onAir.takeMixes('package-1', { hasSimple: true, hasFull: true });
  // The playing song keeps the mixes it began with, the next one has the new ones at once, and the
  // film has no download.
  expect(hasFull()).toEqual([false, true, undefined]);
  expect(told('playback:song-mixes')).toHaveLength(1);
  expect(told('playback:song-content').map(({ slide }) => slide.id)).toEqual(['two']);
  // Comes before the first song has left and replaces what was waiting for it: after Next it reads
  // false, not the true of the first call.
  onAir.takeMixes('package-1', { hasSimple: true, hasFull: false });
  onAir.takeMixes('other', { hasSimple: true, hasFull: true });
  session.next();
  expect(hasFull()).toEqual([false, false, undefined]);
});

it('takes the pads that land during the service, also where the operator has moved the song since', () => {
  const lacksPad = (id: string, padKey: string, items?: readonly StripItem[], keyOffset = 0) => {
    const slide = song(id, items, { musicKey: padKey, keyOffset });
    return { ...slide, song: { ...slide.song, padKey } };
  };
  const slides = [
    lacksPad('one', 'G', [{ ...verse, padAfter: true }, chorus], 2),
    lacksPad('two', 'A'),
    lacksPad('three', 'G'),
  ];
  const { song: onAir, pads, state, told } = service(slides);
  expect(onAir.missingPadKeys()).toEqual(['G', 'A']);
  onAir.padLanded();
  expect(told('playback:song-pad-landed')).toEqual([]);
  pads.set('G', 'pad-g');
  onAir.padLanded();
  expect(told('playback:song-pad-landed').map(({ slideId }) => slideId)).toEqual(['one', 'three']);
  // The pad after the verse counts as soon as there is one to play, so the length goes from 30
  // seconds to no end.
  expect([onAir.missingPadKeys(), state().slideDuration]).toEqual([['A'], Infinity]);
});

it('asks for the pad in the key that a song is moved to, and no more for those that it has lacked before', () => {
  const moved = (keyOffset: number, playbackRate = 1) =>
    song('two', [verse], { musicKey: 'G', keyOffset, playbackRate });
  const { song: onAir, pads } = service([song('one'), moved(0)]);
  pads.set('G', 'pad-g');
  // The answer holds the keys missing after a save but not before it. G moved down by 2 is F,
  // which is new; at another speed F is missing already; G is here; the last move lacks F anew.
  const asked = [moved(-2), moved(-2, 1.1), moved(0), moved(-2)].map((slide) => onAir.takeSave('two', stored(slide)));
  expect(asked).toEqual([['F'], [], [], ['F']]);
});

it('counts in the song that a crossfade brings, and no other when it is called off', () => {
  const slides = [song('one', undefined, { transition: connector() }), song('two')];
  const { session, time, state } = service(slides, { countIn: 'twoBars' });
  expect(state().songCountIn).toEqual({ slideId: 'one', bars: 2 });
  session.next();
  expect(state().songCountIn).toEqual({ slideId: 'two', bars: 2 });
  // Calls the crossfade off, which puts back the count that was in force when it began.
  session.togglePauseAtEnd();
  expect(state().songCountIn).toEqual({ slideId: 'one', bars: 2 });
  session.togglePauseAtEnd();
  time.pass(1000);
  session.next();
  time.pass(10_000);
  expect(state()).toMatchObject({ currentSlideId: 'two', songCountIn: { slideId: 'two', bars: 2 } });
});

it('is counted in when a window tells of its click only after Play, and no more once it is heard', () => {
  let clickPlays = false;
  const countIn = () => (clickPlays ? 'twoBars' : 'off');
  const { session, time, told } = service([song('one')], { countIn, withoutWindow: true });
  const hearClick = (plays: boolean) => {
    clickPlays = plays;
    session.countInChanged();
    return told('playback:state-update').at(-1)?.songCountIn;
  };
  expect([hearClick(true), hearClick(false), hearClick(true)]).toEqual([
    { slideId: 'one', bars: 2 },
    null,
    { slideId: 'one', bars: 2 },
  ]);
  // A media time from the window means that the song is heard. From here the count stands, even
  // when the click is switched off.
  session.updateMediaTime({ currentTime: 0, duration: 30, occupancyId: null });
  time.pass(100);
  expect(hearClick(false)).toEqual({ slideId: 'one', bars: 2 });
});
