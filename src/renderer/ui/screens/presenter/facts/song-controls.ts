import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type { SongLive, SongMix } from '../../../../../shared/playback/song-on-air';
import { liveDisplay, liveMix, liveSwitched } from '../../../../../shared/songs/live/over-slide';
import type { LyricDisplay, LyricDisplayChoice } from '../../../../../shared/songs/lyrics/lyric-choices';
import { lyricDisplayChoosing } from '../../../../../shared/songs/lyrics/lyric-display';
import { type ArrangementMix, channelOf } from '../../../../../shared/songs/mix/channels';
import { choice, toPlay } from '../../../../../shared/songs/mix/mix-choice';
import { fullMixerGroups, type MixerGroup, simpleMixerGroup } from '../../../../../shared/songs/mix/mixer/mixer-groups';
import type { SongPackage } from '../../../../../shared/songs/package/manifest';
import { VOCAL_GROUP_ID } from '../../../../../shared/songs/slide/simple-controls';
import {
  isNewArrangementSlideId,
  isSongEditPreviewSlideId,
} from '../../../../../shared/songs/slide/unstored-slide-ids';

/** What can be changed of the song on air, for this play. */
export interface SongControlsView {
  readonly slideId: string;
  readonly song: SongPackage;
  /** The mix heard, with this play's changes. */
  readonly on: SongMix;
  readonly mix: ArrangementMix;
  readonly groups: readonly MixerGroup[];
  /** An arrangement that somebody still edits is mixed there. */
  readonly isEdited: boolean;
  readonly display: LyricDisplay;
  /** The slide's own. */
  readonly ownDisplay: LyricDisplay;
  readonly capoFret: number;
  /** Semitones from the recorded key. */
  readonly keyOffset: number;
  /** There is something to take back. */
  readonly changed: boolean;
}

export interface SongControlsFacts {
  readonly currentSlide: PreparedSlide | null;
  readonly songLive: SongLive | null;
  readonly songCapo: number | null;
  readonly keyOffset: number;
  /** Null until the engine has said what it plays: another mix is heard only from the next Play on. */
  readonly heard: SongMix | null;
}

/** Null unless this computer can play the slide's song. */
export function songControlsView(facts: SongControlsFacts): SongControlsView | null {
  const { currentSlide: slide, songLive: live, songCapo, keyOffset } = facts;
  const on = facts.heard ?? slidePlays(slide, live);
  if (!slide?.song?.content || !slide.song.download || !on) return null;
  const { content, download, display } = slide.song;
  const { song } = download;
  const isEdited = isSongEditPreviewSlideId(slide.id) || isNewArrangementSlideId(slide.id);
  return {
    slideId: slide.id,
    song,
    on,
    mix: liveMix(content.arrangement, live),
    groups: mixerOf(song, on, isEdited),
    isEdited,
    display: liveDisplay(display, live),
    ownDisplay: display,
    capoFret: songCapo ?? content.capoFret,
    keyOffset,
    changed: live !== null || songCapo !== null,
  };
}

/** The mix that a Play opens; null without a song that can be played. */
function slidePlays(slide: PreparedSlide | null, live: SongLive | null): SongMix | null {
  const { content, download, plays } = slide?.song ?? {};
  if (!content || !download) return null;
  return toPlay(
    choice(liveSwitched(content.arrangement, live), download.song, plays?.songDownloads ?? null),
    download.mixes,
  );
}

/** The level of the song's vocals; null when nothing is sung. */
export function vocalLevelOf({ mix, groups }: SongControlsView): number | null {
  return groups.some(({ id }) => id === VOCAL_GROUP_ID) ? channelOf(mix.groups, VOCAL_GROUP_ID).level : null;
}

/** This play's choice once one thing is picked: what the slide shows by itself isn't chosen. */
export function lyricsPicking(
  { display, ownDisplay }: Pick<SongControlsView, 'display' | 'ownDisplay'>,
  picked: Partial<LyricDisplay>,
): LyricDisplayChoice {
  return lyricDisplayChoosing({ ...display, ...picked }, ownDisplay);
}

function mixerOf(song: SongPackage, on: SongMix, isEdited: boolean): readonly MixerGroup[] {
  if (on === 'full') return fullMixerGroups(song).map((group) => (isEdited ? { ...group, stems: [] } : group));
  const vocals = simpleMixerGroup(song);
  return vocals ? [vocals] : [];
}
