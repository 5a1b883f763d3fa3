/*
 * Runs the Full mix modules together against one song rig, with a fake clock and a fake store.
 * `open` wires them to shared lists and flags, which the tests flip to stage a full disk, an
 * unreachable store or a running service. The `asked` counter and the `told` list then show what
 * the modules did. Everything is built anew before each test.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { StoreFile } from '../../../shared/ipc/catalogue';
import type { FullMixState } from '../../../shared/ipc/songs';
import { write } from '../../../shared/songs/slide/song-slot';
import { createFakeTime, type FakeTime } from '../../playback/testing/fake-time';
import { SERVICE_CHECK_MS } from '../after-service';
import { createMadeArrangements } from '../arrangements/made-arrangements';
import { createSongRig, type SongRig } from '../testing/song-rig';
import { createDownloadsOffer } from './downloads-offer';
import { createFullMixes } from './full-mixes';
import { createMixAskers } from './mix-askers';
import { createMixRemoval } from './mix-removal';
import { createOwedMixes } from './owed-mixes';
import { createPlaylistMixes } from './playlist-mixes';
import type { KeptIds } from './ports';

/**
 * Listed at 70 bytes while the queued row says 60, so an expected size shows which of the two was
 * read.
 */
const STEMS: StoreFile = { id: 'stems', filename: 'harbour-full.zip', size: { bytes: 70, formatted: null } };

let rig: SongRig;
let time: FakeTime;
let pack: string;
let inService: boolean;
/** The files that the store lists; null when it can't be asked. */
let listed: StoreFile[] | null;
let isFull: boolean;
/**
 * Counts the store lookups, so a test can tell that a request was held back or shared.
 */
let asked: number;
let told: FullMixState[];
let owed: KeptIds;
let removed: KeptIds;
let parts: ReturnType<typeof open>;

/**
 * Keeps ids in memory; each call makes a separate list, so owed and removed songs don't mix.
 */
const ids = (): KeptIds => {
  let kept: readonly string[] = [];
  return {
    all: () => kept,
    set(next) {
      kept = next;
    },
  };
};

/**
 * Needs `rig`, `time`, `owed` and `removed` to be set already, as it takes their values when
 * called. `listed`, `isFull` and `inService` are read later, at each use, so tests may change them
 * midway.
 */
function open() {
  const mixes = createFullMixes({
    ...rig,
    async fetchVariant() {
      asked += 1;
      return listed && { files: listed };
    },
    async queueStems() {
      // An answer with a `code` makes the mixes throw inside their queueing, which is how a full
      // disk reaches `request`.
      if (isFull) return { success: false, error: 'No room', code: 'ENOSPC' };
      if (rig.files.exists('stems')) rig.files.updateStatus('stems', 'pending');
      else rig.addFile('stems', 'multitrack-stems', { filename: 'harbour-full.zip', status: 'pending', fileSize: 60 });
      return { success: true };
    },
    deleteDownload(fileId) {
      rig.files.updateStatus(fileId, 'removed');
      // Must happen before the answer, since `remove` reads the song's state again straight
      // afterwards.
      setFullMix(false);
      return { success: true };
    },
    removedByOperator: removed,
    changed: (_, state) => told.push(state),
  });
  const ports = {
    ...rig,
    mixes,
    owed,
    askers: createMixAskers(rig),
    songDownloads: rig.settings.songDownloads,
    isServiceActive: () => inService,
    after: time.timers.after,
    nowMs: time.clock,
  };
  return {
    mixes,
    owedMixes: createOwedMixes(ports),
    offer: createDownloadsOffer(ports),
    removal: createMixRemoval(ports),
    playlistMixes: createPlaylistMixes(ports),
  };
}

beforeEach(() => {
  rig = createSongRig();
  time = createFakeTime();
  pack = rig.packs.harbour;
  // Stems are looked up by product and variant, so a product of its own keeps harbour's stems from
  // counting as lantern's.
  rig.files.update(rig.packs.lantern, { productId: 'other' });
  inService = false;
  listed = [STEMS];
  isFull = false;
  asked = 0;
  told = [];
  owed = ids();
  removed = ids();
  parts = open();
});

