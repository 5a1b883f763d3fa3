/*
 * Sets up the playlists screen in a range of states to be pictured, from stored rows and canned
 * answers to the screen's calls. Most entries go through one helper that mounts the screen, waits
 * for it to settle, clicks a playlist in the list and then runs the entry's own steps. Two further
 * helpers build on it for the cloud dialog and for saving to the cloud. Answers are merged by
 * spreading, so an entry's own answer replaces the shared one of the same name. The order of
 * clicks, waits and pushed events matters, since each step works on what the last one rendered.
 */
import type { LegacySlideWithTransition, SongSlideView } from '../../../../shared/playlists/playlist-rows';
import { publicState } from '../../../../shared/testing/public-state';
import { connector, songView } from '../../../../shared/testing/slide-rows';
import dawnArt from '../../pictures/art/dawn.svg';
import fieldsArt from '../../pictures/art/fields.svg';
import nightArt from '../../pictures/art/night.svg';
import seaArt from '../../pictures/art/sea.svg';
import windowArt from '../../pictures/art/window.svg';
import type { Picture, Pictures } from '../../pictures/picture';
import { art, settled } from '../../pictures/tools';
import { allDownloads, downloadedFile } from '../../window/downloads/testing/downloaded-file';
import { PlaylistsScreen } from './playlists-screen';
import { playlistAnswers, type StoredSlide } from './testing/stored-playlists';

/** As the main process names pictures: a bare path would be taken for one on this computer's disk. */
const dawn = art(dawnArt);
const fields = art(fieldsArt);
const night = art(nightArt);
const sea = art(seaArt);
const hall = art(windowArt);

/**
 * Rows hold their settings as JSON text, so group and pad settings go through here.
 */
const settings = (config: object) => JSON.stringify(config);
const words = (text_content: string, text_font_size = 140) => ({ text_content, text_font_size });
/**
 * The ids are those that the song backgrounds and the pad below refer to. A file id not listed
 * here, such as 'report', is answered with null.
 */
const files = {
  sea: downloadedFile({ file_id: 'sea', media_type: 'image', status: 'completed', preview_image_path: sea }),
  night: downloadedFile({ file_id: 'night', media_type: 'video', status: 'completed', preview_image_path: night }),
};

/**
 * What is passed in is spread last, so a song can bring its own background in place of the night
 * film.
 */
const song = (more: Partial<SongSlideView>): Partial<LegacySlideWithTransition> => ({
  slide_type: 'song',
  song: songView({ background: { type: 'stock', id: 'night', fileId: 'night' }, ...more }),
});

/**
 * Eight cards stand at the top level: welcome, call, lanterns, notices, report, vision, prayer and
 * organ. The six rows with a group_id belong to the welcome slideshow; the fourth of them has no
 * picture and becomes a plain colored background.
 */
