import { StemFileError } from '../byte-source';
import { textAt } from '../bytes';

/** One box of an MP4 file; its positions count within the bytes being walked. */
export interface Box {
  /** Its four characters. */
  readonly type: string;
  /** The bytes being walked, which hold the box among others. */
  readonly bytes: DataView;
  /** The first byte of its payload. */
  readonly start: number;
  /** One past its last byte. */
  readonly end: number;
}

/** Reads the header at `position` of a box that must end by `limit`. */
export function boxAt(bytes: DataView, position: number, limit: number): Box {
  let size = bytes.getUint32(position);
  let header = 8;
  if (size === 1) {
    if (position + 16 > bytes.byteLength) throw new StemFileError(`a box header cut short at ${position}`);
    size = Number(bytes.getBigUint64(position + 8));
    header = 16;
  } else if (size === 0) {
    size = limit - position;
  }
  if (size < header || position + size > limit) {
    throw new StemFileError(`a box overruns its parent at ${position}`);
  }
  return { type: textAt(bytes, position + 4), bytes, start: position + header, end: position + size };
}

/** The boxes of a type in a parent, from byte `from` of its payload on. A malformed one among any of them is refused. */
export function children(parent: Box, type: string, from = 0): Box[] {
  const found: Box[] = [];
  let position = parent.start + from;
  while (position + 8 <= parent.end) {
    const box = boxAt(parent.bytes, position, parent.end);
    if (box.type === type) found.push(box);
    position = box.end;
  }
  return found;
}

/** The first box of a type in a parent. */
export function child(parent: Box, type: string, from = 0): Box | undefined {
  return children(parent, type, from)[0];
}

/** The first box of a type in a parent that is no track without it. */
export function need(parent: Box, type: string): Box {
  const box = child(parent, type);
  if (!box) throw new StemFileError(`no ${type} box in ${parent.type}`);
  return box;
}

/** The fields of a box. Reading past them throws a `RangeError`, which `readMp4AudioTrack` makes a refusal. */
export function fieldsOf(box: Box): DataView {
  return new DataView(box.bytes.buffer, box.bytes.byteOffset + box.start, box.end - box.start);
}

/** The count that stands before a table's entries, once its box is known to hold as many. */
export function entryCount(table: DataView, entriesAt: number, entryBytes: number): number {
  const count = table.getUint32(entriesAt - 4);
  if (entriesAt + count * entryBytes > table.byteLength) {
    throw new StemFileError(`a table of ${count} entries runs past its box`);
  }
  return count;
}
