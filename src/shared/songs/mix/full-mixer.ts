import type { PreparedSong } from '../../playback/prepared-slide';
import type { SongDownloads } from '../../settings/song-downloads';
import type { ArrangementMix } from './channels';
import { choice, needed } from './mix-choice';
import { hasFullMix, hasSimpleMix, type MixedSong } from './mix-files';

/** How an arrangement's Full mixer switch reads with the Full mix on this computer, and without it. */
export interface FullMixerReading {
  readonly on: boolean;
  /** On only for changes that the Simple mix can't play. */
  readonly onWithoutFullMix: boolean;
}

/** Why a play sounds the Simple mix although its arrangement asks for the Full mix. */
export type SimpleReason = 'fullMixNotHere';

/** A song with only one of the mixes has nothing to switch between. */
export function offersFullMixer(song: MixedSong): boolean {
  return hasSimpleMix(song) && hasFullMix(song);
}

export function fullMixerReading(
  mix: ArrangementMix,
  song: MixedSong,
  downloads: SongDownloads | null,
): FullMixerReading {
  const on = choice(mix, song, downloads).mix === 'full';
  return { on, onWithoutFullMix: on && needed(mix, song) === 'full' };
}

export function fullMixerReadsOn(
  mix: ArrangementMix,
  song: MixedSong,
  downloads: SongDownloads | null,
  hasFull: boolean,
): boolean {
  const { on, onWithoutFullMix } = fullMixerReading(mix, song, downloads);
  return hasFull ? on : onWithoutFullMix;
}

/** What is read of a prepared song. */
interface SongWithSwitch {
  readonly content: { readonly arrangement: ArrangementMix } | null;
  readonly download: { readonly song: MixedSong } | null;
  readonly plays: PreparedSong['plays'];
}

/** How a song slide's own switch reads; null when the song isn't on this computer, or the slide doesn't read. */
export function ownFullMixerReads({ content, download, plays }: SongWithSwitch): boolean | null {
  return content && download && fullMixerReading(content.arrangement, download.song, plays.songDownloads).on;
}

/** Whether an arrangement asks for the Full mix of its own accord, whatever this computer downloads. */
export function fullMixAsked(mix: ArrangementMix, song: MixedSong): boolean {
  return hasSimpleMix(song) && choice(mix, song, null).mix === 'full';
}

function simpleReason(asked: boolean, hasFull: boolean): SimpleReason | null {
  return asked && !hasFull ? 'fullMixNotHere' : null;
}

export function playsSimpleBecause(mix: ArrangementMix, song: MixedSong, hasFull: boolean): SimpleReason | null {
  return simpleReason(fullMixAsked(mix, song), hasFull);
}
