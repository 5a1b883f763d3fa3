import { verify } from 'node:crypto';

/** The newest version, as the feed's `latest-linux.json` describes it. */
export interface Release {
  readonly version: string;
  /** The name of the file beside the description. */
  readonly file: string;
  readonly size: number;
  /** In base64. */
  readonly sha512: string;
}

/**
 * Reads a release's description and refuses one that the publisher's key didn't sign. The signature (Ed25519, base64,
 * under `signature`) is over version, file, size and sha512, joined by line feeds: none of them can be exchanged alone.
 */
export function readRelease(text: string, publicKey: string): Release {
  const value: unknown = JSON.parse(text);
  if (!isRecord(value)) throw new Error('The release has no description');
  const { version, file, size, sha512, signature } = value;
  if (typeof version !== 'string' || !/^\d+(\.\d+)*(-[\w.-]+)?$/.test(version))
    throw new Error('The release has no version');
  // The name becomes one on this disk.
  if (typeof file !== 'string' || !/^\w[\w.+-]*$/.test(file)) throw new Error('The release names no file');
  if (typeof size !== 'number' || typeof sha512 !== 'string') throw new Error("The release doesn't describe its file");
  const signed = Buffer.from([version, file, size, sha512].join('\n'));
  const isSigned = typeof signature === 'string' && verify(null, signed, publicKey, Buffer.from(signature, 'base64'));
  if (!isSigned) throw new Error("The release isn't signed by the publisher");
  return { version, file, size, sha512 };
}

/** Below 0 when the first is older, above 0 when it is newer; a version with a suffix comes before the same without. */
export function compareVersions(first: string, second: string): number {
  const [a, b] = [first, second].map((version) => {
    const [numbers = '', ...suffix] = version.split('-');
    return { numbers: numbers.split('.').map(Number), suffix: suffix.join('-') };
  });
  if (!a || !b) return 0;
  for (let index = 0; index < Math.max(a.numbers.length, b.numbers.length); index += 1) {
    const difference = (a.numbers[index] ?? 0) - (b.numbers[index] ?? 0);
    if (difference !== 0) return difference;
  }
  if (a.suffix === '' || b.suffix === '') return Number(b.suffix !== '') - Number(a.suffix !== '');
  return a.suffix.localeCompare(b.suffix, 'en', { numeric: true });
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}
