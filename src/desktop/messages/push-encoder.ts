import { pushText } from './push-text';

/** Makes a push ready for a window's socket. */
export type PushEncoder = (window: object, channel: string, payload: unknown) => Buffer;

/**
 * Encodes a payload once for all the windows that get it in one go. A second push of it to the same window is encoded
 * anew, since its owner may have changed it in between.
 */
export function createPushEncoder(): PushEncoder {
  let last: { channel: string; payload: unknown; text: Buffer; windows: Set<object> } | null = null;

  return (window, channel, payload) => {
    if (last && last.payload === payload && last.channel === channel && !last.windows.has(window)) {
      last.windows.add(window);
      return last.text;
    }
    const text = Buffer.from(pushText(channel, payload));
    last = { channel, payload, text, windows: new Set([window]) };
    queueMicrotask(() => {
      last = null;
    });
    return text;
  };
}
