import { FULL_MIXER_COPY, SONG_PACKAGE_COPY } from '../../../../../shared/customer-copy/songs';
import type { SongMix } from '../../../../../shared/playback/song-on-air';
import type { SongDownloads } from '../../../../../shared/settings/song-downloads';
import type { ArrangementMix } from '../../../../../shared/songs/mix/channels';
import { fullMixerReading, fullMixerReadsOn } from '../../../../../shared/songs/mix/full-mixer';
import { hasFullMix, type MixedSong } from '../../../../../shared/songs/mix/mix-files';
import { mixChanges, mixChangeWords } from '../../../../../shared/songs/mix/mixer/mix-changes';
import { fullMixerGroups, type MixerGroup, simpleMixerGroup } from '../../../../../shared/songs/mix/mixer/mixer-groups';
import { type FullMixOnDisk, percentOfShare } from '../../../window/songs/full-mix';

export interface MixerFacts {
  readonly song: MixedSong;
  readonly songDownloads: SongDownloads | null;
  readonly fullMix: FullMixOnDisk;
  readonly mix: ArrangementMix;
  /** As the editor opened. */
  readonly opened: ArrangementMix;
}

/** The mixer that a play of the edit would use. */
export interface MixerCard {
  readonly faders: SongMix;
  /** Null while the Full mix has to come first. */
  readonly groups: readonly MixerGroup[] | null;
  /** Null for a song without a Full mix. */
  readonly fullMixer: {
    readonly isOn: boolean /** It is wanted, and isn't here. */;
    readonly isMissing: boolean;
  } | null;
  readonly isChanged: boolean;
  /** Parted by dots. */
  readonly summary: readonly string[];
}

/**
 * Four questions that look alike: is the Full mix here or on its way, is it whole, was the switch turned on in this editor, and
 * must the song play its Simple mix instead?
 */
export function mixerCard(facts: MixerFacts, spell: (text: string) => string): MixerCard {
  const { song, songDownloads, fullMix, mix, opened } = facts;
  const isComing = fullMix.mix.kind !== 'notHere';
  const isTurnedOnHere = mix.fullMixer === true && opened.fullMixer !== true;
  const isOn = isTurnedOnHere
    ? fullMixerReading(mix, song, songDownloads).on
    : fullMixerReadsOn(mix, song, songDownloads, isComing);
  const isMissing = isOn && !isComing && !isTurnedOnHere;
  const faders = isOn && !isMissing ? 'full' : 'simple';
  const simple = simpleMixerGroup(song);
  const full = fullMixerGroups(song);
  const changes = mixChanges(song, mix).map((change) => mixChangeWords(change, spell));
  return {
    faders,
    groups: faders === 'simple' ? (simple ? [simple] : []) : fullMix.mix.kind === 'here' ? full : null,
    fullMixer: hasFullMix(song) ? { isOn, isMissing } : null,
    isChanged: changes.length > 0,
    summary: summary(),
  };

  function summary(): string[] {
    if (faders === 'simple') return [spell('Simple mixer'), ...(simple ? [simple.name] : [])];
    if (fullMix.mix.kind === 'downloading') {
      return [spell(SONG_PACKAGE_COPY.fullMixDownloading), `${percentOfShare(fullMix.mix.progress)}%`];
    }
    if (fullMix.mix.kind === 'notHere') return [spell('Full mixer not downloaded')];
    if (changes.length === 0) return [spell(FULL_MIXER_COPY.title), `${full.length} ${spell('groups')}`];
    const others = changes.length - 2;
    return [...changes.slice(0, 2), ...(others > 0 ? [`${spell('and')} ${others} ${spell('more')}`] : [])];
  }
}
