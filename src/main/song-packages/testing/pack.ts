import { zipSync } from 'fflate';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { packMembership } from '../../../shared/songs/package/pack-membership';
import { stemBytes } from '../../../shared/stem-audio/fixtures/stems';

/** A pack as the store delivers it: entries by name, stored as they are. */
export const zipOf = (entries: Readonly<Record<string, Uint8Array | string>>): Uint8Array =>
  zipSync(
    Object.fromEntries(
      Object.entries(entries).map(([name, bytes]) => [name, typeof bytes === 'string' ? Buffer.from(bytes) : bytes]),
    ),
    { level: 0 },
  );

/** The Standard pack's entries; its first sound is a real one of a quarter of a second. */
export function standardEntries(song: SongPackage = fullBandSong): Record<string, Uint8Array | string> {
  const [manifest = '', first = '', ...others] = packMembership(song).standard;
  return {
    [manifest]: JSON.stringify(song),
    [first]: stemBytes('tone.m4a'),
    ...Object.fromEntries(others.map((name) => [name, name])),
  };
}

export const fullEntries = (song: SongPackage = fullBandSong): Record<string, string> =>
  Object.fromEntries(packMembership(song).full.map((name) => [name, `stem ${name}`]));
