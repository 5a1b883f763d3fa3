/*
 * Checks the small functions that turn rows and progress into what the playlist screen tells. Rows
 * come from shared builders, and a case sets only the fields it is about, so the expected words
 * also rest on the builders’ defaults. Many tests are tables that join the answers into one
 * string, which makes order and absence count as well as wording. An id such as “show/1” stands
 * for a slide inside the slideshow “show”.
 */
import { expect, it, vi } from 'vitest';
import type { LegacySlideWithTransition } from '../../../../../shared/playlists/playlist-rows';
import { playlistRow } from '../../../../../shared/testing/playlist-row';
import { connector, slideRow, slideRows, songView } from '../../../../../shared/testing/slide-rows';
import { FLAGS } from '../testing/rig';
import { batchPercent } from './batch-progress';
import { leadingPills, settingPills } from './card-pills';
import { cloudProgressView } from './cloud-progress';
import { gapOf, type InsertPlace, insertTarget } from './insert-place';
import { buildIssuesMessage } from './issues-message';
import { listedAsOpen, matchesSearch, orderedPlaylists } from './listed-playlist';
import { liveIndicators } from './live-indicators';
import { liveLine } from './live-line';
import { playlistFaults } from './playlist-faults';
import { formatDurationShort, playlistTotal } from './playlist-length';

type Slide = Partial<LegacySlideWithTransition>;
/**
 * The id is only a default: it comes before the spread, so a case with several rows can give each
 * its own.
 */
const row = (slide: Slide) => slideRow({ id: 'a', ...slide });

// Each line is an icon and its text; “null” is the key pill, which has no icon. The audio file of
// 60 seconds starts at 15, which leaves 45s. The song of 4m 2s, slowed by 10%, takes 242 / 0.9,
// about 268.9 seconds, told as 4m 28s.
it.each<[string, Slide]>([
  ['image Image, clock 30s', { media_type: 'image' }],
  ['image Image, clock 7.5s', { media_type: 'image', frame_duration_seconds: 7.5 }],
  ['image Image, hand Hold', { media_type: 'image', hold_until_advanced: 1 }],
  ['hand Hold', { slide_type: 'background', hold_until_advanced: 1 }],
  ['image 30s', { slide_type: 'background' }],
  ['film ∞', { media_type: 'video', loop_media: 1, duration_seconds: 9 }],
  ['film 1m 30s', { media_type: 'video', loop_media: 1, frame_duration_seconds: 90 }],
  ['film --', { media_type: 'video' }],
  [
    'music 45s, null Key: A (+2)',
    { media_type: 'audio', duration_seconds: 60, start_time_seconds: 15, music_key: 'G', key_offset: 2 },
  ],
  ['stopwatch 4m 2s, null Key: D', { slide_type: 'song', song: songView() }],
  ['stopwatch 4m 28s, null Key: D', { slide_type: 'song', song: songView({ tempoPercent: -10 }) }],
  ['null Key: D', { slide_type: 'song', song: songView({ durationSec: 0 }) }],
])('leads with "%s"', (pills, slide) => {
  expect(
    leadingPills(row(slide))
      .map(({ icon, text }) => `${icon} ${text}`)
      .join(', '),
  ).toBe(pills);
});

// The third column changes flags for one case. The same split track reads “Split 100:100” with the
// default flags and nothing with the mixer on. A 4-second loop with a 2-second crossfade set reads
// plain “Loop”, since no seam is left to tell.
it.each<[string, Slide, object?]>([
  [
    '80%, Start 0:10, End 1:00, Loop: 2s crossfade',
    { volume: 0.8, start_time_seconds: 10, end_time_seconds: 60, loop_media: 1, loop_crossfade_seconds: 2 },
  ],
  ['Loop', { duration_seconds: 4, loop_media: 1, loop_crossfade_seconds: 2 }],
  [
    'Pre-service, Tempo +5%, Notes, Text',
    { service_role: 'pre', playback_rate: 1.05, presenter_notes: 'x', text_content: 'x' },
  ],
  ['', { playback_rate: 1.05, media_type: 'audio', text_content: 'x' }, { keyTempoPillsEnabled: false }],
  ['Split 100:100', { split_track_enabled: 1 }],
  ['Vocal 30%', { split_track_enabled: 1, split_track_right_volume: 0.3 }, { splitTrackMixerEnabled: true }],
  ['', { split_track_enabled: 1 }, { splitTrackMixerEnabled: true }],
  ['Image: Stretch', { image_fit: 'fill', access_type: 'user_media' }],
  ['', { image_fit: 'fill', access_type: 'store' }],
  ['Older format', { video_song_notice: 'older-format' }],
])('tells "%s" of what was set', (pills, slide, flags = {}) => {
  // Icons are left out here, so a wrong icon on a setting would not fail this test.
  expect(
    settingPills(row(slide), { ...FLAGS, ...flags })
      .map(({ text }) => text)
      .join(', '),
  ).toBe(pills);
});