function setFullMix(hasFull: boolean): void {
  const landed = rig.folders['/songs/harbour'];
  rig.folders['/songs/harbour'] = landed ? { ...landed, mixes: { hasSimple: true, hasFull } } : null;
}
/**
 * The folder must hold the Full mix before `onSettled` runs: a completed row is no longer in
 * flight, so the state told would otherwise be 'notHere'.
 */
const landStems = () => {
  rig.files.updateStatus('stems', 'completed');
  setFullMix(true);
  parts.mixes.onSettled({ fileId: 'stems' });
};
/**
 * Lets pending promise callbacks run, for work that the modules start without handing back a
 * promise.
 */
const turn = () => new Promise(setImmediate);
/**
 * Empties the log as it reads, so each call gives just the names since the last.
 */
const names = () => rig.log.lines.splice(0).map(({ name }) => name.replace('songs.', ''));

it('fetches the stems of a song that is here, and tells how far it is', async () => {
  const { mixes } = parts;
  const both = [mixes.download(pack), mixes.download(pack)];
  // The second call finds the first still asking and answers true without another lookup, hence
  // one for two calls.
  expect([await Promise.all(both), asked]).toEqual([[true, true], 1]);
  told.length = 0;
  // 150 percent becomes 1.5 and is clamped to 1; the package's own progress on the next line tells
  // nothing, as it isn't stems.
  mixes.onProgress({ fileId: 'stems', percent: 150 });
  mixes.onProgress({ fileId: pack, percent: 10 });
  landStems();
  expect(told).toEqual([{ kind: 'downloading', progress: 1 }, { kind: 'here' }]);
  expect([await mixes.bytes(pack), await mixes.bytes('film'), mixes.state('film')]).toEqual([
    60,
    0,
    { kind: 'notHere' },
  ]);
});

it.each<[string, StoreFile[] | null, string[]]>([
  ['the store can not be asked', null, []],
  ['it lists no stems', [], ['full-mix.none-listed']],
])('answers no when %s', async (_, files, log) => {
  listed = files;
  expect([await parts.mixes.download(pack), await parts.mixes.download('film')]).toEqual([false, false]);
  // Both states come from `pack`; 'film' has no package here and is turned down before anything is
  // told.
  expect([told, names()]).toEqual([[{ kind: 'downloading', progress: 0 }, { kind: 'notHere' }], log]);
});

it('tells whoever has pressed that there is no room, and nobody else', async () => {
  isFull = true;
  // `request` passes the full disk on, while `download` turns the same failure into false.
  await expect(parts.mixes.request(pack)).rejects.toMatchObject({ code: 'ENOSPC' });
  expect([await parts.mixes.download(pack), parts.mixes.state(pack)]).toEqual([false, { kind: 'notHere' }]);
});

describe('a song that lands', () => {
  const landing = { replacedHeldCopy: false };
  beforeEach(() => {
    rig.chosen.songDownloads = 'full';
  });

  it('is owed its stems until they could be asked for', async () => {
    listed = null;
    parts.owedMixes.landed(pack, landing);
    await turn();
    // The failed lookup leaves the song owed, so a later `settle` can try again.
    expect(owed.all()).toEqual([pack]);
    listed = [STEMS];
    inService = true;
    await parts.owedMixes.settle();
    // Still the one lookup from landing: `settle` stops at the running service and leaves the song
    // to the timed check.
    expect(asked).toBe(1);
    inService = false;
    time.pass(SERVICE_CHECK_MS);
    await turn();
    expect([owed.all(), parts.mixes.state(pack).kind]).toEqual([[], 'downloading']);
  });

  it('is owed nothing that was cancelled, fetched again, or isn’t wanted', async () => {
    rig.addFile('stems', 'multitrack-stems', { filename: 'harbour-full.zip', status: 'cancelled' });
    parts.owedMixes.landed(pack, landing);
    parts.owedMixes.landed(rig.packs.lantern, { replacedHeldCopy: true });
    await turn();
    rig.chosen.songDownloads = 'light';
    parts.owedMixes.landed(pack, landing);
    expect([owed.all(), asked, await parts.owedMixes.downloadAgain(pack)]).toEqual([[], 0, false]);
  });
});

