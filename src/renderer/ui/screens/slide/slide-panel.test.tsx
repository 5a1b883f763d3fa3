/*
 * Opens the slide panel in a browser on made-up rows and checks what it shows, what it stores and
 * what it asks of the playlists store. Replies from the bridge can be given for each test. Some
 * are held open as promises, so that the busy state can be seen before the test lets the request
 * fail; elsewhere the test pushes download events itself and watches the panel follow.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import { stills } from '../../kit/stills/stills';
import { silentSound } from '../../testing/silent-sound';
import { downloadedFile } from '../../window/downloads/testing/downloaded-file';
import { SlidePanel } from './slide-panel';
import { openPanel } from './testing/open-panel';

/**
 * The 200 seconds are the upper limit for the trim below, and read as 3:20.
 */
const FILM = { id: 'film', file_id: 'film', media_type: 'video', duration_seconds: 200, custom_title: 'Harbour' };

it('stores what is typed and moved, and corrects a time as its field is left', async () => {
  const view = await openPanel(<SlidePanel slideId="film" />, [FILM]);
  await view.getByRole('switch', { name: 'Trim playback range' }).click();
  // A bare number counts as seconds, so 90 becomes 1:30. The 9:00 typed next is 540 seconds, past
  // the clip's 200, so it is brought back to 3:20 and the panel says so.
  await view.getByRole('textbox', { name: 'Start' }).fill('90');
  await view.getByRole('textbox', { name: 'End' }).fill('9:00');
  await userEvent.keyboard('{Enter}');
  await expect.element(view.getByRole('textbox', { name: 'Start' })).toHaveValue('1:30');
  await expect.element(view.getByRole('textbox', { name: 'End' })).toHaveValue('3:20');
  await expect.element(view.getByText('End clamped to the clip length (3:20)')).toBeVisible();

  await view.getByRole('switch', { name: 'Loop media' }).click();
  await expect.element(view.getByRole('textbox', { name: 'Loop crossfade (seconds)' })).toHaveValue('2');
  await view.getByRole('textbox', { name: 'Presenter notes' }).fill('Nod');
  // The rows are not stored at the moment of typing, so the check is repeated until they hold
  // everything. The times are stored as seconds, the loop as 1, and the crossfade of 2 without
  // anyone having typed it.
  await vi.waitFor(() =>
    expect(view.stored[0]).toMatchObject({
      start_time_seconds: 90,
      end_time_seconds: 200,
      loop_media: 1,
      loop_crossfade_seconds: 2,
      presenter_notes: 'Nod',
    }),
  );
});

it('leads a slide of a slideshow back to it', async () => {
  // All three share the group id of the row put before them, which makes them its slides; 'b' is
  // the second of the three.
  const slides = ['a', 'b', 'c'].map((id) => ({ id, media_type: 'image', group_id: 'show' }));
  const view = await openPanel(<SlidePanel slideId="b" />, [{ id: 'show', slide_type: 'group' }, ...slides]);
  await expect.element(view.getByText('Slide 2 of 3')).toBeVisible();
  // A slide inside a slideshow has no close button: the way out is back to the slideshow, which
  // then becomes the selection.
  expect(view.getByRole('button', { name: 'Close' }).elements()).toEqual([]);
  await view.getByRole('button', { name: /Back to slideshow/ }).click();
  expect(view.store.getState().selection).toEqual({ kind: 'slide', id: 'show' });
});

it('offers the ways to get a file back, one at a time', async () => {
  // Does nothing until the file is asked for again; the reply below then puts its own resolve
  // here, so the test decides when the search ends.
  let found: (report: { status: 'refused'; error: string }) => void = () => undefined;
  const issue = { slideId: 'film', position: 0, title: '', status: 'missing_local', reason: 'File not found on disk' };
  const view = await openPanel(<SlidePanel slideId="film" />, [{ ...FILM, availability_status: 'missing_local' }], {
    'pl:validate': () => ({ valid: false, issues: [{ ...issue, cloudBacked: true, refindable: true } as never] }),
    'user-media:relocate': () =>
      new Promise((resolve) => {
        found = resolve;
      }),
  });
  await expect.element(view.getByRole('alert')).toHaveTextContent('File not found on disk');
  await view.getByRole('button', { name: 'Choose it again' }).click();
  // While one way of getting the file back is still running, the other can't be started. A refusal
  // frees it again.
  await expect.element(view.getByRole('button', { name: 'Download file' })).toBeDisabled();
  found({ status: 'refused', error: 'Not a film' });
  await expect.element(view.getByRole('button', { name: 'Download file' })).toBeEnabled();
});

it('calls a file coming while the playlist’s are fetched, and missing again when it hasn’t come', async () => {
  const issue = { slideId: 'organ', position: 0, title: '', status: 'missing_local', reason: 'Content not downloaded' };
  const sound = { id: 'organ', file_id: null, media_type: 'audio', audio_background_type: 'image' };
  // Filled in once the download is asked for, as the promise is made. Calling it earlier would do
  // nothing.
  let fail = (_: Error): void => undefined;
  const view = await openPanel(<SlidePanel slideId="organ" />, [{ ...sound, availability_status: 'missing_local' }], {
    'pl:validate': () => ({ valid: false, issues: [{ ...issue, cloudBacked: true, refindable: false } as never] }),
    'pl:download-missing': () =>
      new Promise((_, reject) => {
        fail = reject;
      }),
  });
  await expect.element(view.getByText('File not found')).toBeVisible();
  await view.getByRole('button', { name: 'Download file' }).click();
  await expect.element(view.getByText('Downloading this slide’s media…')).toBeVisible();
  await expect.element(view.getByRole('progressbar', { name: 'Downloading' })).toBeVisible();
  // Both the title and the reason must be gone while the download runs, or the panel would call
  // the file coming and missing at once. The failure afterwards brings both back.
  expect(view.getByText(/not found|not downloaded/).elements()).toEqual([]);
  fail(new Error('offline'));
  await expect.element(view.getByRole('alert')).toHaveTextContent('Content not downloaded');
  await expect.element(view.getByText('File not found')).toBeVisible();
});

