/*
 * Holds the way to the songs on stage to its rules: which song a control reaches, what it answers,
 * and when a report goes out. Two mocked songs stand behind the slides "up" and "next", and the
 * stage reads the `staged` record at the moment of each call, so a case changes the scene by
 * assigning to it. Reports gather in `said` in the order they are told. The mocks, the record and
 * the object under test are built anew before each case, since that object remembers its last
 * reports and the held count.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { SongLiveLock, SongMixHeard, SongOrder } from '../../../shared/playback/song-on-air';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { noPad } from '../../../shared/testing/song-pad';
import type { SlidePlayer } from '../../players/protocol';
import type { SongControls } from '../../song/song-controls';
import { createSongUpNow, type SongStage, type StagedSlide } from './song-up-now';

const order: SongOrder = { items: [{ id: 'A', sectionId: 'verse-1' }], origins: {} };
const lockState: SongLiveLock = { fixedItemIds: ['A'], playingItemId: 'A', holdingPad: false, nextFixed: false };
const mixState: SongMixHeard = { heard: 'simple', onPlay: null };

function createSong() {
  // The pad, the lock and the mix come back as a fresh clone on each call, so an unchanged state
  // can be recognised by its values alone, never by identity.
  return {
    tapStrip: vi.fn<SongControls['tapStrip']>(() => order),
    tapPad: vi.fn<SongControls['tapPad']>(() => null),
    setOrder: vi.fn<SongControls['setOrder']>(),
    setPad: vi.fn<SongControls['setPad']>(),
    setLive: vi.fn<SongControls['setLive']>(),
    setCueAudition: vi.fn<SongControls['setCueAudition']>(),
    releasePad: vi.fn<SongControls['releasePad']>(),
    restOnPage: vi.fn<SongControls['restOnPage']>(),
    setCountIn: vi.fn<SongControls['setCountIn']>(),
    leaveCues: vi.fn<SongControls['leaveCues']>(),
    countInBeat: vi.fn<SongControls['countInBeat']>(() => null),
    heardPlanSec: vi.fn<SongControls['heardPlanSec']>(() => null),
    applyContent: vi.fn<SongControls['applyContent']>(() => null),
    takeMixes: vi.fn<SongControls['takeMixes']>(),
    takePad: vi.fn<SongControls['takePad']>(),
    pad: vi.fn<SongControls['pad']>(() => structuredClone(noPad)),
    lock: vi.fn<SongControls['lock']>(() => structuredClone(lockState)),
    mix: vi.fn<SongControls['mix']>(() => structuredClone(mixState)),
  } satisfies SongControls;
}

/**
 * With the song left out, the player's `song` is undefined: the case of a slide without a song.
 */
function stage(slideId: string, occupancyId: string, song?: SongControls): StagedSlide {
  // Only the song is ever reached.
  return { slideId, occupancyId, player: { song } as SlidePlayer };
}

let up: ReturnType<typeof createSong>;
let next: ReturnType<typeof createSong>;
let staged: { upNow: StagedSlide | null; incoming: StagedSlide | null; playing: boolean };
let said: unknown[];
let takeSaved: ReturnType<typeof vi.fn<SongStage['takeSaved']>>;
let song: ReturnType<typeof createSongUpNow>;

beforeEach(() => {
  up = createSong();
  next = createSong();
  staged = { upNow: stage('up', '7', up), incoming: stage('next', '8', next), playing: true };
  said = [];
  takeSaved = vi.fn();
  song = createSongUpNow({
    isPlaying: () => staged.playing,
    upNow: () => staged.upNow,
    incoming: () => staged.incoming,
    takeSaved,
    sayPad: (report) => said.push(['pad', report]),
    sayLock: (report) => said.push(['lock', report]),
    sayMix: (report) => said.push(['mix', report]),
  });
});

const stamp = { slideId: 'up', occupancyId: '7' };
/**
 * The order counts: say() passes on the pad, then the lock, then the mix.
 */
const everything = [
  ['pad', { ...noPad, ...stamp }],
  ['lock', { ...lockState, ...stamp }],
  ['mix', { ...mixState, ...stamp }],
];

