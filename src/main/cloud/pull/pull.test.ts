/*
 * Checks how a playlist's payload becomes rows of this computer, and how the account's answer is
 * read before that. The tests push or apply payloads through a rig made anew for each of them,
 * then read back slides, transitions, playlist fields and log lines. Expected lists are compared
 * whole, so an extra slide or log line fails a test too.
 */
import { beforeEach, expect, it } from 'vitest';
import { cloudPlaylistFromAnswer } from '../account/cloud-playlist';
import { createPullRig } from '../testing/pull-rig';

let rig: ReturnType<typeof createPullRig>;
beforeEach(() => {
  rig = createPullRig();
});

/**
 * `given` is spread last, so a `slide_type` in it takes the place of 'background'.
 */
const card = (position: number, custom_title: string, given = {}) => ({
  ...{ position, custom_title, slide_type: 'background' },
  ...given,
});
/**
 * Writes a slide as one string: a leading space for one inside a group, the service role in
 * brackets, as in ' one' or 'Last (post)'.
 */
const slidesOf = (playlistId: string) =>
  rig.playlists.getSlides(playlistId).map(({ customTitle, groupId, serviceRole }) => {
    const place = groupId ? ' ' : '';
    return `${place}${customTitle}${serviceRole ? ` (${serviceRole})` : ''}`;
  });

it('a playlist comes back from the account as it went', () => {
  const { playlistId, playlists } = rig;
  rig.addFile('film', 'video');
  rig.addFile('countdown', 'video', { accessType: 'stock', status: 'failed' });
  rig.addFile('photo', 'image', { accessType: 'user_media', contentHash: 'aa', localPath: '/photo.jpg' });
  const { Show = '', Last = '' } = rig.addCards('First', 'Show', ' one', ' two', 'Last');
  playlists.addSlide({ playlistId, fileId: 'film', serviceRole: 'pre' });
  playlists.addSlide({ playlistId, fileId: 'photo', groupId: Show });
  playlists.addSlide({ playlistId, fileId: 'countdown' });
  playlists.setTransition({ playlistId, fromSlideId: Show, type: 'crossfade', fadeInDurationSeconds: 1.5 });
  playlists.setTransition({ playlistId, fromSlideId: Last, type: 'auto_pad', presenterNotes: 'Softly' });
  playlists.update(playlistId, { finalAction: 'loop', totalDurationSeconds: 95 });
  // Going through JSON drops undefined fields, so that the payload applied below is what could
  // really travel.
  const sent = JSON.parse(JSON.stringify(rig.push(playlistId)));
  expect(sent.user_file_hashes).toEqual(['aa']);

  const pulled = rig.apply({ id: 'cloud', ...sent }, { mode: 'new' });
  // All three files have rows here, so none has to be downloaded, not even the stock file whose
  // status is 'failed'.
  expect(pulled.filesToDownload).toEqual([]);
  expect(pulled.resolvedStoreRefs).toMatchObject([{ file_id: 'film' }]);
  expect(rig.playlists.getById(pulled.playlistId)).toMatchObject({ serverId: 'cloud', title: 'Sunday' });
  // A slideshow is told by its id, which is another one here; only a song is read from its document.
  const told = (payload: unknown) =>
    JSON.stringify(payload, (key, value) => (key === 'group_id' || key === 'layers' ? undefined : value));
  // Compared as text, so the order of the keys counts as well as the values.
  expect(told(rig.push(pulled.playlistId))).toBe(told(sent));
});

