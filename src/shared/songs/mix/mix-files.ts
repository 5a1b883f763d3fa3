import type { SongMix } from '../../playback/song-on-air';
import type { FullStem, SongPackage } from '../package/manifest';

/**
 * What a song's two mixes are made of: the Simple mix of two or three sums, the Full mix of a stem for each part. A
 * version of a song, such as its piano version, has no Full mix.
 */
export type MixedSong = Pick<SongPackage, 'audio'>;

/** A file that a song engine loads. */
export type LoadedStem = Pick<FullStem, 'file' | 'group' | 'pitched'>;

export function hasSimpleMix({ audio }: MixedSong): boolean {
  return audio.coreTier.length > 0;
}

export function hasFullMix({ audio }: MixedSong): boolean {
  return (audio.fullStems ?? []).length > 0;
}

/** The files of a mix, in the manifest's order. A sum stands for the group of its role, so the vocals stay vocals. */
export function stemsFor(song: MixedSong, on: SongMix): LoadedStem[] {
  return on === 'full'
    ? playedStems(song).map(({ file, group, pitched }) => ({ file, group, pitched }))
    : song.audio.coreTier.map(({ file, role }) => ({ file, group: role, pitched: role !== 'drums' }));
}

/** The Full mix's stems that sound: all but those that carry cues only. */
export function playedStems({ audio }: MixedSong): FullStem[] {
  return (audio.fullStems ?? []).filter(({ cueOnly }) => !cueOnly);
}
