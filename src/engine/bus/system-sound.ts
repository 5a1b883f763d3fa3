import type { WindowRole } from '../../shared/ipc/define';
import type { SoundOutput, SoundWidth } from '../../shared/ipc/shell';
import type { PlaybackApiOf } from '../../shared/ipc/surfaces';

/**
 * What the operating system tells of the device that sounds by default. Where the browser offers a graph two outputs of it at
 * most, and the system would spread them over the rest, each is reached through a device that the system makes for them.
 */
export interface SystemSound {
  /** Null where the system can't tell: then the browser's word counts. */
  output(): Promise<SoundOutput | null>;
  /** Answers the name of the device that has its first outputs one by one; null when they can't be had. */
  openOutputs(count: SoundWidth): Promise<string | null>;
  /** Another device sounds by default, or the same one has been plugged in again. */
  onChange(listener: () => void): () => void;
}

/** As the window's bridge tells it; a page without one has the browser alone. */
export const systemSound: SystemSound = {
  output: async () => (await bridge()?.getSoundOutput()) ?? null,
  openOutputs: async (count) => (await bridge()?.openSoundOutputs(count)) ?? null,
  onChange: (listener) => bridge()?.on('sound:output-changed', listener) ?? (() => undefined),
};

const bridge = (): PlaybackApiOf<WindowRole> | undefined => globalThis.window?.playbackApi;
