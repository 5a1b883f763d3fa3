import type { OutputDevice } from '../../../../../engine/bus/output-device';
import type { openOwnAudio } from '../audio-setup/state/own-audio';

export const HARBOUR_DESK: OutputDevice = { id: 'harbour', name: 'Harbour Desk USB', outputs: 8 };

/** A device without any sound: it tells itself at once, and every tone plays. */
export const deviceOf =
  (device: OutputDevice): typeof openOwnAudio =>
  ({ onDevice }) => {
    queueMicrotask(() => onDevice(device));
    return { play: async () => 'played', close: () => undefined };
  };
