/*
 * Stores edits while a playlist runs on a clock that the tests move, then applies, reverts or
 * lists them and compares the queue with what is expected. A variable stands for the library:
 * `edit` replaces it, and nothing that plays changes until `apply` or one of the take calls runs.
 * While a crossfade is under way, those wait until it has landed. Copies for a revert are told
 * apart by their titles. The tests go through single situations, and one property test through
 * random edits and presses.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { noGroupVisual } from '../../../../shared/playback/blank-slide';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { CapturedPlaylist } from '../../../db/playlists/captured-playlist';
import { createAvailabilityFilter } from '../../expansion/availability';
import { expandPlaylist } from '../../expansion/chain';
import type { PreparedPlaylist } from '../../session/ports/start';
import { createPadStep } from '../../testing/pad-step';
import { createSessionRig } from '../../testing/session-rig';
import { connector, film, playlistOf, songSlide, still } from '../../testing/slides';
import { createLiveLevels } from '../levels/live-levels';
import { createBridgesAhead } from '../pads/bridges-ahead';
import { createExitBridge } from '../pads/exit-bridge';
import { createPadAtEnd } from '../pads/pad-at-end';
import { createLiveEdit } from './live-edit';
import { createTakenPlaylist } from './taken-playlist';

/**
 * Leads to the next slide over pads in the two keys, which `queue` shows as "pad A pad B".
 */
const toPad = connector({ type: 'auto_pad', autoPadConfig: '{}' });
const song = (id: string, musicKey: string, changes: Parameters<typeof film>[1] = {}) =>
  film(id, { musicKey, ...changes });

/** The rows of a copy are told by the title alone: how they are written is the library's to say. */
const captured = (title: string): CapturedPlaylist => ({
  playlistId: 'playlist-1',
  title,
  description: null,
  finalAction: null,
  rows: [],
});

/** A running playlist that is edited as it is stored: `edit` stores it anew. */
function service(slides: readonly PreparedSlide[]) {
  // Read anew at each call of `prepare`, `pending` and `revert`, so they see the latest `edit`
  // while the queue still holds what it took before.
  let stored: PreparedPlaylist = playlistOf(slides);
  let version = 1;
  const library = { isReadable: true };
  const rig = createSessionRig({
    fileSeconds: { a: 30, b: 30, c: 30, d: 30, e: 30 },
    features(session, log, { timers }) {
      const chain = [createAvailabilityFilter(log), createPadStep()];
      const padAtEnd = createPadAtEnd({ session, chain, log });
      const taken = createTakenPlaylist({
        withBedVolume: (copy) => copy,
        // The level goes into the title, which shows after a revert whether the copy has taken
        // what was heard.
        withVocalLevel: (copy, slideId, level) => ({ ...copy, title: `${copy.title}, ${slideId} at ${level}` }),
        withSongSlot: (copy) => copy,
      });
      const levels = createLiveLevels({
        session,
        timers,
        taken,
        log,
        storeBedLevel: () => undefined,
        storeVocalLevel: () => undefined,
      });
      const expand = (prepared: readonly PreparedSlide[]) => expandPlaylist(prepared, chain, log);
      const liveEdit = createLiveEdit({
        session,
        taken,
        log,
        pads: padAtEnd,
        bridges: createBridgesAhead({ session, taken, expand, padAtEnd }),
        aroundRevert: levels.aroundRevert,
        expand,
        prepare: () => stored,
        // Answers for whatever file is asked for. The addresses for playing and for naming it
        // differ, and both are marked as new, so a slide shows whether it was changed.
        filesNow: (fileIds) =>
          new Map(
            fileIds.map((fileId) => [
              fileId,
              {
                playedUrl: `file:///${fileId}?new`,
                namedUrl: `qxmedia://play/${fileId}?new`,
                thumbnailUrl: 'file:///small',
                durationSeconds: 12,
              },
            ]),
          ),
        capture: () => (library.isReadable ? captured(`version ${version}`) : null),
        // Joins the copy, the ids that the Apply took and the fresh copy in one title, as in
        // "version 1, bd of version 2".
        revertCopy: (copy, fresh, applied) => ({
          ...copy,
          title: `${copy.title}, ${[...(applied?.slideIds ?? [])].join('')} of ${fresh.title}`,
        }),
      });
      return { padAtEnd, exitBridge: createExitBridge({ session, chain, log }), levels, liveEdit };
    },
  });
  const { liveEdit } = rig.features;
  rig.session.start(stored);
  rig.session.play();
  const written: string[] = [];
  return {
    ...rig,
    library,
    written,
    edit(...edited: readonly PreparedSlide[]) {
      stored = { ...stored, slides: edited };
      version += 1;
    },
    // `changes` goes into this call alone; what is stored stays without it.
    apply: (changes: Partial<PreparedPlaylist> = {}) => liveEdit.apply({ ...stored, ...changes }),
    pending() {
      const diff = liveEdit.pending(() => stored);
      return typeof diff === 'string'
        ? diff
        : diff.entries.map(({ type, slideId, bucket }) => `${type} ${slideId} ${bucket}`);
    },
    revert: () =>
      liveEdit.revert(
        ({ title }) => void written.push(title ?? ''),
        () => stored,
      ),
    // Cuts the number off a pad's id, so that pseudo_pad_A_1 reads "pad A" and a test needn't know
    // how pads are numbered.
    queue: () =>
      rig.session
        .getPlaylistInfo()
        ?.slides.map(({ id }) => id.replace(/pseudo_pad_(.+)_\d+/, 'pad $1'))
        .join(' '),
    onAir: () => rig.session.getState().currentIndex,
  };
}

