import { toFileUrl } from '../../../../shared/files/file-url';
import { isValidKey } from '../../../../shared/music/music-key';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { bindsPadKeyAtRuntimeInPlayback } from '../../../../shared/slides/pad-key/queued-slide-key';
import { crossfadeOver } from '../crossfade';
import type { RuntimeBridge } from '../runtime-bridge';
import { HELD_BRIDGE, readBridgeSettings } from './bridge-settings';
import { bridgeTimes } from './bridge-times';
import { type HeldPads, openHeldPads, type PadFiles } from './held-pads';
import { buildPadBridge, type PadBridgePorts } from './pad-bridge';

export const AUTO_PAD_EXPANSION_NAME = 'lumaret-auto-pad';

export interface AutoPadPorts extends PadBridgePorts {
  readonly pads: PadFiles;
}

/**
 * Puts the pads into the queue that its connectors ask for, and gives every song the pad that it holds on. Only pads on
 * this computer play; a connector without one is a cut, so that the next slide always comes.
 */
export function createAutoPadExpansion(ports: AutoPadPorts): RuntimeBridge {
  const { pads, padGain, log } = ports;

  return {
    name: AUTO_PAD_EXPANSION_NAME,
    expand(slides) {
      const held = openHeldPads(pads);
      const talkGain = padGain('talk');
      return slides.flatMap((slide, index) => {
        const current = withSongPad(slide, held, talkGain);
        if (slide.transition?.type !== 'auto_pad' || bindsPadKeyAtRuntimeInPlayback(slide)) return current;
        const bridge = buildPadBridge(slide, slides[index + 1], held, ports);
        return [{ ...current, transition: bridge?.entry ?? null }, ...(bridge?.pads ?? [])];
      });
    },
    padCoversSlide(slide) {
      const held = openHeldPads(pads);
      const key = held.keyOf(slide);
      return key !== null && held.padIn(key) !== null;
    },
    runtimeBridgeConfig: () => HELD_BRIDGE,
    runtimeBridgeEntry(config) {
      const settings = readBridgeSettings(config, log);
      return settings && crossfadeOver(bridgeTimes(settings).fadeSec);
    },
  };
}

/** A song whose pad isn't here keeps its key: by that the pad is asked for. */
function withSongPad(slide: PreparedSlide, held: HeldPads, padLevel: number): PreparedSlide {
  if (!slide.song) return slide;
  const key = held.keyOf(slide);
  const padKey = isValidKey(key) ? key : null;
  const pad = padKey === null ? null : held.padIn(padKey);
  return { ...slide, song: { ...slide.song, padUrl: pad && toFileUrl(pad.localPath), padKey, padLevel } };
}
