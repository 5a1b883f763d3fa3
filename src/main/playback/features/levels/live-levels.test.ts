/*
 * Drives a session through drags of the bed volume and the vocal level, and through refreshes of a
 * package's tracks, then looks at the queue, the stored levels and the messages. `service` wires
 * `createLiveLevels` and `createBedTracks` to one rig, whose clock moves only when a test calls
 * `time.pass`. Stores and undos are written as lines into one list, which `done` empties as it
 * reads. A test must therefore read it at the moment it wants to judge, since each reading shows
 * just what has happened since the last.
 */
import { expect, it } from 'vitest';
import { noGroupVisual } from '../../../../shared/playback/blank-slide';
import type { BedTrack, GroupBed, PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { createSessionRig } from '../../testing/session-rig';
import { connector, film, playlistOf, still } from '../../testing/slides';
import { createBedTracks } from './bed-tracks';
import { createLiveLevels } from './live-levels';

const pool = { theme: 'calm', piano: false, christmas: false };
const packageBed: GroupBed = {
  source: 'stock_pool',
  pool,
  tracks: [{ id: 'a', url: 'a', key: null }],
  mediaUrl: null,
  title: 'Calm',
  artworkImage: null,
  volume: 0.6,
  crossfadeSeconds: 3,
};
/**
 * Without a `source` field this isn't a package, so a refresh of tracks must pass it by.
 */
const fileBed: GroupBed = { fileId: 'bed', mediaUrl: 'bed', title: null, volume: 0.6, crossfadeSeconds: 3, key: null };

/** Two pictures over one bed. */
function slideshow(groupId: string, audio: GroupBed): PreparedSlide[] {
  const groupBackground = { visual: noGroupVisual, audio };
  return ['1', '2'].map((number) => {
    const transition = connector();
    return still(`${groupId}-${number}`, { isPseudo: true, isGroupChild: true, groupId, groupBackground, transition });
  });
}

function service(slides: readonly PreparedSlide[]) {
  /** What was stored, undone and asked of the library. */
  const done: string[] = [];
  // A mutable object, so that a test can make the storing fail or let tracks land after the
  // session has started.
  const library = { fails: false, tracks: [] as BedTrack[] };
  const store = (what: string) => (rowId: string, level: number) => {
    if (library.fails) throw new Error('disk full');
    done.push(`${what} ${rowId} ${level}`);
  };
  // Taking a level notes nothing by itself; only calling the function it returns adds a line, with
  // `not` before the level.
  const take = (what: string) => (rowId: string, level: number) => () =>
    void done.push(`${what} ${rowId} not ${level}`);
  // Assigned inside the `features` callback, because the levels need the session that the rig
  // creates. The check after it proves that the callback has run and narrows the type.
  let levels: ReturnType<typeof createLiveLevels> | undefined;
  const rig = createSessionRig({
    fileSeconds: { film: 60, other: 60 },
    features(session, log, { timers }) {
      levels = createLiveLevels({
        session,
        timers,
        log,
        taken: { takeBedLevel: take('bed'), takeVocalLevel: take('vocals') },
        storeBedLevel: store('bed'),
        storeVocalLevel: store('vocals'),
      });
      // Reads `library.tracks` on each call, so replacing the array is enough to make new tracks
      // land.
      return { levels, bedTracks: createBedTracks({ session, tracksOf: () => library.tracks }) };
    },
  });
  if (!levels) throw new Error('no levels');
  rig.session.start(playlistOf(slides));
  rig.session.play();
  const queued = () => rig.session.getPlaylistInfo()?.slides ?? [];
  return {
    ...rig,
    levels,
    library,
    queued,
    // One entry for each queued slide, undefined where it has no bed.
    beds: () => queued().map(({ groupBackground }) => groupBackground?.audio?.volume),
    done: () => done.splice(0),
  };
}

// Each change starts the wait again: 500 after the last one nothing is stored, 100 later only the
// final 0.3 is. The second slideshow uses the same file but keeps its 0.6, and setting 0.3 once
// more stores nothing.
it("takes the volume as the level of the slideshow's bed, and stores it once the drag has settled", () => {
  const { session, time, beds, done } = service([...slideshow('show', fileBed), ...slideshow('other', fileBed)]);
  for (const volume of [0.5, 0.4, 0.3]) {
    session.setVolume(volume);
    time.pass(500);
  }
  expect(done()).toEqual([]);
  time.pass(100);
  expect(done()).toEqual(['bed show 0.3']);
  session.goToSlideByOperator(1);
  expect([beds(), session.getPublicState()?.volume]).toEqual([[0.3, 0.3, 0.6, 0.6], 0.3]);
  session.setVolume(0.3);
  time.pass(1000);
  expect(done()).toEqual([]);
});

// The silence lasts from picture to picture, and the 0.4 and 0.1 passed on the way aren't stored
// either. After leaving for the film and coming back, the bed is at the 0.6 from before the drag.
it('stores no silence, which ends with its slideshow', () => {
  const { session, time, beds, done } = service([...slideshow('show', fileBed), film('film')]);
  for (const volume of [0.4, 0.1, 0]) session.setVolume(volume);
  session.goToSlideByOperator(1);
  time.pass(1000);
  expect([beds(), session.getPublicState()?.volume, done()]).toEqual([[0, 0, undefined], 0, []]);
  session.goToSlideByOperator(2);
  session.goToSlideByOperator(0);
  expect([beds(), session.getPublicState()?.volume]).toEqual([[0.6, 0.6, undefined], 0.6]);
});

// A fade between pictures of one slideshow keeps the same bed, so the volume goes to it. In the
// fade out to the film the bed must stay at 0.6.
it.each([
  ['its own next picture', 0, 0.2],
  ['the slide after it', 1, 0.6],
])('turns the bed that the operator hears: in a fade into %s', (_, onAir, level) => {
  const { session, time, beds } = service([...slideshow('show', fileBed), film('film')]);
  session.goToSlideByOperator(onAir);
  time.pass(28_500);
  expect(session.getState().transitionState).toBe('transitioning');
  session.setVolume(0.2);
  expect(beds()[onAir]).toBe(level);
});

// Both copies have the id `film`, so they change together. Moving the level of `other` stores the
// pending one of `film` at once, without waiting, and stopping the session doesn't lose the last
// drag.
it('keeps vocals on every copy of their slide, stores those of another slide apart, and none twice', () => {
  const { session, time, queued, done } = service([film('film'), film('other'), film('film')]);
  session.setVocalLevel(0.5);
  expect(queued().map(({ splitTrack, rightVolume }) => splitTrack && rightVolume)).toEqual([0.5, false, 0.5]);
  session.next();
  session.setVocalLevel(0.2);
  expect(done()).toEqual(['vocals film 0.5']);
  session.stop();
  time.pass(1000);
  expect(done()).toEqual(['vocals other 0.2']);
});

// The queue keeps 0.4 although the store throws. Only the undo from 0.5, the first step of the
// drag, is called, which leads back to before the whole drag and not to its middle.
it('goes on sounding a level that cannot be stored, and counts from before its whole drag', () => {
  const { session, time, queued, done, library, log } = service([film('film')]);
  library.fails = true;
  session.setVocalLevel(0.5);
  session.setVocalLevel(0.4);
  time.pass(600);
  expect([queued()[0]?.rightVolume, done()]).toEqual([0.4, ['vocals film not 0.5']]);
  expect(log.lines.at(-1)).toMatchObject({
    name: 'playback.vocal-level.save-failed',
    payload: { slideId: 'film', rightVolume: 0.4, reason: 'disk full' },
  });
});

// When the work inside `aroundRevert` succeeds, the waiting level is dropped. When it throws, the
// error is passed on and the level is stored straight away, as nothing has replaced it.
it("doesn't store a drag over what a Revert has just put back", () => {
  const { session, levels, time, done } = service([film('film')]);
  session.setVocalLevel(0.5);
  levels.aroundRevert(() => undefined);
  time.pass(1000);
  expect(done()).toEqual([]);
  session.setVocalLevel(0.4);
  const fails = () => {
    throw new Error('gone');
  };
  expect(() => levels.aroundRevert(fails)).toThrow('gone');
  expect(done()).toEqual(['vocals film 0.4']);
});

it('supplies a package bed with the tracks that have landed', () => {
  const { session, features, library, queued, told } = service([
    film('film', { transition: connector() }),
    ...slideshow('show', packageBed),
    ...slideshow('file', fileBed),
  ]);
  const { refresh } = features.bedTracks;
  library.tracks = [...packageBed.tracks, { id: 'b', url: 'b', key: 'G' }];
  // The film is on air without a fade, so there is no bed to supply, whether or not a group is
  // named.
  expect([refresh(null), refresh('show')]).toEqual([{ refreshed: false }, { refreshed: false }]);
  session.next();
  // During the crossfade `null` still means the slide on air, the film. Only a window that names
  // the incoming slideshow gets its tracks.
  expect([refresh(null), refresh('file'), refresh('show')]).toEqual([
    { refreshed: false },
    { refreshed: false },
    { refreshed: true, count: 2 },
  ]);
  session.goToSlideByOperator(1);
  expect(refresh(null)).toEqual({ refreshed: true, count: 2 });
  // The second refresh finds `b` already listed and leaves the queue alone, but it still sends the
  // tracks.
  expect(told('playback:group-bed-tracks')).toEqual(Array(2).fill({ groupId: 'show', tracks: library.tracks }));
  expect(queued().map(({ groupBackground: background }) => background?.audio && 'tracks' in background.audio)).toEqual([
    undefined,
    true,
    true,
    false,
    false,
  ]);
  session.goToSlideByOperator(3);
  expect(refresh(null)).toEqual({ refreshed: false });
});
