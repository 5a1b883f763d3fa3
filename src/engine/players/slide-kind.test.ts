/*
 * Checks how a prepared slide's fields decide the kind it is played as and which sound is heard,
 * with and without a bed of its own or of its slideshow.
 */
import { expect, it } from 'vitest';
import type { GroupBed, PlayableSlide, SlideshowEntry } from '../../shared/playback/prepared-slide';
import { preparedSlide } from '../../shared/testing/prepared-slide';
import { mediaKindOf, soundOf } from './slide-kind';

const bed = { mediaUrl: 'qxmedia://play/bed', title: null, fileId: 'bed' };

// The last column is what sounds without a bed: the slide's own sound, or null for a silent one.
it.each<[Partial<PlayableSlide>, kind: string, alone: string | null]>([
  [{ mediaType: 'stems' }, 'song', 'primary'],
  [{ mediaType: 'video' }, 'video', 'primary'],
  [{ mediaType: 'audio' }, 'audio', 'primary'],
  [{ mediaType: 'image' }, 'image', null],
  [{ mediaType: 'pdf' }, 'color', null],
  [{ textContent: 'Welcome' }, 'color', null],
])('%j is a %s slide, with a bed too', (changes, kind, alone) => {
  expect(soundOf(preparedSlide(changes))).toMatchObject({ headline: kind, sounding: alone });
  const withBed = preparedSlide({ ...changes, audioBackground: bed });
  expect(soundOf(withBed)).toMatchObject({ headline: mediaKindOf(withBed), sounding: 'background' });
  // Of these rows only the PDF changes its kind with a bed: it has neither a playable type nor
  // words. The row with 'Welcome' stays 'color' because of its text.
  expect(mediaKindOf(withBed)).toBe(changes.mediaType === 'pdf' ? 'music' : kind);
});

it('takes a slideshow for one, whatever its file is', () => {
  const entry: SlideshowEntry = { ...preparedSlide({ mediaType: 'video' }), slideType: 'group', groupBackground: null };
  expect(soundOf(entry)).toEqual({ headline: 'slideshow', sounding: null, splitTrack: false });
});

it("hears a slideshow's bed under its silent slides", () => {
  const audio: GroupBed = { ...bed, volume: 1, crossfadeSeconds: 2, key: null };
  const visual = { type: 'none', mediaUrl: null, color: null, fit: null, loopCrossfade: 0, title: null } as const;
  const groupBackground = { visual: { ...visual, thumbnailUrl: null }, audio };
  expect(soundOf(preparedSlide({ groupBackground }))).toMatchObject({ headline: 'color', sounding: 'background' });
  // A video has a sound of its own, so the slideshow's bed isn't the one heard.
  const video = preparedSlide({ groupBackground, mediaType: 'video', splitTrack: true });
  expect(soundOf(video)).toEqual({ headline: 'video', sounding: 'primary', splitTrack: true });
});
