/*
 * Makes the Ed25519 key pair and signs releases with it. Only the private half is stored; the
 * public one is derived from it whenever it is needed.
 */
import { createHash, createPrivateKey, createPublicKey, generateKeyPairSync, sign } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { basename } from 'node:path';

/**
 * Replaces a file already at `path`, so the caller checks first.
 */
export function makeKey(path) {
  const { privateKey } = generateKeyPairSync('ed25519');
  writeFileSync(path, privateKey.export({ type: 'pkcs8', format: 'pem' }), { mode: 0o600 });
}

/** What installed applications know this key's updates by. */
export const publicHalf = (key) =>
  createPublicKey(readFileSync(key, 'utf8')).export({ type: 'spki', format: 'pem' }).toString();

/** Describes a release as the application's updater reads it from the feed. */
export function describeRelease({ archive, version, key }) {
  const content = readFileSync(archive);
  const release = {
    version,
    file: basename(archive),
    size: content.length,
    sha512: createHash('sha512').update(content).digest('base64'),
  };
  // The signature covers the values in the order written above, joined by line feeds: reordering
  // or adding a field changes the signed bytes.
  const signed = Buffer.from(Object.values(release).join('\n'));
  // The algorithm is null because Ed25519 brings its own hash.
  const signature = sign(null, signed, createPrivateKey(readFileSync(key, 'utf8'))).toString('base64');
  return JSON.stringify({ ...release, signature }, null, 2);
}