it('says that a download is under way, or waits while the queue is paused, and offers no play of it', async () => {
  const view = await openPanel(<SlidePanel slideId="film" />, [{ ...FILM, file_status: 'downloading' }]);
  await expect.element(view.getByText('Downloading this slide’s media…')).toBeVisible();
  // Without the exact match, any button with "play" somewhere in its name would count as well.
  expect(view.getByRole('button', { name: 'Play', exact: true }).elements()).toEqual([]);
  // The event names no slide or file: the pause is of the whole queue, and the panel changes its
  // words for this slide because its own download is under way.
  view.bridge.push('download-manager:paused', {} as never);
  await expect.element(view.getByText('Download paused')).toBeVisible();
  view.bridge.push('download-manager:resumed', {} as never);
  await expect.element(view.getByText('Downloading this slide’s media…')).toBeVisible();
});

it('changes what is seen behind a sound at once, and shows it as it comes', async () => {
  // One file is there and the other still on its way, so the test can go from a finished backdrop
  // to one in progress.
  const files = ['sea', 'night'].map((file_id) =>
    downloadedFile({
      file_id,
      filename: `${file_id}.jpg`,
      media_type: 'image',
      status: file_id === 'sea' ? 'completed' : 'downloading',
    }),
  );
  const sound = { id: 'organ', file_id: 'organ', media_type: 'audio', custom_title: 'Organ' };
  const sea = { audio_background_type: 'image', audio_background_id: 'sea' };
  const view = await openPanel(<SlidePanel slideId="organ" />, [{ ...sound, ...sea }], {
    'files:get-by-id': (id) => files.find(({ file_id }) => file_id === id) ?? null,
  });
  await expect.element(view.getByRole('heading', { name: 'sea.jpg' })).toBeVisible();
  await view.getByRole('button', { name: 'Change' }).first().click();
  const { picker } = view.store.getState();
  expect(picker).toMatchObject({ title: 'Change background', errand: { types: ['image', 'video', 'color'] } });
  // The picker isn't drawn in this test. Its errand is taken from the store and answered by hand,
  // which must close the picker and leave the sound selected.
  picker?.errand?.onSelect({ type: 'image', fileId: 'night', title: 'Slow stars' });
  expect(view.store.getState()).toMatchObject({ picker: null, selection: { id: 'organ' } });
  await expect.element(view.getByRole('progressbar', { name: 'Downloading night.jpg' })).toBeVisible();
  // The record is replaced before the event is pushed. The other way round, a panel that asks
  // again on the event could still be told that the file is downloading.
  files.splice(1, 1, downloadedFile({ file_id: 'night', filename: 'night.jpg', media_type: 'image' }));
  view.bridge.push('download-manager:download-complete', { fileId: 'night' } as never);
  await expect.element(view.getByRole('heading', { name: 'night.jpg' })).toBeVisible();
});

it('tells more of what lies behind a sound once this window has tried it', async () => {
  const night = { file_id: 'night', filename: 'night.mp4', media_type: 'video' };
  // Stands for what is known of the file's length: nothing until the poster is saved, then 0:09.
  // The file lookup below reads it at each call, so the length appears only if the panel asks a
  // second time.
  let saved: string | null = null;
  const savePoster = async () => {
    saved = '0:09';
    return { posterPath: null, fault: null };
  };
  vi.stubGlobal('corvaneAPI', { userMedia: { savePoster } });
  const sound = { id: 'organ', file_id: 'organ', media_type: 'audio' };
  const behind = { audio_background_type: 'video', audio_background_id: 'night' };
  const view = await openPanel(<SlidePanel slideId="organ" />, [{ ...sound, ...behind }], {
    'files:get-by-id': () => downloadedFile({ ...night, user_media: true, duration_formatted: saved }),
  });
  await expect.element(view.getByRole('heading', { name: 'night.mp4' })).toBeVisible();
  // Trying the file is what leads to the stubbed save. A silent sound stands in for the video, so
  // no film is needed.
  await stills.request('sound', 'night', await silentSound());
  await expect.element(view.getByText('0:09')).toBeVisible();
  // The stub sits on the global object, so it would otherwise reach into the tests that follow.
  vi.unstubAllGlobals();
});

it('plays a protected file in an engine of its own', async () => {
  const mediaUrl = await silentSound();
  const view = await openPanel(<SlidePanel slideId="film" />, [{ ...FILM, preview_image_path: '/still.jpg' }], {
    'store:get': () => undefined,
    'playback:prepare-slide': () => preparedSlide({ id: 'film', slideType: 'media', mediaType: 'audio', mediaUrl }),
  });
  await view
    .getByRole('button', { name: /^Preview/ })
    .first()
    .click();
  await view.getByRole('button', { name: 'Stop preview' }).click();
  await expect.element(view.getByRole('button', { name: 'Stop preview' })).not.toBeInTheDocument();
});