it('adds a playlist up as it will play', () => {
  const picture = (id: string, more: Slide = {}) => slideRow({ id, media_type: 'image', ...more });
  const total = (...slides: ReturnType<typeof slideRow>[]) => playlistTotal(slides);
  expect(total()).toEqual({ seconds: 0, label: '0s' });
  // Two pictures without a duration count 30 seconds each, which makes 60.
  expect(total(picture('a'), picture('b'))).toEqual({ seconds: 60, label: '1m' });
  // A held slide adds no seconds, only the words that the total is open. A pause in the
  // transition, in the next case, leaves the slide’s 30 seconds in and adds the same words.
  expect(total(picture('a', { hold_until_advanced: 1 }))).toEqual({ seconds: 0, label: '0s + loops/pauses' });
  expect(total(picture('a', { transition: connector('pause_until_advanced') })).label).toBe('30s + loops/pauses');
  expect(playlistTotal(slideRows('show', 'show/1', 'show/2'))).toEqual({ seconds: 16, label: '16s + loops/pauses' });
  // Fractions are cut, not rounded: 45.9 reads 45s. From an hour on the seconds go too: 3725 is 1h
  // 2m with 5 seconds left untold.
  expect([null, 45.9, 60, 330, 3600, 3725].map(formatDurationShort)).toEqual([
    '',
    '45s',
    '1m 0s',
    '5m 30s',
    '1h 0m',
    '1h 2m',
  ]);
});

it('finds the same place for a slide as the gap that is drawn', () => {
  // Four rows but three cards, as “show/1” lies inside its slideshow. That is why gaps and
  // positions differ below.
  const rows = slideRows('a', 'show', 'show/1', 'post').map((slide) =>
    slide.id === 'post' ? { ...slide, service_role: 'post' as const } : slide,
  );
  // The order matters: each place is checked against the line at the same index in the expected
  // list.
  const places: readonly InsertPlace[] = [
    { kind: 'end' },
    { kind: 'after', slideId: null },
    { kind: 'after', slideId: 'show' },
    { kind: 'after', slideId: 'gone' },
    { kind: 'pre' },
    { kind: 'post' },
    { kind: 'slideshow', slideshowId: 'show' },
  ];
  // Each line is gap, position, slideshow, service role. `Object.values` relies on insertTarget
  // building its keys in that order. After “show” the gap is 2, counted in cards, while the
  // position is 3, counted in rows. A slide that is gone falls back to the end, which is gap 2,
  // before the post-service card.
  expect(places.map((place) => [gapOf(rows, place), ...Object.values(insertTarget(rows, place))])).toEqual([
    [2, null, null, null],
    [0, 0, null, null],
    [2, 3, null, null],
    [2, null, null, null],
    [0, null, null, 'pre'],
    [3, null, null, 'post'],
    [null, null, 'show', null],
  ]);
});

it('keeps the open playlist true in the list, and finds one by any of its words', () => {
  // Kept in a constant because the first check uses `toBe`: the known thumbnail has to come back
  // as the same object, not as an equal copy.
  const known = { kind: 'image', url: 'kept.jpg' } as const;
  const song = { kind: 'song', song: songView() } as const;
  const thumbnail = (slides: ReturnType<typeof slideRows>, first: typeof known | typeof song = known) =>
    listedAsOpen({ ...playlistRow({ id: 'a' }), first_slide_thumbnail: first }, slides).first_slide_thumbnail;
  expect(thumbnail(slideRows('a'))).toBe(known);
  // A song’s thumbnail is dropped once the first slide is no longer a song, while a known image
  // stays until a new preview takes its place.
  expect(thumbnail(slideRows('a'), song)).toBeNull();
  expect(thumbnail([])).toBeNull();
  expect(thumbnail([row({ slide_type: 'song', song: songView() })])).toEqual(song);
  expect(thumbnail([row({ preview_image_path: 'new.jpg' })])).toEqual({ kind: 'image', url: 'new.jpg' });

  // The id is the index, so the answer shows the sort: the latest update first, and the two with
  // equal times in the order they came.
  const playlists = [1, 3, 1].map((updated_at, index) => playlistRow({ id: String(index), updated_at }));
  expect(orderedPlaylists(playlists).map(({ id }) => id)).toEqual(['1', '0', '2']);
  // The search ignores case and outer spaces and looks in the second text too, which may be null.
  expect([matchesSearch(' SUN ', 'Easter', 'At sunrise'), matchesSearch('x', 'Easter', null)]).toEqual([true, false]);
});