const [a, b, c, d, e] = [song('a', 'A'), song('b', 'B'), song('c', 'C'), song('d', 'D'), song('e', 'E')];

it('takes the edits ahead of the service, and counts those that it holds back until it plays again', () => {
  const { session, edit, apply, pending, queue, told } = service([a, b, c, d]);
  session.next();
  edit({ ...a, volume: 0.5 }, { ...b, volume: 0.5 }, e, { ...d, volume: 0.5 });
  expect(pending()).toEqual([
    'insert e upcoming',
    'delete c upcoming',
    'edit a past',
    'edit b current',
    'edit d upcoming',
  ]);
  // Of the five edits, three are ahead: e comes in, c goes and d is turned down. b is on air and a
  // has played, which makes two that can't be applied.
  expect(apply({ title: 'Easter', finalAction: 'stop' })).toEqual({
    deferred: false,
    counts: { total: 5, upcoming: 3, current: 1, past: 1, notApplicable: 2 },
    summary:
      'Applied 3 changes. 1 change to the currently-playing slide was not applied — stop and restart the playlist to use it, or revert in the editor. 1 change to already-played slide will apply on the next play.',
    currentDeleted: false,
  });
  expect(queue()).toBe('a b e d');
  expect(session.getPlaylistInfo()?.slides.map(({ volume }) => volume)).toEqual([1, 1, 1, 0.5]);
  expect(session.getPublicState()).toMatchObject({ playlistTitle: 'Easter', finalAction: 'exit', currentSlideId: 'b' });
  expect(told('playback:preload-slide').at(-1)?.slide?.id).toBe('e');
  // The new baseline has a and b as they were and e and d as they are stored, so the two held back
  // are still told.
  expect(pending()).toEqual(['edit a past', 'edit b current']);
});

it('plays a slide again that has played and was moved ahead, on the connector of the copy on air', () => {
  const { session, time, edit, apply, pending, queue, onAir } = service([a, b, c]);
  session.next();
  edit(b, a, c);
  apply();
  // The played a stays in the queue, but the baseline drops it there and holds it once, after b.
  // That equals what is stored, so nothing waits.
  expect([queue(), pending()]).toEqual(['a b a c', []]);
  session.next();
  edit(b, { ...a, transition: connector({ overlapDuration: 4 }) }, c);
  // The slide on air has another connector and no other change, which counts as upcoming and can
  // be applied.
  expect(apply()).toMatchObject({ counts: { upcoming: 1, current: 0 } });
  expect(session.getPlaylistInfo()?.slides.map(({ transition }) => transition?.overlapDuration)).toEqual([
    undefined,
    undefined,
    4,
    undefined,
  ]);
  // The song lasts 30 seconds and its new crossfade 4, so that begins at 26. At 27 it is under
  // way, and the second a is still the current slide.
  time.pass(27_000);
  expect([onAir(), session.getState().transitionState]).toEqual([2, 'transitioning']);
});