const SUNDAY: readonly StoredSlide[] = [
  {
    id: 'welcome',
    slide_type: 'group',
    custom_title: 'Welcome',
    service_role: 'pre',
    transition: connector('crossfade'),
    group_config: settings({
      background: {
        visual: { type: 'color', color: '#1A1A2E' },
        audio: { source: 'stock_pool', pool: { theme: 'ambient' }, volume: 0.7 },
      },
    }),
  },
  ...[hall, dawn, fields, null, sea, night].map((picture, index) => ({
    id: `welcome/${index}`,
    group_id: 'welcome',
    preview_image_path: picture,
    media_type: 'image',
    ...(!picture && { slide_type: 'background', background_color: '#2A3F63' }),
  })),
  {
    id: 'call',
    custom_title: 'Call to worship',
    file_title: 'dawn.jpg',
    media_type: 'image',
    preview_image_path: dawn,
    image_fit: 'cover',
    presenter_notes: 'Stand',
    ...words('O come, let us sing'),
  },
  {
    id: 'lanterns',
    ...song({ artworkUrl: dawn, arrangementName: 'Sunday band' }),
    transition: connector('auto_pad', {
      auto_pad_config: settings({ background: { type: 'image', file_id: 'sea' }, ...words('Please be seated', 160) }),
    }),
  },
  {
    id: 'notices',
    custom_title: 'Harvest notices',
    media_type: 'image',
    preview_image_path: fields,
    hold_until_advanced: 1,
  },
  {
    id: 'report',
    custom_title: 'Mission report: a year with the harbour chaplaincy at Port Ellery',
    media_type: 'video',
    file_id: 'report',
    duration_seconds: 392,
    start_time_seconds: 12,
    volume: 0.8,
    transition: connector('auto_pad', { auto_pad_config: settings({ mode: 'timed', totalTime: 30 }) }),
  },
  {
    id: 'vision',
    ...song({
      title: 'Be Thou My Vision',
      author: 'Mary Byrne, Eleanor Hull',
      artworkUrl: fields,
      key: 'F',
      keyOffset: 2,
      durationSec: 228,
      needsReview: true,
      background: { type: 'image', id: 'sea', fileId: 'sea' },
    }),
    transition: connector('pause_until_advanced'),
  },
  {
    id: 'prayer',
    slide_type: 'background',
    background_color: '#2A3F63',
    hold_until_advanced: 1,
    transition: connector('crossfade'),
    ...words('Our Father,\nwho art in heaven', 150),
  },
  { id: 'organ', custom_title: 'Organ voluntary', media_type: 'audio', duration_seconds: 312 },
];

/**
 * Counted over all rows, those in the group included: welcome is 0, its slides 1 to 6, call 7,
 * lanterns 8, so this is 9. Inserting at 10 puts a slide between notices and report.
 */
const NOTICES_AT = SUNDAY.findIndex(({ id }) => id === 'notices');
const ARRIVING: StoredSlide = {
  id: 'grace',
  custom_title: 'Amazing Grace',
  file_id: 'grace',
  file_status: 'downloading',
  media_type: 'video',
};

const picture = (url: string) => ({ kind: 'image', url }) as const;
/**
 * The falling updated_at values, 9 to 4, give the order of the list, latest first. Six playlists
 * are just past the limit of five above which a search is offered. The lengths cover the forms of
 * the short label: 2890 seconds read "48m 10s", 3900 "1h 5m" and 45 "45s".
 */
const LIST = {
  sunday: {
    title: 'Sunday morning',
    server_id: '1',
    total_duration_seconds: 2890,
    slide_count: 8,
    updated_at: 9,
    first_download_at: '2027',
  },
  wedding: { title: 'Wedding of Ruth Ellwood and Daniel Achterberg', updated_at: 8 },
  harvest: { title: 'Harvest supper', slide_count: 12, total_duration_seconds: 3900, updated_at: 7 },
  evening: { title: 'Evening prayer', server_id: '2', slide_count: 6, total_duration_seconds: 1920, updated_at: 6 },
  carols: { title: 'Carols by candlelight', slide_count: 21, total_duration_seconds: 4320, updated_at: 5 },
  sunrise: { title: 'Sunrise on the hill', slide_count: 1, total_duration_seconds: 45, updated_at: 4 },
};
/**
 * The wedding has no entry, so its row gets a null thumbnail.
 */
const THUMBNAILS: Readonly<Record<string, string>> = {
  sunday: hall,
  harvest: fields,
  evening: sea,
  carols: night,
  sunrise: dawn,
};

/**
 * Only Sunday has slides; the counts and lengths of the others are just what the list states.
 */
const stored = playlistAnswers(
  { sunday: SUNDAY, wedding: [], harvest: [], evening: [], carols: [], sunrise: [] },
  LIST,
);
/**
 * The stored answers come first, so the list answer below replaces the stored one while still
 * calling it for its rows.
 */