describe('another choice of song downloads', () => {
  it('offers the stems of the songs that lack them', async () => {
    // Two songs lack their stems, at 70 listed bytes each: 140.
    expect(await parts.offer.offer('full')).toEqual({ songs: 2, bytes: 140 });
    expect(await parts.offer.offer('light')).toBeNull();
    // Without its folder lantern has no landed song and drops out, so one song is taken; harbour
    // is then downloading, which leaves nothing to offer.
    rig.folders['/songs/lantern'] = null;
    expect([await parts.offer.take('full'), await parts.offer.offer('full')]).toEqual([1, null]);
  });

  it('frees the stems that nobody asked for, once no service runs', async () => {
    await parts.mixes.download(pack);
    landStems();
    const { id = '', content } = createMadeArrangements(rig).first(pack) ?? {};
    const setMixer = (fullMixer: boolean) =>
      content && rig.arrangements.update(id, { ...content, arrangement: { ...content.arrangement, fullMixer } });
    // An arrangement that asks for the Full mix keeps it out of the 'light' offer, yet the
    // operator may still remove it and is told which arrangement changes.
    setMixer(true);
    expect([await parts.offer.offer('light'), await parts.removal.ask(pack)]).toEqual([
      null,
      { bytes: 60, playSimple: ['Motion background'] },
    ]);
    setMixer(false);
    inService = true;
    // The choice is counted and left for later, whereas a removal by hand is refused outright.
    expect([await parts.offer.take('light'), parts.removal.remove(pack)]).toEqual([1, 'refusedDuringService']);
    time.pass(SERVICE_CHECK_MS);
    expect(parts.mixes.state(pack).kind).toBe('here');
    inService = false;
    time.pass(SERVICE_CHECK_MS);
    // The removed list stays empty because the change of setting isn't the operator's word on this
    // song.
    expect([parts.mixes.state(pack).kind, removed.all(), parts.removal.remove(pack)]).toEqual([
      'notHere',
      [],
      'failed',
    ]);
  });
});

describe('a playlist', () => {
  beforeEach(() => {
    const made = createMadeArrangements(rig).first(pack);
    if (!made) return;
    const arrangement = { ...made.content.arrangement, fullMixer: true };
    const song = write({ songId: made.songId, ...made.content, arrangement });
    rig.playlists.addSlide({ playlistId: rig.playlistId, layers: { song } });
  });

  it('has the stems fetched that its songs are arranged for, by itself only where it was downloaded before', async () => {
    await parts.playlistMixes.settle();
    // The playlist was never marked as downloaded, so nothing is fetched unattended.
    expect(asked).toBe(0);
    rig.playlists.markFirstDownload(rig.playlistId);
    inService = true;
    parts.playlistMixes.onSongLanded('morning-harbour');
    expect(asked).toBe(0);
    inService = false;
    time.pass(SERVICE_CHECK_MS);
    await turn();
    expect(parts.mixes.state(pack).kind).toBe('downloading');
  });

  it('gets them on a press, but for a song whose stems were taken off this computer', async () => {
    // A press doesn't need that mark; it answers with the id of the stems file, not the package.
    expect(await parts.playlistMixes.fetchFor(rig.playlistId)).toEqual({ fileIds: ['stems'] });
    landStems();
    expect([parts.removal.remove(pack), removed.all()]).toEqual(['removed', [pack]]);
    expect(await parts.playlistMixes.fetchFor(rig.playlistId)).toEqual({ fileIds: [] });
    // Asking for the song directly clears its removal, so playlists may fetch it again.
    expect([await parts.mixes.download(pack), removed.all()]).toEqual([true, []]);
  });
});
