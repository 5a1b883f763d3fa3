import { type Log, reasonOf } from '../../../shared/log';
import type { PreparedSongDownload } from '../../../shared/playback/prepared-slide';
import type { SongMix } from '../../../shared/playback/song-on-air';
import { liveSwitched } from '../../../shared/songs/live/over-slide';
import { choice, toPlay } from '../../../shared/songs/mix/mix-choice';
import { urlByteSource } from '../../song/stems/byte-sources';
import type { OpenMember, SongEngine } from '../../song/transport/song-engine';
import type { SongPlay } from './song-play';

/**
 * Decides which mix a song plays. Music is never interrupted for another mix: the next Play opens it, also one after a
 * Pause. Only a turn of the Full mixer switch or the arrival of the Full mix asks for one, and each is tried once.
 */
export interface MixSwitch {
  /** The mix that the song opens with; null when none is on this computer. */
  first(play: SongPlay): SongMix | null;
  /** The mix that the next Play opens in place of the engine's; null when it plays on. Cheap enough for a frame. */
  onPlay(play: SongPlay): SongMix | null;
  /** Opens that mix. Settles once the engine has it, or has the one before again; null when there is none to open. */
  open(play: SongPlay): Promise<void> | null;
}

export type SwitchedEngine = Pick<SongEngine, 'mix' | 'switchMix' | 'isHoldingPad' | 'isPadAsked'>;

export function createMixSwitch(engine: SwitchedEngine, log: Log, openMembers = membersOf): MixSwitch {
  /** What the last mix was chosen by. */
  let opened: Opening | null = null;
  let opening: Promise<void> | null = null;

  function onPlay(play: SongPlay): SongMix | null {
    if (opening || (opened && isSame(opened, openingOf(play)))) return null;
    // To open the song again would drop its pad.
    if (engine.isHoldingPad || engine.isPadAsked) return null;
    const wanted = mixOf(play);
    return wanted === engine.mix ? null : wanted;
  }

  async function switchTo(mix: SongMix, { slideId, song }: SongPlay) {
    try {
      await engine.switchMix(mix, openMembers(song.download));
    } catch (failure) {
      log.warn('engine.song.mix-not-opened', { slideId, mix, reason: reasonOf(failure) });
    } finally {
      opening = null;
    }
  }

  return {
    first(play) {
      opened = openingOf(play);
      return mixOf(play);
    },
    onPlay,
    open(play) {
      if (opening) return opening;
      const mix = onPlay(play);
      if (!mix) return null;
      opened = openingOf(play);
      opening = switchTo(mix, play);
      return opening;
    },
  };
}

/** Opens the files of a song's package. */
export function membersOf({ membersUrl }: Pick<PreparedSongDownload, 'membersUrl'>): OpenMember {
  return (file) => urlByteSource(membersUrl + encodeURIComponent(file));
}

interface Opening {
  readonly fullMixer: boolean | undefined;
  readonly hasFull: boolean;
}

function openingOf({ song, live }: SongPlay): Opening {
  const { content, download } = song;
  return { fullMixer: live?.fullMixer ?? content.arrangement.fullMixer, hasFull: download.mixes.hasFull };
}

function isSame(a: Opening, b: Opening): boolean {
  return a.fullMixer === b.fullMixer && a.hasFull === b.hasFull;
}

function mixOf({ song: { content, download, plays }, live }: SongPlay): SongMix | null {
  const arrangement = liveSwitched(content.arrangement, live);
  return toPlay(choice(arrangement, download.song, plays.songDownloads), download.mixes);
}