const answers = {
  ...stored,
  'pl:get-all': () =>
    stored['pl:get-all']().map((row) => {
      const url = THUMBNAILS[row.id];
      return { ...row, first_slide_thumbnail: url ? picture(url) : null };
    }),
  'files:get-by-id': (id: string) => Object.values(files).find(({ file_id }) => file_id === id) ?? null,
  'cloud:list-stubs': () => [
    { server_id: '9', title: 'Summer mission', min_app_version: '4.0', cloud_updated_at: null, stored_at: 0 },
  ],
} satisfies Picture['answers'];

/**
 * Does nothing when no such slide is rendered.
 */
const scrollTo = (page: HTMLElement, slideId: string) =>
  page.querySelector(`[data-slide-id="${slideId}"]`)?.scrollIntoView({ block: 'start' });

/** The screen with a playlist open, and then whatever happens. */
const open = (title: string, more: Omit<Picture, 'view'> = {}): Picture => ({
  view: <PlaylistsScreen />,
  ...more,
  answers: { ...answers, ...more.answers },
  // The first wait lets the list load, or there would be no row to click; the second lets the
  // editor open before the entry's own steps. The title need only be contained in the row's text,
  // and when no row has it, nothing is opened.
  async act(page, frame) {
    await settled();
    const row = [...page.querySelectorAll<HTMLElement>('.qx-playlist-list .shared-slide-row')].find(({ textContent }) =>
      textContent?.includes(title),
    );
    row?.click();
    await settled();
    await more.act?.(page, frame);
  },
});

/**
 * The first button containing the words wins, and case counts. Callers narrow the page to one area
 * where the same word may stand on several buttons.
 */
const button = (page: ParentNode, words: string) =>
  [...page.querySelectorAll<HTMLElement>('button')].find(({ textContent }) => textContent?.includes(words));
/** A moment of June 2027 in the account. */
const cloudPlaylist = (id: string, name: string, updated_at: number | null = null) => ({ id, name, updated_at });
/**
 * Covers the kinds of rows in the account: number 1 is also here and has been changed, 9 is the
 * stub from the local list, and 4 has no name. The local lookup knows only number 1.
 */
const cloud = {
  'cloud:list': () => ({
    success: true,
    playlists: [
      cloudPlaylist('1', 'Sunday morning', 1812656520),
      cloudPlaylist('3', 'Easter vigil', 1806653700),
      cloudPlaylist('9', 'Summer mission', 1806440580),
      cloudPlaylist('2', 'Evening prayer', 1805041200),
      cloudPlaylist('4', ''),
    ],
  }),
  'cloud:find-local': ({ serverPlaylistId }) =>
    serverPlaylistId === '1'
      ? { id: 'sunday', title: 'Sunday morning', description: null, serverId: '1', changedHere: true }
      : null,
} satisfies Picture['answers'];

/** The account's playlists, and a press on one of them. */
const fromCloud = (press: string | null, more: Omit<Picture, 'view'> = {}) =>
  open('Sunday morning', {
    ...more,
    answers: { ...cloud, ...more.answers },
    // The rows are sought in the whole document, not just in the page element. With null to press,
    // no row matches and the list is left as it is.
    async act(page, frame) {
      button(page, 'Cloud')?.click();
      await settled();
      const row = [...document.querySelectorAll('.qx-cloud-rows > div')].find(
        ({ textContent }) => press && textContent?.includes(press),
      );
      if (row) button(row, 'Download')?.click();
      await settled();
      await more.act?.(page, frame);
    },
  });

/** The open playlist on its way into the account. */
const saving = (more: Omit<Picture, 'view'> = {}) =>
  open('Sunday morning', {
    ...more,
    // Update is pressed only when the entry brings steps of its own. Without them the picture
    // stops at the question.
    async act(page, frame) {
      button(page, 'Save to cloud')?.click();
      await settled();
      const [question] = document.querySelectorAll('dialog');
      if (question && more.act) button(question, 'Update')?.click();
      await settled(400);
      await more.act?.(page, frame);
    },
  });

/**
 * The line over the playlist takes its number from here, not from the entries: three changes
 * pending, of which one won't affect current playback.
 */
