/*
 * Tests how a slide's musical key is found, stored and reported, with a store whose answers the
 * test gives by hand. Each question waits in `asked` until it is answered, which leaves room to
 * change the slide, or put its playlist on air, in between. The tests then compare the answer with
 * the key on the slide, the log and the reported changes.
 */
import { beforeEach, expect, it } from 'vitest';
import type { ItemDetailsAnswer } from '../../../shared/ipc/catalogue';
import { project } from '../../../shared/slides/legacy/project';
import { createColumnWriter } from '../save/write-columns';
import { createPlaylistRig, type PlaylistRig } from '../testing/playlist-rig';
import { createSlideKeys } from './slide-keys';

const keyed = (value: string, fromCache = false): ItemDetailsAnswer => ({
  success: true,
  data: { specifications: [{ heading: 'Key', value }] },
  fromCache,
});
const keyless = (fromCache: boolean): ItemDetailsAnswer => ({ success: true, data: {}, fromCache });
/**
 * The status is left out when none is given, as for a request that never reached the service.
 */
const failed = (status?: number): ItemDetailsAnswer => ({ success: false, error: 'no', ...(status && { status }) });

let rig: PlaylistRig;
/** What the store was asked, each question open until it is answered. */
let asked: { readonly itemId: string; answer(details: ItemDetailsAnswer): void }[];
/**
 * Read anew at each question, so a test can put the playlist on air or take it off midway.
 */
let onAir: string | null;
let keys: ReturnType<typeof createSlideKeys>;
beforeEach(() => {
  rig = createPlaylistRig();
  asked = [];
  onAir = null;
  keys = createSlideKeys({
    ...rig,
    itemDetails: { fetch: (itemId) => new Promise((answer) => asked.push({ itemId, answer })) },
    playingPlaylistId: () => onAir,
  });
});

function slideOf(fileId: string, mediaType = 'video', file: Parameters<PlaylistRig['addFile']>[2] = {}): string {
  rig.addFile(fileId, mediaType, file);
  return rig.playlists.addSlide({ playlistId: rig.playlistId, fileId }).id;
}
const stored = (id: string) => project(rig.playlists.getSlide(id)?.layers).music_key;
/**
 * Empties the log as it reads, so each call tells only what came since the last one.
 */
const logged = () => rig.log.lines.splice(0).map(({ name, payload }) => [name.replace('playlists.key.', ''), payload]);

it('takes the key that the file was sold with, and stores it unless the slide is on air', async () => {
  const sound = slideOf('pad', 'audio', { stockKey: 'Eb' });
  const picture = slideOf('wall', 'image', { stockKey: 'Eb' });
  onAir = rig.playlistId;
  // On air the key is told but the slide isn't touched. The array is filled from left to right, so
  // the stored key is read after the answer has come.
  expect([await keys.ensureSlideKey(sound), stored(sound)]).toEqual([{ kind: 'key', key: 'Eb' }, null]);
  onAir = null;
  expect([await keys.ensureSlideKey(sound), stored(sound)]).toEqual([{ kind: 'key', key: 'Eb' }, 'Eb']);
  expect(logged()).toEqual([['stock', { slideId: sound, key: 'Eb' }]]);
  // A picture gets no key even though its file carries one; a slide that doesn't exist and a
  // background have none either.
  const others = [picture, 'gone', rig.playlists.addBackgroundSlide({ playlistId: rig.playlistId }).id];
  for (const id of others) expect(await keys.ensureSlideKey(id)).toEqual({ kind: 'none' });
});

it('asks the store for a song once, and tells who waits for its pads', async () => {
  const film = slideOf('film', 'video', { variantId: 'piano' });
  // The second call comes while the first is open and shares its question, but only the second
  // wants to hear of the pads.
  const answers = [keys.ensureSlideKey(film), keys.ensureSlideKey(film, { queuePads: true })];
  asked[0]?.answer(keyed('F# minor'));
  expect(await Promise.all(answers)).toEqual([1, 2].map(() => ({ kind: 'key', key: 'F#m' })));
  expect([asked.map(({ itemId }) => itemId), stored(film)]).toEqual([['piano'], 'F#m']);
  // One report for two callers: the one that didn't ask for pads causes none.
  expect(rig.changes).toEqual([{ kind: 'key-resolved', playlistId: rig.playlistId }]);
  onAir = rig.playlistId;
  // The slide stores its key by now, so being on air doesn't matter and the store isn't asked
  // again.
  expect(await keys.ensureSlideKey(film)).toEqual({ kind: 'key', key: 'F#m' });
  expect(asked).toHaveLength(1);
});

