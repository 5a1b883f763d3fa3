/*
 * Runs the media changes of one slide against a rig whose bridge first accepts and then refuses
 * them. It checks both ends of the path: what reaches the bridge for each pick, and what the user
 * and the log are told.
 */
import { expect, it } from 'vitest';
import { SLIDE_AUDIO_COPY } from '../../../../../../shared/customer-copy/playlists';
import { NOTICES } from '../../copy';
import { createRig } from '../../testing/rig';

it('gives a slide another file, sound or colour at once, and says when it can’t', async () => {
  const { store, bridge, told, log } = createRig(
    { sunday: [{ id: 'a' }] },
    { 'pl:rearrange-slide-to-audio': () => ({}) as never, 'pl:change-slide-media': () => ({}) as never },
  );
  await store.openEditor('sunday');
  await store.addAudio('a', { fileId: 'psalm', title: null });
  await store.changeMedia('a', { fileId: 'hymn', title: null });
  await store.changeMedia('a', { colour: '#000000' });
  expect(bridge.calls('pl:rearrange-slide-to-audio')).toEqual([[{ slideId: 'a', audioFileId: 'psalm' }]]);
  expect(bridge.calls('pl:change-slide-media')).toEqual([
    [{ slideId: 'a', pick: { kind: 'file', fileId: 'hymn' } }],
    [{ slideId: 'a', pick: { kind: 'colour', colour: '#000000' } }],
  ]);
  // The same three channels now reject, so the calls below take their failure paths.
  const refuse = () => Promise.reject(new Error('File not found'));
  bridge.answer({
    'pl:rearrange-slide-to-audio': refuse,
    'pl:change-slide-media': refuse,
    'pl:remove-audio-from-slide': refuse,
  });
  await store.addAudio('a', { fileId: 'psalm', title: null });
  await store.changeMedia('a', { fileId: 'hymn', title: null });
  await store.removeAudioFromSlide('a');
  // Only the last three notices are compared, since the two accepted media changes have already
  // told of their success.
  expect(told().slice(-3)).toEqual([
    SLIDE_AUDIO_COPY.addFailed,
    `${NOTICES.mediaFailed}File not found`,
    SLIDE_AUDIO_COPY.removeFailed,
  ]);
  // A refused removal is logged as well as told; the other two refusals leave no log line.
  expect(log.lines).toEqual([
    {
      level: 'warn',
      name: 'playlists.slide-audio.remove-failed',
      payload: { slideId: 'a', reason: 'File not found' },
    },
  ]);
});
