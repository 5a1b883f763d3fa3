/*
 * Checks how the pads between songs follow when a song is saved in another key or tempo while the
 * service plays. A helper starts a short playlist through the pad expansion, keeps the unexpanded
 * slides as the baseline, and hands back ways to save a song, to land a pad and to read the queue
 * as one line. A save passes through the song feature to the renewal, which expands the baseline
 * again and compares it with the running queue. The cases differ mainly in where the service
 * stands at that moment, since a pad that sounds must stay.
 */
import { expect, it } from 'vitest';
import { silentLog as log } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { expandPlaylist } from '../../expansion/chain';
import { createAutoPadExpansion } from '../../expansion/pads/auto-pad-expansion';
import { createSessionRig } from '../../testing/session-rig';
import { connector, film, playlistOf, songSlide } from '../../testing/slides';
import { createTakenPlaylist } from '../live-edit/taken-playlist';
import { createSongOnAir } from '../song/song-on-air';
import { createBridgesAhead } from './bridges-ahead';
import { createPadAtEnd } from './pad-at-end';

const toPad = connector({ type: 'auto_pad', autoPadConfig: '{"mode":"hold"}' });
const toShortPad = connector({ type: 'auto_pad', autoPadConfig: '{"mode":"timed","totalTime":10}' });
const song = (id: string, musicKey: string, changes: Parameters<typeof songSlide>[0] = {}) =>
  songSlide({ id, musicKey, transition: toPad, ...changes });
const walkIn = film('walk-in', { musicKey: 'C', transition: toPad });
const sunday = [
  walkIn,
  song('one', 'G'),
  song('two', 'D', { transition: toShortPad }),
  song('three', 'A', { transition: null }),
];

/** A running playlist whose songs are saved anew, on a computer that has pads in these keys. */
function service(slides: readonly PreparedSlide[] = sunday, keysHere = ['C', 'D', 'F', 'G', 'A']) {
  // The lookups below read this set anew at each call, so a key that landPad adds later is found
  // by the next expansion.
  const keys = new Set(keysHere);
  let bridges = 0;
  const pads = {
    getAvailablePadKeys: () => [...keys],
    getPadByKey: (key: string) =>
      keys.has(key) ? { fileId: `pad-${key}`, localPath: `/${key}`, previewImagePath: null, extension: null } : null,
  };
  const mintId = () => `${++bridges}`;
  const chain = [
    createAutoPadExpansion({ pads, filesOf: () => new Map(), keptCopy: () => null, padGain: () => 1, mintId, log }),
  ];
  const expand = (prepared: readonly PreparedSlide[]) => expandPlaylist(prepared, chain, log);
  const asIs = <Copy>(copy: Copy) => copy;
  const taken = createTakenPlaylist({ withBedVolume: asIs, withVocalLevel: asIs, withSongSlot: asIs });
  const rig = createSessionRig({
    fileSeconds: { 'walk-in': 600, 'package-1': 20 },
    features(session) {
      const padAtEnd = createPadAtEnd({ session, chain, log });
      const { renew: renewBridges, landed } = createBridgesAhead({ session, taken, expand, padAtEnd });
      // Without its connector the song asks for no pads, so the expansion answers with the song
      // alone.
      const asQueued = (slide: PreparedSlide) => expand([{ ...slide, transition: null }])[0] ?? slide;
      return {
        padAtEnd,
        liveEdit: { landed },
        song: createSongOnAir({ session, asQueued, savedInService: taken.takeSong, renewBridges, log }),
      };
    },
  });
  // The baseline is taken without pads, because the renewal runs the expansion over it itself. The
  // session starts with the pads already in.
  taken.take(playlistOf(slides), null);
  rig.session.start(playlistOf(expand(slides)));
  rig.session.play();
  return {
    ...rig,
    save: (slide: PreparedSlide) => rig.features.song.takeSave(slide.id, () => ({ slide, slot: null })),
    landPad(key: string) {
      keys.add(key);
      rig.features.song.padLanded();
    },
    // Pads show as their key and slides as their id. At the start the places are walk-in 0, C 1, G
    // 2, one 3, G 4, D 5, two 6, D 7, A 8, three 9, which the jumps below rely on.
    queue: () =>
      rig.session
        .getPlaylistInfo()
        ?.slides.map(({ id, musicKey, isPseudo }) => (isPseudo ? musicKey : id))
        .join(' '),
  };
}

