/*
 * Opens a slide engine with the app's own video and image players on the page, for tests that need
 * true playback and sound. Without an `eachFrame` of its own making, it leaves the frames to the
 * engine. A test makes slides with `video` and `picture`, shows them through `engine`, and
 * brackets the stretch it wants to hear with `listen`.
 */
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createOutputBus } from '../../bus/output-bus';
import { createAudioRouting } from '../../bus/routing/audio-routing';
import { createVideoSplitTrackPlayer } from '../../players/media/media-player';
import { createPlayerRegistry } from '../../players/registry';
import { createImagePlayer } from '../../players/still/image-player';
import { recordSound } from '../../testing/record-sound';
import { createSlideEngine } from '../slide-engine';
import { overlap } from './fake-show';

/**
 * Stands in for pitch shifting: it loads at once, offers no pitch node and reports no failure.
 */
const pitchEngine = {
  failed: false,
  ensureLoaded: async () => undefined,
  rubberBandFor: async () => null,
  onFailed: () => () => undefined,
  createPitchNode: () => null,
};

/** An engine over the whole page that plays pictures and the videos of its folder, with the sound of the window. */
export function openShow() {
  const container = document.createElement('div');
  container.style.cssText = 'position: absolute; inset: 0';
  document.body.append(container);
  const audioContext = new AudioContext();
  const bus = createOutputBus(audioContext);
  const registry = createPlayerRegistry();
  registry.register('video', (context, slide) =>
    createVideoSplitTrackPlayer(context, slide, { kind: 'video', pitchEngine }),
  );
  registry.register('image', (context) => createImagePlayer(context));
  const engine = createSlideEngine({
    container,
    audioContext,
    registry,
    bus,
    host: { role: 'output', muted: false, ccli: false, staticPreview: false },
    log: createRecordingLog(),
    routing: createAudioRouting({ mono: false }),
  });
  return {
    engine,
    crossfade: overlap(0.5),
    // Every id plays the same file, which the server of the test page must offer at its root.
    video: (id: string) =>
      preparedSlide({ id, slideType: 'media', mediaType: 'video', mediaUrl: `${location.origin}/red.mp4` }),
    // The picture lies in its own address, so it needs no file from the server.
    picture: (id: string) =>
      preparedSlide({
        id,
        slideType: 'media',
        mediaType: 'image',
        mediaUrl: 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>',
      }),
    /** Answers, when it is called off, how long the longest silence was. */
    async listen() {
      // Awaited before the function is handed back, so the recording is set up before the test
      // goes on. Calling that function stops it and measures.
      const recording = await recordSound(bus.pauseFadeGain);
      return async () => longestSilenceMs(await recording.stop(), audioContext.sampleRate);
    },
    wait: (ms: number) => new Promise((resolve) => setTimeout(resolve, ms)),
  };
}

/**
 * Finds the longest unbroken run of samples below 0.02 and turns it into milliseconds: 4800
 * samples at 48000 a second make 100. An empty recording gives 0.
 */
function longestSilenceMs(samples: Float32Array, sampleRate: number): number {
  let longest = 0;
  let quiet = 0;
  for (const sample of samples) {
    // A single sample of 0.02 or more starts the run over.
    quiet = sample < 0.02 ? quiet + 1 : 0;
    longest = Math.max(longest, quiet);
  }
  return (longest / sampleRate) * 1000;
}
