/*
 * Checks the operator's levels: how far a value may go, which slide or session it reaches, and
 * what the windows hear of it. Most cases compare the pushes with the state that the session gives
 * out, because a window that opens later has only the latter to go by. Calls made without a
 * session are covered where they behave differently.
 */
import { expect, it } from 'vitest';
import { createSessionRig } from '../testing/session-rig';
import { film, playlistOf, songSlide, still } from '../testing/slides';

// A key of 2.7 is cut to 2 and a tempo of 1.25 held at 1.1. A tempo of 0 counts as none and
// becomes 1, not the lowest allowed; NaN gives the neutral 0 and 1.
it.each([
  [2.7, 1.25, 2, 1.1],
  [-3, 0, -2, 1],
  [Number.NaN, Number.NaN, 0, 1],
  [1, 0.95, 1, 0.95],
])('holds a key of %d and a tempo of %d to their limits', (askedKey, askedRate, keyOffset, playbackRate) => {
  const { session, told } = createSessionRig();
  session.startPreview(film('one'), { asSingle: true });
  session.setKeyTempo(askedKey, askedRate);
  expect(told('playback:key-tempo-change')).toEqual([{ keyOffset, playbackRate }]);
  expect(session.getPublicState()?.currentSlide).toMatchObject({ keyOffset, playbackRate });
});

// The place in the media stays and the session's own time moves: at 1.1, 33 s of media are 30 s of
// the slide, and 110 s last 100.
it('plays on from the same place of the media at another tempo', () => {
  const { session } = createSessionRig({ withoutWindow: true, fileSeconds: { one: 110 } });
  session.startPreview(film('one'), { asSingle: true });
  session.play();
  session.updateMediaTime({ currentTime: 33, duration: 110, occupancyId: '1' });
  session.setKeyTempo(0, 1.1);
  expect(session.getPublicState()?.currentTime).toBeCloseTo(30, 9);
  expect(session.getPublicState()?.slideDuration).toBeCloseTo(100, 9);
});

// `setKeyTempo` returns before its push for anything but a single item.
it('leaves the key and tempo of a service to its slides', () => {
  const { session, told } = createSessionRig();
  session.start(playlistOf([film('one')]));
  session.setKeyTempo(2, 1.1);
  expect(told('playback:key-tempo-change')).toEqual([]);
});

// The song slide answers with its `padLevel`, which follows the talk pads. A level of 1.5 goes out
// as asked, but the slide's volume stops at 1; `onAir` is null for it because the talk pad is the
// one playing.
it('moves the pads of one purpose through the whole queue, and those inside songs with the talk pads', () => {
  const { session, told } = createSessionRig();
  const talk = still('talk', { padPurpose: 'talk', volume: 0.25 });
  session.start(playlistOf([talk, songSlide(), still('link', { padPurpose: 'link' })]));
  session.setPadLevel('talk', 0.4);
  session.setPadLevel('link', 1.5);
  const slides = session.getPlaylistInfo()?.slides;
  expect(slides?.map(({ volume, song }) => song?.padLevel ?? volume)).toEqual([0.4, 0.4, 1]);
  expect(told('playback:pad-level-change')).toEqual([
    { purpose: 'talk', level: 0.4, onAir: { slideId: 'talk', volume: 0.4 } },
    { purpose: 'link', level: 1.5, onAir: null },
  ]);
});

// The slideshow picture is stored under its source, 'row'; the pad has no source and the preview
// no row, so neither is listed. The pushes count every call: one without a session, three in the
// playlist, two for single items.
it('keeps a vocal level where the slide is stored', () => {
  const rows: string[] = [];
  const features = { levels: { dragVocal: (rowId: string) => void rows.push(rowId) } };
  const { session, told } = createSessionRig({ features });
  session.setVocalLevel(0.5);
  const picture = { isGroupChild: true, groupId: 'show', groupChildSourceId: 'row' };
  session.start(playlistOf([film('one'), film('pseudo_group_1', picture), film('pseudo_pad_1')]));
  for (const index of [0, 1, 2]) {
    session.goToSlideByOperator(index);
    session.setVocalLevel(0.5);
  }
  for (const id of ['slide', 'preview_slide']) {
    session.startPreview(film(id), { asSingle: true, confirmed: true });
    session.setVocalLevel(0.5);
  }
  expect(rows).toEqual(['one', 'row', 'slide']);
  expect(told('playback:split-track-change')).toHaveLength(6);
});

// With no row to store it in, the level is put on the slide in memory, where the public state
// finds it.
it('keeps the vocal level of an item that is stored nowhere for as long as it plays', () => {
  const { session } = createSessionRig();
  session.startPreview(film('preview_one'), { asSingle: true });
  session.setVocalLevel(0.4);
  expect(session.getPublicState()?.currentSlide?.rightVolume).toBe(0.4);
});

// The first call comes before any session and pushes nothing, which is why two calls leave one
// push.
it('holds a volume between silence and as recorded', () => {
  const { session, told } = createSessionRig();
  session.setVolume(0.5);
  session.start(playlistOf([film('one')]));
  session.setVolume(1.4);
  expect(told('playback:volume-change')).toEqual([{ volume: 1 }]);
  expect(session.getPublicState()?.volume).toBe(1);
});
