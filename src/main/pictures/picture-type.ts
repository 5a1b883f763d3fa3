/** How many bytes tell what a picture is. */
export const PICTURE_HEAD_BYTES = 16;

/** The type by its first bytes; null for anything else, whatever its address or its server calls it. */
export function pictureTypeOf(head: Uint8Array): string | null {
  const hex = Buffer.from(head).toString('hex');
  return SIGNATURES.find(([, offset, bytes]) => hex.startsWith(bytes, 2 * offset))?.[0] ?? null;
}

/** By the extension that each is kept under. A drawing that can run scripts is none of them. */
const SIGNATURES: readonly (readonly [extension: string, offset: number, bytes: string])[] = [
  ['jpg', 0, 'ffd8ff'],
  ['png', 0, '89504e470d0a1a0a'],
  ['gif', 0, '47494638'],
  ['webp', 8, '57454250'],
  ['avif', 4, '6674797061766966'],
  ['avif', 4, '6674797061766973'],
  ['bmp', 0, '424d'],
  ['ico', 0, '00000100'],
];