it('slides and connectors find each other by the entries that they were made from', () => {
  const slides = [
    card(0, 'lost', { group_id: 'g' }),
    ...[card(1, 'Show', { slide_type: 'group', group_id: 'g' }), card(5, 'one', { group_id: 'g' })],
    ...[card(2, 'Next', { service_role: 'post' }), card(3, 'Last', { service_role: 'post' })],
  ];
  // Both entries for position 2 belong to 'Next' and end as one transition: a cut, with the pause
  // kept as a hold in the slide's timing. No slide has position 9, so that entry leaves nothing.
  const transitions = [
    { from_position: 2, type: 'crossfade' },
    { from_position: 2, type: 'pause_until_advanced' },
    { from_position: 9, type: 'crossfade' },
  ];
  const { playlistId } = rig.apply({ data: { slides, transitions } }, { mode: 'new' });
  // 'lost' names group g before the group's own entry has come, so it is kept as a slide outside
  // of it, and that is logged.
  expect(slidesOf(playlistId)).toEqual(['lost', 'Show', ' one', 'Last (post)', 'Next (post)']);
  const next = rig.playlists.getSlides(playlistId)[4];
  expect(rig.playlists.getTransitionsByPlaylist(playlistId)).toMatchObject([{ fromSlideId: next?.id, type: 'cut' }]);
  expect(next?.layers.timing).toMatchObject({ policy: 'hold' });
  // The only line is about the slideshow; the connector of position 9 is dropped without one.
  expect(rig.log.lines.map(({ name }) => name)).toEqual(['cloud.pull.unknown-slideshow']);
});

it('a copy is replaced with what only this computer knows of it, and stays when the new one fails', () => {
  const old = rig.playlists.create({ title: 'Old', description: 'Ours' }).id;
  rig.playlists.update(old, { defaultId: 'sample' });
  const replace = (slides: object[]) =>
    rig.apply({ id: 'cloud', name: 2024, data: { slides } }, { mode: 'replace', existingPlaylistId: old });
  // The first card is valid and the second isn't, so the failure comes from within a payload that
  // is partly good.
  expect(() => replace([card(0, 'One'), card(1, 'Two', { slide_type: 'hologram' })])).toThrow("'slide_type'");
  // Neither is the old copy gone nor has a half-made one stayed.
  expect(rig.playlists.getAll().map(({ title }) => title)).toEqual(['Sunday', 'Old']);

  const { playlistId } = replace([card(0, 'One')]);
  expect(rig.playlists.getById(old)).toBeNull();
  // The numeric name becomes text, and what the payload lacks, the description and `defaultId`,
  // comes from the replaced copy.
  expect(rig.playlists.getById(playlistId)).toMatchObject({
    ...{ title: '2024', description: 'Ours', defaultId: 'sample', serverId: 'cloud' },
    ...{ finalAction: 'pause', totalDurationSeconds: 0, slideCount: 1 },
  });
  // The payload carries an id, yet a duplicate gets no `serverId`; without a name it is
  // 'Untitled'.
  const copy = rig.apply({ id: 'cloud', data: {} }, { mode: 'duplicate' });
  expect(rig.playlists.getById(copy.playlistId)).toMatchObject({ title: 'Untitled', serverId: null });
});

it("a song's document that can't be trusted leaves the slide as its columns tell it", () => {
  const layers = JSON.stringify({ v: 1, song: { songId: 'grace' }, visual: { kind: 'hologram' } });
  const slides = [card(0, 'Song', { slide_type: 'song', layers }), card(1, 'Card', { layers: '{"v":1}' })];
  const { playlistId } = rig.apply({ data: { slides } }, { mode: 'new' });
  expect(slidesOf(playlistId)).toEqual(['Song', 'Card']);
  // One line only: the second card isn't a song, so its incomplete document is passed over
  // silently.
  expect(rig.log.lines).toMatchObject([
    { name: 'cloud.pull.song-document-refused', payload: { position: 0, reason: 'invalid' } },
  ]);
});

it('an answer without a playlist is no empty playlist', () => {
  const { data } = cloudPlaylistFromAnswer({ playlist: { data: {} } }, 'asked');
  expect(data).toEqual({});
  // An id that isn't text gives way to the one that was asked for.
  expect(cloudPlaylistFromAnswer({ playlist: { data: {}, id: 4, name: 'A' } }, 'asked')).toMatchObject({ id: 'asked' });
  for (const answer of [null, {}, { playlist: {} }, { playlist: { data: [] } }]) {
    expect(() => cloudPlaylistFromAnswer(answer, 'asked')).toThrow('carried no');
  }
});
