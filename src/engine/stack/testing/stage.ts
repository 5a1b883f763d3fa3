import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createEachFrame, type EachFrame } from '../../media/each-frame';
import { createLevelFader, type LevelFader } from '../../media/level-fader';
import { createCrossfadeLevel } from '../crossfade-level';
import { chooseCrossfadeShape } from '../crossfade-shape';
import { type CrossfadeRequest, createCrossfadeStack } from '../crossfade-stack';
import { createOverlayStage } from '../overlay-stage';
import { createPersistentLayer } from '../persistent-layer';

export { fadeTo } from '../../media/fade-to';
export { recordSound } from '../../testing/record-sound';

export { createEachFrame, createPersistentLayer };

/** Frames that come when a test says so. */
export function createManualFrames() {
  const running = new Set<{ step: (elapsedMs: number) => boolean; startedAt: number }>();
  let now = 0;
  const eachFrame: EachFrame = (step) => {
    const animation = { step, startedAt: now };
    running.add(animation);
    return () => running.delete(animation);
  };
  return {
    eachFrame,
    /** One frame, `ms` after the one before. */
    advance(ms: number) {
      now += ms;
      for (const animation of [...running]) {
        if (!animation.step(now - animation.startedAt)) running.delete(animation);
      }
    },
  };
}

/** A stack in a host of its own, telling what it does. */
export function buildStack(eachFrame: EachFrame = createEachFrame(window)) {
  const host = document.createElement('div');
  host.style.cssText = 'width: 640px; height: 360px';
  document.body.append(host);
  const log = createRecordingLog();
  const told: string[] = [];
  const stack = createCrossfadeStack({
    host,
    eachFrame,
    log,
    onCrossfadeComplete: () => told.push('complete'),
  });
  return { host, log, told, stack };
}

/** A crossfade of two slides outside any group, with the slider at full. */
export function plainCrossfade(
  fader: LevelFader | null,
  { fadeInSec, fadeOutSec }: { fadeInSec: number; fadeOutSec: number },
): CrossfadeRequest {
  const fades = { fadeInSec, fadeOutSec };
  return {
    slideId: 'next',
    ...fades,
    fadeOutDelaySec: Math.max(0, fadeInSec - fadeOutSec),
    shape: chooseCrossfadeShape({
      sharedBackgroundGroup: false,
      sameGroup: false,
      layerArriving: false,
      layerPainting: false,
      incomingCoversStage: false,
      ...fades,
    }),
    level: createCrossfadeLevel(1),
    ownLevel: 1,
    fader,
  };
}

export const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Plays the folder's steady sound, from an element inside `parent`, until it has settled; answers it with its fader. */
export async function playSteadySound(context: AudioContext, parent: Element, output: AudioNode) {
  const element = new Audio('/steady.wav');
  parent.append(element);
  const fader = createLevelFader(context, { level: 1, isSounding: () => true });
  // Nothing runs in the graph, not even an element's buffers, before it leads to the device.
  context.createMediaElementSource(element).connect(fader.input);
  fader.output.connect(output).connect(context.destination);
  await element.play();
  await wait(200);
  return { element, fader };
}

/** Tells what it is asked. */
export function tellingFader(name: string, asked: string[]): LevelFader {
  let level = 1;
  return {
    level: () => level,
    setLevel(next) {
      level = next;
      asked.push(`${name} at ${Math.round(next * 1000) / 1000}`);
    },
    fadeTo: (share, seconds, delaySec = 0) => void asked.push(`${name} to ${share} in ${seconds} after ${delaySec}`),
  };
}

/** The bounds of a recording, its end, and its largest change from one sample to the next and within some 10 ms. */
export function summarise(sound: Float32Array) {
  let step = 0;
  let jump = 0;
  let previous = sound[0] ?? 0;
  sound.forEach((sample, at) => {
    jump = Math.max(jump, Math.abs(sample - (sound[at - 480] ?? sample)));
    step = Math.max(step, Math.abs(sample - previous));
    previous = sample;
  });
  return { lowest: Math.min(...sound), highest: Math.max(...sound), last: previous, step, jump };
}

/** A layer whose groups tell what is asked of them. */
export function buildLayer() {
  const frames = createManualFrames();
  const log = createRecordingLog();
  const mount = document.createElement('div');
  const layer = createPersistentLayer({ mount, eachFrame: frames.eachFrame, log });
  const asked: string[] = [];
  return {
    layer,
    frames,
    mount,
    asked,
    said: () =>
      log.lines.map(({ name, payload }) =>
        [name.replace('engine.layer.', ''), ...Object.values(payload ?? {})].join(' '),
      ),
    enter(group: string) {
      layer.enterGroup(group, () => {
        asked.push(`${group} built`);
        return {
          fadeIn: (seconds) => asked.push(`${group} in ${seconds}`),
          fadeOut: (seconds, delaySec) => asked.push(`${group} out ${seconds} ${delaySec}`),
          stop: () => asked.push(`${group} stop`),
          teardown: () => asked.push(`${group} teardown`),
        };
      });
    },
  };
}

/** An overlay over a stack of its own; its bus needs no sound unless one is given. */
export function buildOverlay({
  context = new AudioContext(),
  pauseFadeGain = new GainNode(context),
  ccli = true,
}: {
  context?: AudioContext;
  pauseFadeGain?: GainNode;
  ccli?: boolean;
} = {}) {
  const { stack, log } = buildStack();
  const overlay = createOverlayStage({
    windowElement: stack.windowElement,
    stageElement: stack.stageElement,
    bus: { context, pauseFadeGain },
    host: { ccli },
    log,
    naturalSize: () => null,
  });
  const blackElement = stack.windowElement.querySelector('.qx-pause-fade');
  return { overlay, stack, log, black: () => Number(blackElement && getComputedStyle(blackElement).opacity) };
}
