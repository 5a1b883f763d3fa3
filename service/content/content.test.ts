/*
 * Checks the made-up content against the application's own readers, so that what the service gives
 * out is what the application accepts. The tests cover song manifests, the timing of scores, the
 * choices of service music and the included playlist, first as data and then as applied to a
 * playlist store.
 */
import { expect, it, test } from 'vitest';
import { createPullRig } from '../../src/main/cloud/testing/pull-rig';
import { resolve } from '../../src/shared/service-music/package-tracks';
import { THEMES, themeHasToggles } from '../../src/shared/service-music/selection';
import { incomingDocument } from '../../src/shared/slides/incoming-document';
import { parse } from '../../src/shared/songs/package/reader';
import { read } from '../../src/shared/songs/slide/song-slot';
import { recordOf } from '../../src/shared/values/json';
import { assetsOf } from '../catalogue/content';
import { content } from './content';
import { layOut } from './songs/score';
import { SCORES } from './songs/scores';
import { manifestFor } from './songs/songs';

// Object.keys gives plain strings, so the cast restores the names that manifestFor takes. Each
// score becomes a test of its own.
it.each(Object.keys(SCORES) as (keyof typeof SCORES)[])('%s has a manifest that the application takes', (slug) => {
  const reading = parse(JSON.stringify(manifestFor(slug)));
  expect(reading).toMatchObject({ ok: true, errors: [], warnings: [] });
  const films = content.stock.find(({ id }) => id === 'motion_backgrounds')?.items.map(({ id }) => id);
  // The condition only narrows the type: a failed reading has already stopped the test above. The
  // default background must be one of the stock's films.
  if (reading.ok) expect(films).toContain(reading.pkg.defaultBackground.motion.background);
});

test('a bar that slows down moves all that follows', () => {
  const { secondOf, seconds, sections } = layOut(SCORES['let-the-day-go-down']);
  // The same score without its tempo changes, to compare with.
  const { tempoChanges: _, ...steady } = SCORES['let-the-day-go-down'];
  expect(seconds).toBeGreaterThan(layOut(steady).seconds + 0.5);
  // The last section has to start 2.5 seconds before the end even with the slower bar, which shows
  // that later beats were moved too.
  expect(secondOf(sections.at(-1)?.beat ?? 0)).toBeCloseTo(seconds - 2.5);
});

test('every choice of service music has something in it', () => {
  const toggles = [false, true].flatMap((piano) => [false, true].map((christmas) => ({ piano, christmas })));
  // A theme without toggles is tried once, with both off; the others in all four combinations.
  const choices = THEMES.flatMap((theme) =>
    (themeHasToggles(theme) ? toggles : toggles.slice(0, 1)).map((toggle) => ({ theme, ...toggle })),
  );
  // Compares the failing choices with an empty list, so that a failure names them.
  expect(choices.filter((choice) => resolve(content.serviceMusic, choice).ids.length === 0)).toEqual([]);
});

test('the included playlist names only files that are made first, and songs that can be played', () => {
  const posters = /-small$/;
  // assetsOf puts thumbnails and posters before everything else. Ids ending in -small are taken
  // out, so that the slice below reaches the files from metFirst.
  const made = assetsOf(content).filter(({ id }) => !posters.test(id));
  const ids = made.slice(0, content.metFirst.length).map(({ id }) => id);
  const slides = content.includedPlaylists.flatMap(({ data }) => data.slides).map(recordOf);
  // A slide may name a file directly, in its layers, or both; all are gathered into one list.
  const references = slides.flatMap(({ file_reference, layer_refs }) => [
    ...(file_reference ? [recordOf(file_reference)] : []),
    ...Object.values(recordOf(layer_refs)).map(recordOf),
  ]);
  // References to the stock carry a stock_ prefix that asset ids lack, so it is cut off before
  // comparing.
  expect(
    references.map(({ file_id }) => String(file_id).replace(/^stock_/, '')).filter((id) => !ids.includes(id)),
  ).toEqual([]);
  const songs = slides.filter(({ slide_type }) => slide_type === 'song').map(({ layers }) => incomingDocument(layers));
  // Three times true also fixes the number of song slides: one more or fewer fails as well.
  expect(songs.map((verdict) => verdict.trusted && read(verdict.doc.song) !== null)).toEqual([true, true, true]);
});

test('the application makes the included playlist, with music under both slideshows', () => {
  const { apply, playlists } = createPullRig();
  const [included] = content.includedPlaylists;
  const { playlistId } = apply({ name: included?.name, data: recordOf(included?.data) }, { mode: 'new' });
  const slides = playlists.getSlides(playlistId);
  expect(slides).toHaveLength(included?.data.slides.length ?? 0);
  // Only the two slideshows have a service role, and their order matters: the first plays from all
  // themes, the second from the upbeat one.
  const shows = slides.filter(({ serviceRole }) => serviceRole !== null);
  expect(shows.map(({ layers }) => recordOf(layers.audio).background)).toMatchObject([
    { source: 'pool', pool: { theme: 'all' } },
    { source: 'pool', pool: { theme: 'upbeat' } },
  ]);
});