// A missing key is believed only from a fresh document. From a cached one it counts as offline, so
// that the question stays open.
it.each<[string, ItemDetailsAnswer, object]>([
  ['no network', failed(), { kind: 'refused', reason: 'offline' }],
  ['a lapsed sign-in', failed(401), { kind: 'refused', reason: 'auth' }],
  ['a service in trouble', failed(503), { kind: 'refused', reason: 'server' }],
  ['an old copy without the key', keyless(true), { kind: 'refused', reason: 'offline' }],
  ['an item without a key', keyless(false), { kind: 'none' }],
])('answers for %s', async (_case, details, answer) => {
  const ids = [slideOf('film'), slideOf('other')];
  const answers = ids.map((id) => keys.ensureSlideKey(id));
  for (const question of asked) question.answer(details);
  expect(await Promise.all(answers)).toEqual([answer, answer]);
  // Two slides were refused but a single warning is logged; an item that simply has no key logs
  // nothing.
  expect(logged()).toHaveLength(answer && 'reason' in answer ? 1 : 0);
});

it('leaves alone what the operator has changed meanwhile', async () => {
  const [typed, replaced, started] = [slideOf('film'), slideOf('other'), slideOf('third')];
  const answers = [typed, replaced, started].map((id) => keys.ensureSlideKey(id));
  const service = rig.createService();
  const typedSlide = rig.playlists.getSlide(typed);
  if (typedSlide) createColumnWriter(rig.playlists)(typedSlide, { music_key: 'B' });
  service.changeSlideMedia(replaced, { kind: 'file', fileId: rig.addFile('new', 'video') });
  // Another file is another question.
  const anew = keys.ensureSlideKey(replaced);
  // Three questions from the start and one for the new file, as the open question about the old
  // file isn't shared.
  expect(asked).toHaveLength(4);
  logged();
  asked[0]?.answer(keyed('C'));
  asked[1]?.answer(keyed('C'));
  // The typed key B wins over the C that the store found, and the answer about the replaced file
  // is dropped.
  expect(await Promise.all(answers.slice(0, 2))).toEqual([{ kind: 'key', key: 'B' }, { kind: 'none' }]);
  asked[3]?.answer(keyed('D'));
  expect([await anew, stored(replaced)]).toEqual([{ kind: 'key', key: 'D' }, 'D']);
  // Keeping the typed key leaves no line in the log.
  expect(logged().map(([name]) => name)).toEqual(['stale-file', 'resolved']);
  onAir = rig.playlistId;
  asked[2]?.answer(keyed('E'));
  // The question was put before the playlist went on air, so its answer is still told, but not
  // stored.
  expect([await answers[2], stored(started)]).toEqual([{ kind: 'key', key: 'E' }, null]);
  // A new question while on air is turned away before the store is asked.
  expect(await keys.ensureSlideKey(started)).toEqual({ kind: 'refused', reason: 'busy' });
});

it('finds the keys of a whole playlist, but for one on air, and asks for none twice that has none', async () => {
  const [sound, film] = [slideOf('pad', 'audio', { stockKey: 'A' }), slideOf('film', 'video', { productId: 'clip' })];
  onAir = rig.playlistId;
  await keys.ensureKeysForPlaylist(rig.playlistId);
  expect(stored(sound)).toBeNull();
  onAir = null;
  const swept = keys.ensureKeysForPlaylist(rig.playlistId);
  // The sweep has put its question before its first wait, so it can be answered here already.
  asked[0]?.answer(keyless(false));
  await swept;
  await keys.ensureKeysForPlaylist(rig.playlistId);
  // The second sweep remembers that 'clip' has no key, so one question is all there was. A sweep
  // stores keys without reporting a change.
  expect([stored(sound), stored(film), asked.length, rig.changes]).toEqual(['A', null, 1, []]);
});