it('answers a tap with the order on air, and says the pad that it changed', () => {
  expect(song.tapStrip('A')).toEqual({ order, occupancyId: '7' });
  expect(up.tapStrip).toHaveBeenCalledWith('A');
  up.pad.mockReturnValue({ ...noPad, asked: true });
  // The tap itself answers null, yet the pad that it changed is still told. The releasePad() after
  // it finds the pad as it was last said, so three controls make two reports.
  expect(song.tapPad()).toBeNull();
  song.releasePad();
  expect(said).toEqual([everything[0], ['pad', { ...noPad, asked: true, ...stamp }]]);
});

it('says a report once a change, and all of them for another slide load', () => {
  song.say();
  song.say();
  expect(said).toEqual(everything);

  // A lock of null is skipped, with nothing told in its place. The mix answers "full" one time and
  // then its earlier value again, which makes two reports: a state is compared with the last one
  // said, not with those before it.
  up.lock.mockReturnValue(null);
  up.mix.mockReturnValueOnce({ heard: 'full', onPlay: null });
  song.say();
  song.say();
  expect(said.splice(0)).toEqual([
    ...everything,
    ['mix', { heard: 'full', onPlay: null, ...stamp }],
    ['mix', { ...mixState, ...stamp }],
  ]);

  // The song and its values stay, and the occupancy alone goes from 7 to 9. That is enough to
  // repeat the pad and the mix; the lock is still null and stays out.
  staged.upNow = stage('up', '9', up);
  song.say();
  expect(said).toMatchObject([
    ['pad', { occupancyId: '9' }],
    ['mix', { occupancyId: '9' }],
  ]);
});

it('reaches only the song that a control is meant for', () => {
  // The order, the pad and the live change for "next" are dropped although that slide is coming
  // in. The pad's file is the exception and reaches the incoming song too.
  for (const slideId of ['next', 'up']) {
    song.setOrder(slideId, order);
    song.setPad(slideId, noPad);
    song.setLive(slideId, null, 2, { eased: true });
    song.takePad(slideId, `qxmedia://${slideId}`);
  }
  // Mixes are addressed by package, without a slide id, so both songs are offered them. The
  // audition goes to the song on screen.
  song.takeMixes('package', { hasSimple: true, hasFull: false });
  song.setCueAudition({ click: true, calls: false });

  expect(up.setOrder.mock.calls).toEqual([[order]]);
  expect(up.setPad.mock.calls).toEqual([[noPad]]);
  expect(up.setLive.mock.calls).toEqual([[null, 2, { eased: true }]]);
  expect(up.takePad.mock.calls).toEqual([['qxmedia://up']]);
  expect(next.takePad.mock.calls).toEqual([['qxmedia://next']]);
  for (const { takeMixes } of [up, next]) expect(takeMixes).toHaveBeenCalledOnce();
  const ofUpAlone = [next.setOrder, next.setPad, next.setLive, next.setCueAudition];
  expect(ofUpAlone.filter((control) => control.mock.calls.length > 0)).toEqual([]);
});

// The second row's slide has the id that the controls name, so it passes the id check and has to
// stop at the missing song.
it.each([null, stage('up', '7')])('drops every control without a song on screen: %j', (upNow) => {
  staged = { upNow, incoming: null, playing: false };
  song.setOrder('up', order);
  song.setCueAudition({ click: true, calls: true });
  song.releasePad();
  // The count is held even without a song. countInBeat() below therefore gets past its check for a
  // count, and answers null because it finds no song to ask.
  song.setCountIn({ slideId: 'up', bars: 2 });
  song.cuesBack();
  song.say();
  const answers = [song.tapStrip('A'), song.tapPad(), song.heard(), song.countInBeat()];
  expect([...answers, song.applyContent(preparedSlide({ id: 'up' }))]).toEqual([null, null, null, null, null]);
  expect(said).toEqual([]);
});