/**
 * A playlist with nothing wrong, for tests to spread and then spoil in one respect. It has no
 * slides of its own, so each test has to bring them.
 */
const whole = {
  issues: [],
  transitionIssueIds: [],
  padCoverageIssueIds: [],
  backgroundIssues: null,
  freshlyCreatedId: null,
  fullViewIds: new Set<string>(),
};
/**
 * `as never` lets these few fields pass for a whole issue, so the type checker won’t notice when
 * the real type gains a field.
 */
const faultOf = (slideId: string, more: object = {}) => ({ slideId, ...more }) as never;

// Three issues make two slides, because “unknown” belongs to no row of the playlist. The
// transition gets a clause of its own, although its slide is already counted.
it('counts what is wrong where the operator finds it', () => {
  const slides = slideRows('a', 'show', 'show/1');
  const issues = ['a', 'show/1', 'unknown'].map((id) => faultOf(id));
  expect(playlistFaults({ ...whole, slides, issues, transitionIssueIds: ['a'] }, null).clauses).toEqual([
    '2 slides have issues',
    '1 transition has missing audio',
  ]);
});

it('counts what is here and won’t be seen or heard as it should, without a download for it', () => {
  // `issues` stays empty here: the rows’ own `playback_fault` is enough to be counted. Row “b” has
  // none and adds nothing, and no download is offered for faults of this kind.
  const slides = [
    row({ id: 'a', playback_fault: 'picture' }),
    row({ id: 'b' }),
    row({ id: 'show', slide_type: 'group' }),
    row({ id: 'c', group_id: 'show', playback_fault: 'cut' }),
  ];
  expect(playlistFaults({ ...whole, slides }, null)).toEqual({
    clauses: ['1 slide has issues', '1 slideshow has issues'],
    canDownload: false,
  });
});

it('counts a slideshow that won’t play once, as the slide that it reads as, and not while it is being made', () => {
  // Finds something missing whatever it is asked about; `queueable` decides whether a download
  // could bring it.
  const music = (queueable: boolean) => ({
    issueOf: () => ({ text: 'Not here', queueable }),
    percentOf: () => null,
    download: vi.fn(),
  });
  const group_config = JSON.stringify({ background: { visual: { type: 'color', color: '#000000' } } });
  // “show” has a plain colour and no slides, so it can read as a single slide. “film” holds a
  // slide and stays a slideshow throughout.
  const slides = [row({ id: 'show', slide_type: 'group', group_config }), ...slideRows('film', 'film/1')];
  const faults = (more: object, queueable = false) => playlistFaults({ ...whole, slides, ...more }, music(queueable));
  // Both an issue and the music speak against “show”, yet it is counted once, among the slides.
  // The slideshow in the second clause is “film”.
  expect(faults({ issues: [faultOf('show')] }, true)).toEqual({
    clauses: ['1 slide has issues', '1 slideshow has issues'],
    canDownload: true,
  });
  // In the full view “show” counts as a slideshow, which makes two with “film”. While freshly
  // created it isn’t counted at all, and only “film” remains.
  expect(faults({ fullViewIds: new Set(['show']) }).clauses).toEqual(['2 slideshows have issues']);
  expect(faults({ freshlyCreatedId: 'show' })).toEqual({ clauses: ['1 slideshow has issues'], canDownload: false });
});

// A file missing on this device can be fetched only if the cloud has it. Removed content gets no
// offer even when it is backed by the cloud.
it.each([
  [{ status: 'missing' }, true],
  [{ status: 'missing_local', cloudBacked: true }, true],
  [{ status: 'missing_local', cloudBacked: false }, false],
  [{ status: 'media_expired', cloudBacked: true }, true],
  [{ status: 'content_removed', cloudBacked: true }, false],
])('offers a download where it helps: %j', (issue, canDownload) => {
  const faults = playlistFaults({ ...whole, slides: slideRows('a'), issues: [faultOf('a', issue)] }, null);
  expect(faults.canDownload).toBe(canDownload);
});

