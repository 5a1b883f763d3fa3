import type { ByteSource } from '../../../shared/stem-audio/byte-source';

/** As much as the headers of a long song take, or some seconds of its packed sound. */
const AHEAD_BYTES = 128 * 1024;

/** The same bytes for many small reads close to each other: each read of a file costs a request and its answer. */
export function readAhead(source: ByteSource): ByteSource {
  let heldFrom = 0;
  let held = new Uint8Array();
  return {
    size: source.size,
    async read(offset, length) {
      const end = Math.min(source.size, offset + length);
      if (offset < heldFrom || end > heldFrom + held.length) {
        held = new Uint8Array(await source.read(offset, Math.max(length, AHEAD_BYTES)));
        heldFrom = offset;
      }
      return held.subarray(offset - heldFrom, offset - heldFrom + length);
    },
  };
}
