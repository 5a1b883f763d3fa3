/** The parts of a `multipart/form-data` body by their names. */
export function readParts(body: Buffer, contentType: string): Map<string, Buffer> {
  const boundary = /boundary="?([^";]+)"?/.exec(contentType)?.[1];
  const parts = new Map<string, Buffer>();
  if (!boundary) return parts;
  // The first boundary has no line break before it.
  const text = Buffer.concat([Buffer.from('\r\n'), body]);
  const border = `\r\n--${boundary}`;
  for (let at = text.indexOf(border); at !== -1; ) {
    const next = text.indexOf(border, at + 1);
    const part = text.subarray(at + border.length, next === -1 ? undefined : next);
    const head = part.indexOf('\r\n\r\n');
    const name = /\bname="([^"]*)"/.exec(part.subarray(0, Math.max(head, 0)).toString('utf8'))?.[1];
    if (name !== undefined) parts.set(name, part.subarray(head + 4));
    at = next;
  }
  return parts;
}