it('waits for a crossfade to land, and is forgotten when that is called off or the edits are reverted', () => {
  const { session, time, edit, apply, revert, queue } = service([{ ...a, transition: connector() }, b, c]);
  // Applies in the middle of the crossfade from a to b. As the queue must still be a b c, each
  // later round also shows that the Apply of the round before was dropped.
  const fadeAndApply = () => {
    session.goToSlideByOperator(0);
    time.pass(1000);
    session.next();
    expect(apply()).toEqual({ deferred: true });
    expect(queue()).toBe('a b c');
  };
  edit(a, b, d);
  fadeAndApply();
  // Two presses leave the pause as it was, but the crossfade has been called off, and the waiting
  // Apply with it.
  session.togglePauseAtEnd();
  session.togglePauseAtEnd();
  fadeAndApply();
  expect(revert()).toBe('reverted');
  // Longer than the crossfade of 2 seconds, so an Apply that outlived the revert would show in the
  // queue.
  time.pass(3000);
  expect(queue()).toBe('a b c');
  fadeAndApply();
  time.pass(3000);
  expect([queue(), session.getState().currentSlideId]).toEqual(['a b d', 'b']);
});

it('keeps the pads that the operator has put after the slide on air, and what comes once they go', () => {
  const { session, edit, apply, queue } = service([a, b, c]);
  session.togglePadAtEnd();
  expect(queue()).toBe('a pad A pad B b c');
  edit({ ...a, transition: toPad }, e, c);
  apply();
  // e is taken, but the pads that the operator put there stay as they are, with pad B although b
  // has gone.
  expect(queue()).toBe('a pad A pad B e c');
  session.togglePadAtEnd();
  // Now the stored connector has its turn, and its bridge ends in the key of the slide that
  // follows.
  expect(queue()).toBe('a pad A pad E e c');
  expect(session.getPlaylistInfo()?.slides[0]?.transition).toMatchObject({ type: 'crossfade', overlapDuration: 5 });
});

it('builds the bridge after the slide on air anew, and plays one out that it stands on', () => {
  const { session, edit, apply, queue, onAir } = service([a, b, c]);
  edit({ ...a, transition: toPad }, b, c);
  apply();
  expect(queue()).toBe('a pad A pad B b c');
  edit({ ...a, transition: toPad }, d, c);
  apply();
  expect(queue()).toBe('a pad A pad D d c');
  session.goToSlideByOperator(1);
  edit(a, e, c);
  apply();
  // The service stands on pad A, so the bridge stays as it was built, though its connector has
  // gone and d with it. The edit shows after pad D.
  expect([queue(), onAir()]).toEqual(['a pad A pad D e c', 1]);
});

it('plays a slideshow to its end as it began, and leaves it as it is stored now', () => {
  const audio = null;
  const inShow = {
    isPseudo: true,
    isGroupChild: true,
    groupId: 'show',
    groupBackground: { visual: noGroupVisual, audio },
  };
  // The pictures are given as if already expanded, and each carries the connector by which the
  // slideshow is left.
  const shown = (transition = connector()) =>
    ['1', '2'].map((id) => still(`pseudo_group_${id}`, { ...inShow, transition, groupExitTransition: transition }));
  const { session, time, edit, apply, queue } = service([...shown(), b]);
  const exit = connector({ overlapDuration: 6 });
  edit(...shown(exit), c);
  expect(apply()).toMatchObject({ deferred: false });
  expect(queue()).toBe('pseudo_group_1 pseudo_group_2 c');
  const slides = session.getPlaylistInfo()?.slides ?? [];
  // The first picture still leads to the second in 2 seconds. The stored 6 belong to the last one,
  // from which the slideshow is left, though both pictures carry the new exit.
  expect(slides.map(({ transition }) => transition?.overlapDuration)).toEqual([2, 6, undefined]);
  expect(slides.map(({ groupExitTransition: out }) => out?.overlapDuration)).toEqual([6, 6, undefined]);

  time.pass(29_000);
  edit(...shown(exit));
  // The pictures are crossfading, so the removal of c waits. Next lands on the second picture,
  // which then has nothing after it.
  expect(apply()).toEqual({ deferred: true });
  session.next();
  expect(session.getState()).toMatchObject({ currentSlideId: 'pseudo_group_2', transitionState: 'waiting_final' });
});

it('goes on with what is ahead where the slide on air has been removed', () => {
  const { session, edit, apply, pending, queue } = service([a, b, { ...c, transition: toPad }, d]);
  session.goToSlideByOperator(2);
  edit(a, e, d);
  // To tell the sides, c is put back between a and e, the first place where no slide that was
  // there before is on the wrong side. That leaves e ahead.
  expect(pending()).toEqual(['insert e upcoming', 'delete b past', 'delete c current']);
  expect(apply()).toMatchObject({ counts: { upcoming: 1 }, currentDeleted: true });
  expect([queue(), pending()]).toEqual(['a b c pad C pad E e d', ['delete b past', 'delete c current']]);
  // Played once more, at the end.
  edit(e, d, a);
  // In front of e, c has one slide on the wrong side, which is a; any later place has two or
  // three. So all that is stored is ahead, and a is queued again although it has played.
  apply();
  expect(queue()).toBe('a b c pad C pad E e d a');
  edit();
  // With no slide left to lead to, the bridge keeps the pad in the key of c alone.
  apply();
  expect(queue()).toBe('a b c pad C');
});

