import { createPlaybackApi } from '../../../preload/playback-api';
import type { PushChannel, PushContract } from '../../../shared/ipc';
import { noGroupVisual } from '../../../shared/playback/blank-slide';
import type { PlayableSlide } from '../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { publicState } from '../../../shared/testing/public-state';
import { createEmitter } from '../../players/emitter';
import { recordSound } from '../../testing/record-sound';
import { createRemoteEngineClient } from '../remote-engine-client';
import { openOutputEngine, wait } from './output-engine';

const HIT_ALL = '.qx-stage * { pointer-events: auto !important }';

/** An output window's engine, driven by the pushes of a session that jumps from slide to slide. */
export function openPushedShow() {
  // What takes no clicks wouldn't be found either.
  document.head.append(Object.assign(document.createElement('style'), { textContent: HIT_ALL }));
  const { engine, groupBackground, log } = openOutputEngine();
  const pushes = createEmitter<{ [Channel in PushChannel]: [payload: PushContract[Channel]] }>();
  const bridge = { invoke: async () => undefined, send: () => undefined, sendSync: () => undefined, on: pushes.on };
  createRemoteEngineClient({ engine, api: createPlaybackApi(bridge, 'output'), log, groupBackground });
  let occupancyId = 0;

  return {
    /** What the session sends for a slide that it has told nobody of. */
    jump(slide: PlayableSlide, volume = 1) {
      occupancyId += 1;
      pushes.emit('playback:state-update', publicState({ occupancyId, currentSlide: slide, volume }));
      pushes.emit('playback:slide-change', { index: 0, slide, anchorSlideId: null, occupancyId });
    },
    /** Until the slide is on stage, and has been for a while. */
    async shows({ mediaUrl }: PlayableSlide) {
      const isUp = () => [...engine.stageElement.querySelectorAll('img')].some(({ src }) => src === mediaUrl);
      while (!isUp()) await wait(10);
      await wait(300);
    },
    /** Answers, when it is called off, what lay over what in each frame that the page made up, and changed in the next. */
    watch() {
      const looks: string[] = [];
      let frame = requestAnimationFrame(function look() {
        const seen = namesAt(engine.stageElement).join(' over ');
        if (seen !== looks.at(-1)) looks.push(seen);
        frame = requestAnimationFrame(look);
      });
      return () => {
        cancelAnimationFrame(frame);
        return looks;
      };
    },
    /** Answers, when it is called off, for how long the steady sound was heard in full, and for how long it wasn't. */
    async listen() {
      const { audioContext, bus } = engine.playerContext;
      const recording = await recordSound(bus.pauseFadeGain);
      return async () => {
        const samples = await recording.stop();
        const inFull = samples.filter((sample) => Math.abs(sample - 0.4) < 0.01);
        const { sampleRate } = audioContext;
        return { inFullSec: inFull.length / sampleRate, elseSec: (samples.length - inFull.length) / sampleRate };
      };
    },
  };
}

/** The files that can be seen in the middle of the stage, down to the first that nothing shines through. */
function namesAt(stage: HTMLElement): string[] {
  const { left, top, width, height } = stage.getBoundingClientRect();
  const names: string[] = [];
  for (const element of document.elementsFromPoint(left + width / 2, top + height / 2)) {
    const isFile = element instanceof HTMLImageElement || element instanceof HTMLVideoElement;
    if (!isFile || !element.checkVisibility() || opacityOf(element) < 0.01) continue;
    const name = element.src.split('/').at(-1)?.split('.')[0] ?? '';
    names.push(name);
    if (!name.endsWith('veil')) break;
  }
  return names;
}

function opacityOf(element: Element | null): number {
  return element ? Number(getComputedStyle(element).opacity) * opacityOf(element.parentElement) : 1;
}

/** A slide that lets half of what lies beneath it through, if it is a slideshow's: one point of the stage tells both. */
export function picture(name: string, changes: Partial<PlayableSlide> = {}): PlayableSlide {
  const mediaUrl = `${location.origin}/${name}.svg`;
  return preparedSlide({ id: name, slideType: 'media', mediaType: 'image', mediaUrl, imageFit: 'cover', ...changes });
}

/** What makes a slide one of a slideshow, over a background and a bed. */
export function inSlideshow(groupId: string, type: 'image' | 'video', file: string): Partial<PlayableSlide> {
  const address = (name: string) => `${location.origin}/${name}`;
  const bed = { fileId: groupId, mediaUrl: address('steady.wav'), title: null, volume: 1, key: null };
  const groupBackground = {
    visual: { ...noGroupVisual, type, mediaUrl: address(file), fit: 'cover' },
    audio: { ...bed, crossfadeSeconds: 1 },
  };
  return { isGroupChild: true, groupId, volume: 0, groupBackground };
}
