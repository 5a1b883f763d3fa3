/** The fields of some bytes, wherever in their buffer they lie. */
export function viewOf(bytes: Uint8Array): DataView {
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}

/** Text of one byte a character, such as the four that name a chunk or a box; shorter where the bytes end first. */
export function textAt(view: DataView, at: number, length = 4): string {
  let text = '';
  const end = Math.min(at + length, view.byteLength);
  for (let position = at; position < end; position += 1) text += String.fromCharCode(view.getUint8(position));
  return text;
}
