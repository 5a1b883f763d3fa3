/*
 * Joins the opened files of one mix with the feed made from them, the description that the layout
 * builds a graph from, and the length that all stems can fill.
 */
import type { Log } from '../../../shared/log';
import type { SongMix } from '../../../shared/playback/song-on-air';
import { simpleMixMakeUpGain } from '../../../shared/songs/mix/levels';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { createFedSong, type FedSong } from '../feed/fed-song';
import type { MixFiles } from '../stems/mix-files';
import type { LaidOutSong } from './song-layout';

/** A song whose files are open, on one of its mixes. */
export interface OpenSong {
  readonly song: SongPackage;
  readonly on: SongMix;
  /** In the deck's order. */
  readonly stems: MixFiles['stems'];
  readonly fed: FedSong;
  readonly build: LaidOutSong;
  /** Of the shortest stem, in frames. */
  readonly length: number;
  /**
   * From here on the files are let go through the feed, so whoever drops the song, even after a
   * failed build, must call this.
   */
  close(): void;
}

/**
 * Stems and files are paired by index, so both lists must keep the same order.
 */
export function openSong(song: SongPackage, on: SongMix, mix: MixFiles, log: Log): OpenSong {
  const { stems, files, rate } = mix;
  const fed = createFedSong(song.id, mix, log);
  return {
    song,
    on,
    stems,
    fed,
    build: {
      songId: song.id,
      stems: stems.map(({ group, pitched }, index) => ({ group, pitched, channels: files[index]?.channelCount ?? 1 })),
      sourceRate: rate,
      makeUpGain: on === 'simple' ? simpleMixMakeUpGain(song) : 1,
    },
    length: Math.min(...files.map(({ length }) => length)),
    close: fed.close,
  };
}
