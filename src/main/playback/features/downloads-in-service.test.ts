/*
 * Checks that a landed file reaches each part of a running service that may be waiting for it. The
 * features are stubs that note their calls in `heard`, next to the backdrop message that the
 * session pushes.
 */
import { expect, it } from 'vitest';
import { createSessionRig } from '../testing/session-rig';
import { film, playlistOf } from '../testing/slides';
import { createDownloadsInService } from './downloads-in-service';

it('brings what has just been downloaded into the service', () => {
  const heard: string[] = [];
  const { session, features, log } = createSessionRig({
    alsoPush: (channel) => void (channel === 'playback:backdrop-landed' && heard.push('backdrop')),
    features: {
      bedTracks: { refresh: () => ({ refreshed: true, count: 3 }) },
      padAtEnd: { fileLanded: () => void heard.push('pad at end') },
      song: { padLanded: () => void heard.push('pad') },
    },
  });
  // The backdrop has the same file id as the track, so the one `takeFile` call concerns the slide
  // on air and the session announces it.
  const audioBackdrop = { kind: 'image', fileId: 'track', mediaUrl: 'qxmedia://play/track', fit: 'cover' } as const;
  session.start(playlistOf([film('sound', { audioBackdrop })]));
  const { takeServiceMusic, takeFile } = createDownloadsInService({ ...features, session, log });
  takeServiceMusic('track');
  takeFile('track');
  expect(heard).toEqual(['pad at end', 'pad', 'backdrop']);
  expect(log.lines).toContainEqual({
    level: 'event',
    name: 'playback.bed.refreshed-on-download',
    payload: { fileId: 'track', count: 3 },
  });
});
