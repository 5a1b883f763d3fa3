import { bufferingOptions } from '../../../../../../engine/bus/buffering';
import { createIdentifyTone, type IdentifyTone } from '../../../../../../engine/bus/identify-tone';
import { type OutputDevice, outputsOf, watchOutputDevice } from '../../../../../../engine/bus/output-device';
import { createWindowOutputs } from '../../../../../../engine/bus/window-outputs';
import type { Log } from '../../../../../../shared/log';

/** The sound of the setup itself: it tells the device that it plays on, and tries its outputs. */
export interface OwnAudio {
  readonly play: IdentifyTone['play'];
  close(): void;
}

export interface OwnAudioOptions {
  readonly extraBuffering: boolean;
  /** Told at once, and whenever a cable is pulled or a device plugged in. */
  readonly onDevice: (device: OutputDevice) => void;
  readonly log: Log;
}

export function openOwnAudio({ extraBuffering, onDevice, log }: OwnAudioOptions): OwnAudio {
  const context = new AudioContext(bufferingOptions(extraBuffering));
  let deviceOutputs = outputsOf(context);
  const outputs = createWindowOutputs(context);
  const unwatch = watchOutputDevice(context, {
    onDevice(device) {
      deviceOutputs = device.outputs;
      onDevice(device);
    },
  });
  return {
    play: createIdentifyTone({ context, outputs, deviceOutputs: () => deviceOutputs, log }).play,
    close() {
      unwatch();
      outputs.close();
    },
  };
}
