/*
 * Checks what a slide of the live queue offers the automatic pad, where a slideshow appears as its
 * separate slides and each carries the resolved bed. The cases settle whether a slide is keyless,
 * whether the pad must wait for the playing track, and which key the bed lends.
 */
import { expect, it } from 'vitest';
import type { GroupBed } from '../../playback/prepared-slide';
import {
  bindsPadKeyAtRuntimeInPlayback,
  isKeylessInPlayback,
  type QueuedSlide,
  slideshowBedKeyInPlayback,
} from './queued-slide-key';

const song: QueuedSlide = { slideType: 'song', mediaType: 'stems', isGroupChild: false, groupBackground: null };
const file = { fileId: 'f', mediaUrl: 'media://f', title: null, volume: 1, crossfadeSeconds: 0 };
const pool = { theme: 'all', piano: false, christmas: false };
const packageBed = {
  source: 'stock_pool',
  tracks: [],
  mediaUrl: null,
  title: 'All',
  artworkImage: null,
  volume: 0.2,
  crossfadeSeconds: 4,
} as const;

/**
 * A video, so that being in a slideshow is the one thing that can make it keyless.
 */
const over = (audio: GroupBed | null, isGroupChild = true): QueuedSlide => ({
  slideType: 'media',
  mediaType: 'video',
  isGroupChild,
  groupBackground: {
    visual: { type: 'none', mediaUrl: null, color: null, fit: null, loopCrossfade: 0, title: null, thumbnailUrl: null },
    audio,
  },
});

it('has a key of its own only outside a slideshow, and not on a still', () => {
  expect(isKeylessInPlayback(song)).toBe(false);
  // Each change alters one member of the song, so each is shown to be enough by itself.
  for (const changes of [{ slideType: 'background' }, { slideType: 'group' }, { mediaType: 'image' }] as const) {
    expect(isKeylessInPlayback({ ...song, ...changes })).toBe(true);
  }
  expect(isKeylessInPlayback(over(null))).toBe(true);
});

// The columns are the slide, whether its key is bound at runtime, and the key its bed lends. A
// package with a null `pool` does neither, so its pad needn't wait. Outside a slideshow the bed is
// ignored even when the slide carries one.
it.each<[string, QueuedSlide, boolean, string | null]>([
  ['a package', over({ ...packageBed, pool }), true, null],
  ['a package nobody knows', over({ ...packageBed, pool: null }), false, null],
  ['a file in D', over({ ...file, key: 'D' }), false, 'D'],
  ['a file without a key', over({ ...file, key: null }), false, null],
  ['no bed', over(null), false, null],
  ['a package, outside its slideshow', over({ ...packageBed, pool }, false), false, null],
  ['a file in D, outside its slideshow', over({ ...file, key: 'D' }, false), false, null],
  ['no slideshow', song, false, null],
])('over %s', (_, slide, atRuntime, bedKey) => {
  expect(bindsPadKeyAtRuntimeInPlayback(slide)).toBe(atRuntime);
  expect(slideshowBedKeyInPlayback(slide)).toBe(bedKey);
});