it('goes on with what is ahead where the file of the slide on air has been deleted', () => {
  const { session, edit, apply, pending, queue } = service([a, b, c]);
  session.next();
  edit(a, { ...b, mediaUrl: null, transition: toPad }, e, c);
  // One is the new slide e, the other the connector of b. That b has lost its address is no edit,
  // and b plays on as it was taken, with the stored connector.
  expect(apply()).toMatchObject({ counts: { upcoming: 2 } });
  expect([queue(), pending()]).toEqual(['a b pad B pad E e c', []]);
});

it('refuses what is not the playlist on air', () => {
  const { session, apply, pending, revert } = service([a, b]);
  // Another playlist's id is refused before its title is taken.
  expect(apply({ id: 'playlist-2', title: 'Elsewhere' })).toBe('no-playlist');
  expect(session.getPublicState()?.playlistTitle).toBe('Sunday');
  session.startPreview(a, { confirmed: true });
  // In a preview, as after the end of the session, there is no service to compare with and no copy
  // to go back to.
  expect([apply(), pending(), revert()]).toEqual(['no-session', 'no-session', 'no-copy']);
  session.dispose();
  expect([apply(), pending(), revert()]).toEqual(['no-session', 'no-session', 'no-copy']);
});

it('reverts only what nobody has heard', () => {
  const { session, edit, apply, pending, revert, written, library, log } = service([a, b, c]);
  session.setVocalLevel(0.5);
  // The level is stored as it is already heard; what Apply takes is d in the place of c.
  edit({ ...a, splitTrack: true, rightVolume: 0.5 }, b, d);
  apply();
  edit(a, b, d, e);
  expect(revert()).toBe('reverted');
  // The copy from before the Apply has been given the level, b and d are what that Apply took
  // after a, and version 2 is what it found stored. The e of version 3 isn't part of it.
  expect([written, pending()]).toEqual([['version 1, a at 0.5, bd of version 2'], []]);

  // Without a readable library the Apply still goes through, but the loss of the copy is logged
  // and a revert is refused.
  library.isReadable = false;
  apply();
  expect(log.lines.at(-1)?.name).toBe('playback.live-edit.revert-copy-lost');
  expect(revert()).toBe('no-copy');
});

it('leaves what is on air alone and has nothing ahead of it waiting, whatever was edited', () => {
  const stored = fc.array(fc.tuple(fc.constantFrom(...'abcde'), fc.constantFrom(null, connector(), toPad)), {
    minLength: 1,
    maxLength: 5,
  });
  const slidesOf = (rows: [string, PreparedSlide['transition']][]) =>
    [...new Map(rows)].map(([id, transition]) => song(id, id.toUpperCase(), { transition }));
  const ids = (slides: readonly PreparedSlide[] = []) => slides.filter(({ isPseudo }) => !isPseudo).map(({ id }) => id);
  const press = fc.constantFrom('next', 'previous', 'togglePadAtEnd', 'togglePauseAtEnd', 'quickCrossfade');

  fc.assert(
    fc.property(
      stored,
      fc.array(press, { maxLength: 5 }),
      fc.array(stored, { minLength: 1 }),
      (rows, presses, edits) => {
        const { session, time, edit, apply, pending, queue } = service(slidesOf(rows));
        for (const name of presses) {
          session[name]();
          time.pass(700);
        }
        for (const edited of edits) {
          // Time enough for the service to move on by itself, so that edits also meet it on pads
          // and later slides.
          time.pass(10_000);
          const { currentSlideId, currentIndex, occupancyId } = session.getPublicState() ?? {};
          const before = queue()?.split(' ').slice(0, currentIndex);
          const anchorId = session.getPublicState()?.anchorSlideId ?? '';
          const slides = slidesOf(edited);
          edit(...slides);
          const outcome = apply();
          // An Apply that was refused or waits hasn't changed the queue, so there is nothing to
          // compare yet.
          if (typeof outcome === 'string' || outcome.deferred) continue;
          expect(session.getPublicState()).toMatchObject({ currentSlideId, currentIndex, occupancyId });
          expect(queue()?.split(' ').slice(0, currentIndex)).toEqual(before);
          expect(pending()).not.toContainEqual(expect.stringContaining('upcoming'));
          const place = ids(slides).indexOf(anchorId);
          // A removed slide on air has no stored place from which to count what is ahead; the
          // checks above hold for it all the same.
          if (place === -1) continue;
          const ahead = session.getPlaylistInfo()?.slides.slice((currentIndex ?? 0) + 1);
          // `ids` leaves the pads out, so the stored slides and their order have to match whatever
          // bridges lie between them.
          expect(ids(ahead)).toEqual(ids(slides).slice(place + 1));
        }
      },
    ),
    { numRuns: 300 },
  );
});

