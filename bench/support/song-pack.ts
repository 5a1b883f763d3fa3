/*
 * Builds a zip out of a fixture song: its manifest, and dummy sounds that share the wanted number
 * of bytes equally between them.
 */
import { writeFileSync } from 'node:fs';
import { zipSync } from 'fflate';
import { fullBandSong } from '../../src/shared/songs/package/fixtures/full-band';
import { packMembership } from '../../src/shared/songs/package/pack-membership';

/** Writes a song's pack of about that size. */
export function writeSongPack(path: string, bytes: number): void {
  const [manifest = '', ...sounds] = packMembership(fullBandSong).standard;
  const sound = new Uint8Array(Math.floor(bytes / sounds.length)).fill(7);
  const entries = Object.fromEntries(sounds.map((name) => [name, sound]));
  // Level 0 stores the entries as they are; the equal bytes would otherwise shrink to almost
  // nothing.
  writeFileSync(path, zipSync({ [manifest]: Buffer.from(JSON.stringify(fullBandSong)), ...entries }, { level: 0 }));
}