const counts = { total: 3, upcoming: 2, current: 1, past: 0, notApplicable: 1 };
const issue = (slideId: string, reason: string) =>
  ({ slideId, position: 0, title: '', status: 'missing', reason, cloudBacked: false, refindable: false }) as const;

/**
 * Each entry is a function, so its view and answers are made when it is called.
 */
export default {
  order: () => open('Sunday morning'),
  end: () =>
    open('Sunday morning', {
      // The scroll comes after the wait, so that it acts on the layout the click has led to.
      async act(page) {
        page.querySelector<HTMLElement>('.qx-final-action')?.click();
        await settled();
        page.querySelector('.qx-final-action')?.scrollIntoView();
      },
    }),
  // With lanterns as both anchor and current slide, welcome and call count as played, lanterns as
  // current and the rest as upcoming. Notices and report are also marked as pending, since the
  // entries name them.
  live: () =>
    open('Sunday morning', {
      answers: {
        'playback:diff-against-snapshot': () => ({
          success: true,
          entries: ['notices', 'report'].map((slideId) => ({ type: 'edit', slideId, bucket: 'upcoming' }) as const),
          counts,
          anchorSlideId: 'lanterns',
          currentSlideId: 'lanterns',
          currentDeleted: false,
        }),
      },
      // The pushed state puts this playlist on air; the wait lets the screen take it in before
      // scrolling.
      async act(page, { bridge }) {
        bridge.push('playback:state-update', publicState({ playlistId: 'sunday', currentSlideId: 'lanterns' }));
        await settled();
        scrollTo(page, 'call');
      },
    }),
  // Neither report nor vision lies in a group, so both count as slides with issues. The missing
  // pad belongs to the transition after report.
  problems: () =>
    open('Sunday morning', {
      answers: {
        'pl:validate': () => ({
          valid: false,
          issues: [issue('report', 'File not found on disk'), issue('vision', 'Content not downloaded')],
        }),
        'pl:transition-facts': (id) => (id === 'report' ? ({ missingPads: ['G'] } as never) : null),
      },
      act: (page) => scrollTo(page, 'notices'),
    }),
  // Shows two kinds of progress at once: grace is already downloading at 64 percent, while report
  // starts with an issue and is asked for by the click.
  downloading: () =>
    open('Sunday morning', {
      answers: {
        'pl:get-with-slides': playlistAnswers({ sunday: SUNDAY.toSpliced(NOTICES_AT + 1, 0, ARRIVING) }, LIST)[
          'pl:get-with-slides'
        ],
        'pl:validate': () => ({ valid: false, issues: [issue('report', 'File not found on disk')] }),
        'dm:get-all-downloads': () =>
          allDownloads({ downloading: [downloadedFile({ file_id: 'grace', progress: 64 })] }),
        'pl:download-missing': () => ({ success: true, queuedCount: 4, fileIds: ['report', 'b', 'c', 'd'] }),
        'dm:check-files-status': (ids) =>
          Object.fromEntries(ids.map((id) => [id, { status: id === 'd' ? 'completed' : 'downloading' }])) as never,
      },
      // The progress for report is pushed after the click and a longer wait, so it arrives once
      // the download has been asked for.
      async act(page, { bridge }) {
        button(page.querySelector('.qx-editor-notices') ?? page, 'Download')?.click();
        await settled(600);
        const file = { productId: 'p', variantId: null, itemId: 'p', fileId: 'report' };
        bridge.push('download-manager:progress', { ...file, percent: 52 });
        scrollTo(page, 'notices');
      },
    }),
  invitation: () =>
    open('Sunday morning', {
      answers: {
        'pl:validate': () => ({ valid: false, issues: [issue('report', 'Content not downloaded')] }),
        'pl:get-with-slides': (id) => {
          // A playlist that isn't found is passed on as it is; otherwise only its first download
          // date is cleared.
          const playlist = stored['pl:get-with-slides'](id);
          return playlist && { ...playlist, first_download_at: null };
        },
      },
    }),
  // This title comes from the stubs, not from the stored playlists. The update check answers that
  // there is nothing newer.
  stub: () =>
    open('Summer mission', {
      answers: { 'update:check-now': () => ({ state: 'up-to-date' }) as never },
      act: (page) => button(page, 'Check')?.click(),
    }),
  cloud: () => fromCloud(null),
  'cloud-none': () => fromCloud(null, { answers: { 'cloud:list': () => ({ success: true, playlists: [] }) } }),
  'cloud-failed': () =>
    fromCloud(null, { answers: { 'cloud:list': () => ({ success: false, error: '', playlists: [] }) } }),
  'cloud-exists': () => fromCloud('Sunday morning'),
  // Number 3 isn't known locally, so the lookup gives null and the download meets no playlist
  // already here, unlike Sunday morning.
  arriving: () => fromCloud('Easter vigil'),
  // No steps are passed, so Update isn't pressed.
  save: () => saving(),
  // The amounts are in bytes: 50 of 118.2 MB, about 42 percent.
  saving: () =>
    saving({
      act: (_, { bridge }) =>
        bridge.push('cloud:push-progress', {
          stage: 'uploading_media',
          uploadedBytes: 50 * 2 ** 20,
          totalBytes: 118.2 * 2 ** 20,
          filename: 'harbour-report.mp4',
        }),
    }),
  unsaved: () =>
    saving({
      answers: { 'cloud:push': () => ({ success: false, error: 'The connection was lost after 50 of 118 MB.' }) },
      // Empty, yet needed: its presence is what makes the helper press Update and so reach the
      // failing push.
      act: () => undefined,
    }),
  unavailable: () =>
    open('Sunday morning', {
      answers: {
        'pl:validate': () => ({
          valid: false,
          issues: [issue('report', 'File not found on disk'), issue('vision', 'Content not downloaded')],
        }),
      },
      // The search is limited to the editor's head, falling back to the page if there is none.
      act: (page) => button(page.querySelector('.qx-editor-head') ?? page, 'Play')?.click(),
    }),
  drag: () =>
    open('Sunday morning', {
      // The position is measured after scrolling, as pointer coordinates relate to the viewport.
      // The pointer goes down at 40 below the row's top, moves up 10, then ends 110 above where it
      // started. No pointerup follows, so the row is pictured while still held.
      async act(page) {
        scrollTo(page, 'call');
        const row = page.querySelector<HTMLElement>('[data-slide-id="notices"] > .qx-order-row');
        const at = row?.getBoundingClientRect();
        if (!row || !at) return;
        const move = (type: string, clientY: number) =>
          row.dispatchEvent(
            new PointerEvent(type, { bubbles: true, isPrimary: true, clientX: at.x + 60, clientY, button: 0 }),
          );
        move('pointerdown', at.y + 40);
        move('pointermove', at.y + 30);
        await settled(50);
        move('pointermove', at.y - 70);
        await settled(400);
      },
    }),
  selected: () =>
    open('Sunday morning', {
      // The click selects the slide; focus then goes to its insert button without pressing it.
      act(page) {
        page.querySelector<HTMLElement>('[data-slide-id="call"] > .qx-order-row')?.click();
        page.querySelector<HTMLElement>('[data-slide-id="call"] .qx-insert > button')?.focus();
      },
    }),
  empty: () => open('Wedding'),
  // Doesn't go through the shared helper, as there is no playlist to click.
  first: () => ({ view: <PlaylistsScreen />, answers: { ...playlistAnswers({}) } }),
  // No title contains this word, so no playlist is opened first.
  new: () =>
    open('nothing', {
      // The dialog needs a moment to appear before its submit button can be found. Nothing is
      // typed before it is pressed.
      async act(page) {
        page.querySelector<HTMLElement>('.qx-playlist-list-head .qx-btn')?.click();
        await settled(50);
        document.querySelector<HTMLElement>('dialog button[type="submit"]')?.click();
      },
    }),
} satisfies Pictures;