it('plays what was left out for want of its file, once that is here and in its place', () => {
  const { session, time, edit, apply, pending, queue, features } = service([{ ...a, transition: connector() }, c]);
  const coming = (slide: PreparedSlide) => ({ ...slide, mediaUrl: null });
  edit(a, coming(b), c, coming(d));
  apply();
  // b and d are taken without a file: they are missing from the queue, yet no longer wait as
  // edits.
  expect([queue(), pending()]).toEqual(['a c', []]);
  edit({ ...a, transition: connector() }, b, { ...c, volume: 0.5 }, coming(d));
  features.liveEdit.takeLanded();
  // b is taken as it is stored now. The connector of a and the volume of c are ordinary edits and
  // wait for an Apply, and d still has no address.
  expect([queue(), pending()]).toEqual(['a b c', ['edit a upcoming', 'edit c upcoming']]);
  expect(session.getPlaylistInfo()?.slides.at(-1)?.volume).toBe(1);

  // What a crossfade leads to stays as it is until it has landed.
  apply();
  session.next();
  edit(a, b, c, d);
  features.liveEdit.takeLanded();
  expect(queue()).toBe('a b c');
  time.pass(3000);
  expect(queue()).toBe('a b c d');
});

it('leaves a song the Full mix that came during the service, as another slide takes its place', () => {
  const hymn = songSlide({ id: 'hymn' });
  const { edit, session, features } = service([a, { ...b, mediaUrl: null }, hymn]);
  const download = hymn.song?.download;
  if (!hymn.song || !download) throw new Error('The song has no package');
  const mixes = { hasSimple: true, hasFull: true };
  edit(a, b, { ...hymn, song: { ...hymn.song, download: { ...download, mixes } } });
  // New mixes alone would leave the slides as they are. As b has landed, the slides are gone
  // through, and the hymn gets its stored mixes on the way.
  features.liveEdit.takeLanded();
  const queued = session.getPlaylistInfo()?.slides ?? [];
  expect(queued.map(({ id }) => id)).toEqual(['a', 'b', 'hymn']);
  expect(queued.at(-1)?.song?.download?.mixes).toEqual(mixes);
});

it('plays a file that holds something else now wherever it is named but on air, and there from its next play', () => {
  const named = { fileId: 'notices', mediaUrl: 'qxmedia://play/notices?old' };
  const notices = (id: string) => still(id, { fileId: 'notices', mediaUrl: 'file:///notices?old' });
  const shared = { ...noGroupVisual, type: 'image', fileId: 'notices', mediaUrl: 'file:///notices?old' } as const;
  const { session, features, pending, edit, told } = service([
    notices('a'),
    notices('b'),
    { ...c, audioBackdrop: { kind: 'image', fit: 'cover', ...named }, audioBackground: { ...named, title: null } },
    still('d', { groupBackground: { visual: shared, audio: null } }),
  ]);
  // Five addresses in the order of the queue: a, b, backdrop and bed of c, and the background of
  // d.
  const editions = () =>
    JSON.stringify(session.getPlaylistInfo()?.slides)
      .match(/notices\?(old|new)/g)
      ?.map((address) => address.slice(-3))
      .join(' ');
  features.liveEdit.takeChangedFiles(['notices']);
  // a is on air and keeps the address that it plays from, while b is told to the player again with
  // its new one.
  expect(editions()).toBe('old new new new new');
  expect(told('playback:preload-slide').at(-1)?.slide?.mediaUrl).toBe('file:///notices?new');
  session.next();
  expect(editions()).toBe('new new new new new');
  edit(...(session.getPlaylistInfo()?.slides ?? []));
  // A slide's own address is no edit, but the background of d is compared whole, address included.
  // So nothing waits only if the baseline has taken the new address too.
  expect(pending()).toEqual([]);
});