it('rests on a page only while nothing plays', () => {
  const page = { id: 'page-1', sectionId: 'verse-1', lineIndices: [0], isInstrumental: false };
  // While the stage plays, the call returns before it reaches the song or the pad report.
  song.restOnPage(12, page);
  expect(up.restOnPage).not.toHaveBeenCalled();
  expect(said).toEqual([]);
  staged.playing = false;
  song.restOnPage(12, page);
  expect(up.restOnPage).toHaveBeenCalledWith(12, page);
  expect(said).toEqual([everything[0]]);
});

it('tells where the song is heard, from its very start', () => {
  expect(song.heard()).toBeNull();
  // Second 0 is an answer like any other: heard() compares with null, and a check for truthiness
  // would lose the song's very start.
  up.heardPlanSec.mockReturnValue(0);
  expect(song.heard()).toEqual({ slideId: 'up', planSec: 0 });
});

it('hands a Save to both songs, and answers for the one on screen', () => {
  // The incoming song has an order to give, but applyContent() doesn't pass it on: the answer and
  // the reports belong to the slide on screen.
  next.applyContent.mockReturnValue(order);
  const saved = preparedSlide({ id: 'next' });
  expect(song.applyContent(saved)).toBeNull();
  expect(takeSaved).toHaveBeenCalledWith(saved);
  expect(next.applyContent).toHaveBeenCalledWith(saved);
  expect(up.applyContent).not.toHaveBeenCalled();
  expect(said).toEqual([]);

  const savedUp = preparedSlide({ id: 'up' });
  // The song answers null to this Save, but its three states are told. The next Save finds them
  // unchanged, so `said` holds one set after two Saves.
  expect(song.applyContent(savedUp)).toBeNull();
  up.applyContent.mockReturnValue(order);
  expect(song.applyContent(savedUp)).toEqual({ order, occupancyId: '7' });
  expect(said).toEqual(everything);
});

it('lets the band hear one count across a crossfade, and never none', () => {
  // A second player object around the same mock, so what it is asked shows up on `next`.
  const { player } = stage('next', '8', next);
  const counting = { beatsLeft: 5, cue: 4 };
  song.setCountIn({ slideId: 'next', bars: 2 });
  expect(up.setCountIn).toHaveBeenLastCalledWith(0);
  expect(song.fadeStarting(player, 'next')).toBe(2);
  expect(next.setCountIn).toHaveBeenLastCalledWith(2);

  // Three starts that must leave the click alone: no beat known, no beats left, and 0 bars with
  // five beats left. Bars and beats have to be above zero together, as in the fourth.
  song.fadeStarted(player, 2);
  next.countInBeat.mockReturnValue({ beatsLeft: 0, cue: null });
  song.fadeStarted(player, 2);
  next.countInBeat.mockReturnValue(counting);
  song.fadeStarted(player, 0);
  expect(up.leaveCues).not.toHaveBeenCalled();
  song.fadeStarted(player, 2);
  expect(up.leaveCues).toHaveBeenLastCalledWith(true);
  expect(song.countInBeat()).toEqual(counting);

  // Calling off another slide's fade keeps the count. Calling off that of "next" clears it, so
  // fadeStarting() answers 0 and countInBeat() null, though the mock would still count.
  song.fadeCalledOff('another');
  expect(song.fadeStarting(player, 'next')).toBe(2);
  song.fadeCalledOff('next');
  song.cuesBack();
  expect(up.leaveCues).toHaveBeenLastCalledWith(false);
  expect(song.fadeStarting(player, 'next')).toBe(0);
  expect(song.countInBeat()).toBeNull();
});

it('counts the song on screen in when the count is for it', () => {
  song.setCountIn({ slideId: 'up', bars: 1 });
  // The incoming slide isn't the one that the count names, so the lookup falls through to the song
  // on screen.
  up.countInBeat.mockReturnValue({ beatsLeft: 3, cue: 2 });
  expect(up.setCountIn).toHaveBeenLastCalledWith(1);
  expect(song.countInBeat()).toEqual({ beatsLeft: 3, cue: 2 });
  song.setCountIn(null);
  expect(up.setCountIn).toHaveBeenLastCalledWith(0);
});
