/*
 * Tells the application which version is newest and serves the release behind it. A packaged
 * release is served from its folder; otherwise a small text stands in for the archive, and its
 * signed description is computed on request. Nothing is stored between requests, so the version is
 * worked out anew each time.
 */
import { createHash, type KeyObject, sign } from 'node:crypto';
import { existsSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Accidents } from '../accidents';
import { json, notFound } from '../http/answer';
import { part } from '../http/asked';
import type { Routes } from '../http/routes';

export interface UpdatePorts {
  readonly accidents: Accidents;
  /** The version that is published, unless an update is wanted. */
  readonly version: string;
  /** What is published in its place. */
  packaged(): PackagedRelease | null;
  /** The publisher's. */
  readonly key: KeyObject;
  /**
   * Expected without a slash at the end, since updates.json appends one.
   */
  origin(): string;
}

/** A release as `npm run package` makes it. */
export interface PackagedRelease {
  readonly version: string;
  /** Holds the archive, and the signed description of it. */
  readonly folder: string;
}

const NEWER = '99.0.0';

/** Which version is the newest, and which the oldest that may still run. */
export function updateRoutes({ accidents, version, packaged, key, origin }: UpdatePorts): Routes {
  // An arranged update comes first, then the packaged release, then the plain version.
  const published = () => (accidents.arranged('update-required').length > 0 ? NEWER : (packaged()?.version ?? version));
  const contentOf = (release: string) => Buffer.from(`Lumaret Player ${release}, for nobody to install.\n`);
  const nameOf = (release: string) => `lumaret-player-${release}.AppImage`;

  return {
    'GET /app/:environment/:application/updates.json'() {
      const latest = {
        version: published(),
        releaseNotes: 'Songs start sooner.',
        releaseDate: '2027-01-01',
        minimumOs: {},
      };
      // With an update arranged, the minimum equals the newest version, so any version below
      // 99.0.0 counts as too old; otherwise the minimum is 1.0.0.
      const minimumVersion = published() === NEWER ? NEWER : '1.0.0';
      const flags = { disableHwAccelWin: false };
      return json({ platforms: { electron: { latest, minimumVersion, downloadUrl: `${origin()}/`, flags } } });
    },

    'GET /app/:environment/:application/releases/:file'(asked) {
      const folder = packaged()?.folder;
      // Once a release is packaged, nothing below is reached: a name missing from its folder is
      // answered as not found.
      if (folder !== undefined) {
        const filename = basename(part(asked, 'file'));
        const path = join(folder, filename);
        return existsSync(path) ? { path, filename } : notFound('release');
      }
      const release = published();
      const file = nameOf(release);
      // The content depends only on the version, so the archive and its description, asked for
      // separately, agree in size and hash while the version stays the same.
      const content = contentOf(release);
      if (part(asked, 'file') === file) {
        return { status: 200, headers: { 'content-type': 'application/octet-stream' }, body: content.toString() };
      }
      if (part(asked, 'file') !== 'latest-linux.json') return notFound('release');
      const sha512 = createHash('sha512').update(content).digest('base64');
      // Whoever checks the signature must join the same four values in this order, with single
      // line breaks and the hash in base64.
      const signed = Buffer.from([release, file, content.length, sha512].join('\n'));
      // Null leaves the digest to the type of key, as Ed25519 keys require.
      const signature = sign(null, signed, key).toString('base64');
      return json({ version: release, file, size: content.length, sha512, signature });
    },
  };
}
