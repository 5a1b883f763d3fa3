/*
 * Answers the windows' requests to read, save and delete the place where an item resumes. Each
 * handler turns its raw arguments into a key of product, variant and file through readKey, and
 * reaches the repository only when that key could be read. Arguments come as a row of values or as
 * one record, and valuesOf brings both into the same order first.
 */
import { contract } from '../../../shared/ipc';
import { isObject, num, textOrNull } from '../../../shared/values/json';
import type { PlaybackStateRepository } from '../../db/playback/playback-state-repository';
import { type ChannelRegistry, register } from '../../utils/register';

export interface PositionPorts {
  readonly ipc: ChannelRegistry;
  readonly positions: Pick<PlaybackStateRepository, 'getPosition' | 'upsertPosition' | 'removePosition'>;
}

/** Where long items resume. An item that can't be read resumes nowhere: nothing here may keep it from playing. */
export function registerPositionIpc({ ipc, positions }: PositionPorts): void {
  register(ipc, contract.playbackPosition, {
    get(...asked) {
      const key = readKey(asked);
      const point = key && positions.getPosition(...key);
      return point && { position: point.position, duration: point.duration, updated_at: point.updatedAt };
    },
    save(...asked) {
      const key = readKey(asked);
      // The ids go through readSeconds as well, but their results are skipped. A row that stops
      // after the file id leaves both numbers undefined, which the loose comparison below refuses,
      // while a record without them counts as 0 for each.
      const [, , , position, duration] = valuesOf(asked).map(readSeconds);
      if (!key || position == null || duration == null) return { success: false };
      positions.upsertPosition(...key, position, duration);
      return { success: true };
    },
    remove(...asked) {
      const key = readKey(asked);
      if (key) positions.removePosition(...key);
      return { success: key !== null };
    },
  });
}

type PositionKey = [productId: string, variantId: string | null, fileId: string];

/** A caller may name all of them in one record. */
function valuesOf(asked: readonly unknown[]): readonly unknown[] {
  const [first] = asked;
  return isObject(first) ? [first.productId, first.variantId, first.fileId, first.position, first.duration] : asked;
}

function readKey(asked: readonly unknown[]): PositionKey | null {
  // The defaults cover a row of fewer than three values. The variant may be null; a product and a
  // file are required.
  const [productId = null, variantId = null, fileId = null] = valuesOf(asked).map(textOrNull);
  return productId === null || fileId === null ? null : [productId, variantId, fileId];
}

function readSeconds(value: unknown): number | null {
  const seconds = num(value ?? 0);
  return seconds !== null && seconds >= 0 ? seconds : null;
}
