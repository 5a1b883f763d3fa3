/*
 * Checks which mixer groups the song controls offer, and how changes made for one play lie over
 * the slide's own settings. Every case goes through one helper that starts from an unchanged
 * example song, so it names only the facts that differ.
 */
import { expect, it } from 'vitest';
import type { SongMixes } from '../../../../../shared/playback/song-on-air';
import { NO_SONG_LIVE } from '../../../../../shared/songs/live/changes';
import { songEditPreviewSlideId } from '../../../../../shared/songs/slide/unstored-slide-ids';
import { exampleSongSlide } from '../../../testing/example-song';
import { type SongControlsFacts, songControlsView, vocalLevelOf } from './song-controls';

const slide = exampleSongSlide();

/**
 * The given facts are spread last and so replace the defaults, in which nothing is heard yet and
 * nothing is changed.
 */
function viewOf(facts: Partial<SongControlsFacts> = {}) {
  return songControlsView({ currentSlide: slide, songLive: null, songCapo: null, keyOffset: 0, heard: null, ...facts });
}

const withMixes = (hasSimple: boolean, hasFull: boolean) => {
  const mixes: SongMixes = { hasSimple, hasFull };
  const download = slide.song?.download;
  return exampleSongSlide({}, { download: download ? { ...download, mixes } : null });
};

// What is heard outranks the switch: turned off, it leaves 1 group, but 6 while the Full mix
// sounds. An undefined count means there is no view at all, not an empty one.
it.each<[what: string, facts: Partial<SongControlsFacts>, groups: number | undefined]>([
  ['on the Full mix, every group', {}, 6],
  ['on the Simple mix, the vocals', { heard: 'simple' }, 1],
  ['where only the Simple mix is here', { currentSlide: withMixes(true, false) }, 1],
  ['with the switch turned off for this play', { songLive: { ...NO_SONG_LIVE, fullMixer: false } }, 1],
  [
    'with the switch turned off while the Full mix sounds',
    { songLive: { ...NO_SONG_LIVE, fullMixer: false }, heard: 'full' },
    6,
  ],
  ['without either mix', { currentSlide: withMixes(false, false) }, undefined],
  ['without a copy of the song', { currentSlide: exampleSongSlide({}, { download: null }) }, undefined],
  ['without a slide', { currentSlide: null }, undefined],
])('%s', (_what, facts, groups) => expect(viewOf(facts)?.groups.length).toBe(groups));

it('leaves the instruments of an arrangement to whoever edits it', () => {
  const view = viewOf({ currentSlide: exampleSongSlide({ id: songEditPreviewSlideId('song-slide') }) });
  // A missing view would give undefined and fail, so this also proves that the controls are still
  // there.
  expect(view?.groups.flatMap(({ stems }) => stems)).toEqual([]);
});

it('shows this play’s changes over the slide’s own', () => {
  const view = viewOf({ songLive: { ...NO_SONG_LIVE, groups: { vocals: { level: 0.4 } } }, songCapo: 3 });
  expect([view && vocalLevelOf(view), view?.capoFret, view?.changed, viewOf()?.changed]).toEqual([0.4, 3, true, false]);
});