it('builds the pads on both sides of a song anew that is moved to another key, and no others', () => {
  const { save, queue, session, told } = service();
  expect(queue()).toBe('walk-in C G one G D two D A three');
  const before = session.getPlaylistInfo()?.slides ?? [];
  // Two semitones below G is F, so the pad before the song and the one after it change.
  save(song('one', 'G', { keyOffset: -2 }));
  expect(queue()).toBe('walk-in C F one F D two D A three');
  expect(session.getPlaylistInfo()?.slides.slice(-4)).toEqual(before.slice(-4));
  expect(told('playback:preload-slide').at(-1)?.slide?.musicKey).toBe('C');

  // In the key of the song before, one pad does for both. It rises under the last chord, which is shorter at another tempo.
  const leadSec = () => session.getPlaylistInfo()?.slides.find(({ id }) => id === 'two')?.transition?.naturalEndLeadSec;
  expect(leadSec()).toBe(4);
  // Three semitones above D is F, where song one stands by now. The lead of 4 s at 1.1 times the
  // tempo is 3.636 s, rounded to 3.64.
  save(song('two', 'D', { keyOffset: 3, playbackRate: 1.1, transition: toShortPad }));
  expect(queue()).toBe('walk-in C F one F two F A three');
  expect(leadSec()).toBe(3.64);
});

it('leaves the pad alone that sounds, or that a crossfade brings, and no other on either side of it', () => {
  const { save, queue, session, time } = service();
  session.next();
  expect(session.getState().transitionState).toBe('transitioning');
  // The crossfade targets place 1, which counts as on air already. C stays there, while the G at
  // place 2 can still become F.
  save(song('one', 'G', { keyOffset: -2 }));
  expect(queue()).toBe('walk-in C F one F D two D A three');
  time.pass(5000);
  session.next();
  time.pass(5000);
  // Now the F at place 2 sounds and stays, though the song is back in G. The pads behind the song
  // are still ahead and are built anew.
  save(song('one', 'G'));
  expect(queue()).toBe('walk-in C F one G D two D A three');
  expect(session.getState()).toMatchObject({ currentIndex: 2, isPlaying: true });
});

it('keeps the pads whose new key isn’t here until it has been downloaded', () => {
  const { save, queue, landPad } = service();
  // Three semitones above G is Bb, for which there is no pad yet.
  save(song('one', 'G', { keyOffset: 3 }));
  expect(queue()).toBe('walk-in C G one G D two D A three');
  landPad('Bb');
  expect(queue()).toBe('walk-in C Bb one Bb D two D A three');
});

it('has the pads follow a song that was moved once it had been played, and as many as it takes once it plays again', () => {
  const { save, queue, session } = service();
  session.goToSlideByOperator(7);
  // Five semitones below G is D, the key of song two, so one pad would do. The service is past
  // that bridge, and dropping a pad would shift what plays at place 7, so both places take D.
  save(song('one', 'G', { keyOffset: -5 }));
  expect(queue()).toBe('walk-in C D one D D two D A three');
  expect(session.getState()).toMatchObject({ currentIndex: 7, isPlaying: true });
  // Loading song one puts its bridge ahead again, so it may shrink to the single D.
  session.goToSlideByOperator(3);
  expect(queue()).toBe('walk-in C D one D two D A three');
  expect(session.getState()).toMatchObject({ currentSlideId: 'one', isPlaying: true });
});

it('has the pads follow that the operator has put after the slide on air, and those that they replace', () => {
  const { save, queue, session } = service();
  session.togglePadAtEnd();
  save(song('one', 'G', { keyOffset: -2 }));
  expect(queue()).toBe('walk-in C F one F D two D A three');
  // The removal brings back the planned bridge that was set aside. It was renewed by the same
  // save, so F returns and not the old G.
  session.togglePadAtEnd();
  expect(queue()).toBe('walk-in C F one F D two D A three');
});

it('has the second of the pads follow that the operator has put there, while the first sounds', () => {
  const { save, queue, session, time } = service();
  session.togglePadAtEnd();
  session.next();
  time.pass(5000);
  save(song('one', 'G', { keyOffset: -2 }));
  expect(queue()).toBe('walk-in C F one F D two D A three');
  expect(session.getState()).toMatchObject({ currentIndex: 1, isPlaying: true });
  session.next();
  time.pass(5000);
  save(song('one', 'G'));
  expect(queue()).toBe('walk-in C F one G D two D A three');
  // Back on the first pad, the second no longer sounds and catches up from F to G.
  session.previous();
  expect(queue()).toBe('walk-in C G one G D two D A three');
  expect(session.getState()).toMatchObject({ currentIndex: 1, isPlaying: true });
  session.goToSlideByOperator(0);
  expect(queue()).toBe('walk-in C G one G D two D A three');
});

it('has the pad follow that waits for a song played on its own', () => {
  const { session, queue } = service();
  session.startPreview(song('alone', 'G', { transition: null }), { confirmed: true, asSingle: true });
  session.togglePadAtEnd();
  expect(queue()).toBe('alone G');
  // The song isn't in the baseline, so nothing planned is found for it; its pad is built from the
  // slide in the queue, two semitones down.
  session.setKeyTempo(-2, 1);
  expect(queue()).toBe('alone F');
});