it('says what an edit of the running service will do, or has done', () => {
  const pending = (total: number, notApplicable = 0) => ({ counts: { total, notApplicable } }) as never;
  const quiet = { liveResult: null, applyInFlight: false, liveDiff: null };
  const line = (more: object) => liveLine({ ...quiet, ...more }).message;
  // The cases rise in priority: pending changes replace the plain line, an apply in flight hides
  // their count, and a result wins even while `applyInFlight` is still true.
  expect([
    line({}),
    line({ liveDiff: pending(1) }),
    line({ liveDiff: pending(3, 2) }),
    line({ liveDiff: pending(3), applyInFlight: true }),
    line({ applyInFlight: true, liveResult: { message: 'Applied 1 change.', variant: 'success' } }),
  ]).toEqual([
    'Playing now — edits to upcoming slides can be applied live',
    'Playing — 1 change pending',
    "Playing — 3 changes pending (2 won't affect current playback)",
    'Applying after crossfade…',
    'Applied 1 change.',
  ]);
});

// 2 of 3 bytes is 66.7, rounded to 67. 9 of 3 is held at 100. A count of files without a total in
// bytes gives null, not a share worked out from 2 of 5.
it.each([
  [{ stage: 'uploading_media', uploadedBytes: 50 * 2 ** 20, totalBytes: 100 * 2 ** 20, filename: 'a.mp4' }, 50],
  [{ stage: 'uploading_media', uploadedBytes: 2, totalBytes: 3 }, 67],
  [{ stage: 'uploading_media', uploadedBytes: 9, totalBytes: 3 }, 100],
  [{ stage: 'uploading_media', current: 2, total: 5 }, null],
  [{ stage: 'saving' }, null],
] as const)('tells how far a save to the cloud is: %j', (progress, percent) => {
  expect(cloudProgressView(progress)?.percent).toBe(percent);
});

it('names the file and how much of it is there', () => {
  const detail = (progress: object) => cloudProgressView({ stage: 'uploading_media', ...progress })?.detail;
  // A megabyte is 2 ** 20 bytes here, told with one decimal.
  const bytes = { uploadedBytes: 2 ** 20, totalBytes: 1.5 * 2 ** 20 };
  expect(detail({ ...bytes, filename: 'a.mp4' })).toBe('1.0 MB / 1.5 MB — a.mp4');
  expect(detail({ current: 2, total: 5, filename: 'a.mp4' })).toBe('2/5 — a.mp4');
  // A stage without words of its own answers null, which means that there is nothing new to show.
  expect(cloudProgressView({ stage: 'done' })).toBeNull();
});

it('takes a batch for as far as its files are together', () => {
  const batch = { playlistId: 'a', fileIds: ['a', 'b', 'c', 'd'], done: ['a'], failed: [], withdrawn: [] };
  // 100 for the finished file, 50 for the one under way and 0 for the two not begun: 150 / 4 is
  // 37.5, rounded to 38. An empty batch gives 0 instead of a division by zero.
  expect(batchPercent({ ...batch, progress: { b: 50 } })).toBe(38);
  expect(batchPercent({ ...batch, fileIds: [], progress: {} })).toBe(0);
});

it('says why slides won’t play: once when they share a reason', () => {
  const reasons = (...list: string[]) => buildIssuesMessage(list.map((reason) => ({ reason })));
  expect(reasons('File not found', 'File not found')).toContain(
    '2 slides in this playlist cannot be played: file not found.',
  );
  expect(reasons('a', 'b', 'c', 'd', 'e', 'f', 'g').split('\n').slice(5, 8)).toEqual(['• e', '… and 2 more', '']);
});

// The columns are the anchor slide, the current slide, the current slideshow, and the states of
// the cards “a”, “b” and “show” in turn. When the current id is no slide of the list, such as
// “pad”, the anchor marks the card; a slide that is known wins over the anchor.
it.each<[string, string | null, string | null, string | null, string]>([
  ['a slide', 'b', 'b', null, 'played current upcoming'],
  ['the pad after a slide', 'b', 'pad', null, 'played current upcoming'],
  ['a slide of a slideshow', 'show', 'x', 'show', 'played played current'],
  ['the slide after the anchor', 'a', 'b', null, 'played current upcoming'],
  ['nothing known', 'gone', 'gone', null, 'upcoming upcoming upcoming'],
])('shows on the cards that %s is on air', (_, anchorSlideId, currentSlideId, currentGroupId, states) => {
  const state = {
    slides: slideRows('a', 'b', 'show', 'show/1'),
    playlist: playlistRow({ id: 'sunday' }),
    onAir: { playlistId: 'sunday', currentSlideId, currentGroupId },
    liveDiff: { anchorSlideId, currentSlideId, entries: [{ slideId: 'show' }] } as never,
  };
  const cards = [...(liveIndicators(state)?.values() ?? [])];
  expect(cards.map(({ category }) => category).join(' ')).toBe(states);
  expect(cards.map(({ pending }) => pending)).toEqual([false, false, true]);
  expect(liveIndicators({ ...state, onAir: null })).toBeNull();
});
