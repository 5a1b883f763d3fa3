/*
 * Builds what the editor shows of a song slide from the slide's stored content and from lookups of
 * what this computer holds. `songSlideView` finds the download and the saved arrangement first,
 * then merges the slide's own settings with the facts that only the package can give. When no
 * download is found, those facts take fixed empty values and the keepsake of the slide's file
 * fills in.
 */
import type { PreparedSongDownload } from '../../../shared/playback/prepared-slide';
import type { SongSlideView } from '../../../shared/playlists/playlist-rows';
import { shownBackground } from '../../../shared/slides/look/song-background';
import type { SavedArrangement } from '../../../shared/songs/arrangement/saved-arrangement';
import { channelOf } from '../../../shared/songs/mix/channels';
import { fullMixAsked } from '../../../shared/songs/mix/full-mixer';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { plan } from '../../../shared/songs/plan/song-plan';
import { isStale } from '../../../shared/songs/slide/followed-arrangement';
import { fitsSimpleControls, VOCAL_GROUP_ID } from '../../../shared/songs/slide/simple-controls';
import type { SongSlideContent } from '../../../shared/songs/slide/song-slot';

/** A song on this computer, by the download that it was found in. */
export type HeldSong = Pick<PreparedSongDownload, 'fileId' | 'song' | 'recordingEndSec' | 'mixes'>;

/** What this computer knows of the songs that slides play. */
export interface SongLookups {
  /** Null when no download of the song is here. */
  songFor(content: Pick<SongSlideContent, 'songId' | 'fileId'>): HeldSong | null;
  /**
   * Null for an arrangement that is gone; the view then falls back on the name that the slide
   * carries.
   */
  arrangement(id: string): SavedArrangement | null;
  /** What the row of a song's download still tells of it. */
  keepsakeOf(fileId: string): SongSlideView['keepsake'];
  artworkOf(fileId: string): string | null;
}

/** A song slide as the editor draws it. */
export function songSlideView(content: SongSlideContent, needsReview: boolean, lookups: SongLookups): SongSlideView {
  const { arrangement, sourceId, basedOn } = content;
  const held = lookups.songFor(content);
  // A slide either follows a saved arrangement through `sourceId` or has one of its own. `basedOn`
  // is looked up in the second case alone, to offer a way back.
  const followed = sourceId === null ? null : lookups.arrangement(sourceId);
  const cameFrom = sourceId === null && basedOn !== null ? lookups.arrangement(basedOn) : null;
  // The download that was found wins over the one the slide names, so a slide with a null `fileId`
  // still gets its package and artwork.
  const packageFileId = held?.fileId ?? content.fileId;
  return {
    songId: content.songId,
    packageFileId,
    keepsake: held || content.fileId === null ? null : lookups.keepsakeOf(content.fileId),
    artworkUrl: packageFileId === null ? null : lookups.artworkOf(packageFileId),
    ...factsOf(held, content),
    keyOffset: content.keyOffset,
    tempoPercent: content.tempoPercent,
    background: shownBackground(content, held?.song ?? null),
    arrangementName: followed?.name ?? content.sourceName,
    playlistOnly: sourceId === null,
    revertsTo: cameFrom && { id: cameFrom.id, name: cameFrom.name },
    newerArrangement: followed && isStale(content, followed.revision) ? followed.name : null,
    needsReview,
    master: arrangement.master,
    vocalLevel: channelOf(arrangement.groups, VOCAL_GROUP_ID).level,
  };
}

/**
 * Looks in two places, as a package may have no `groups` at all; a vocal role in the core tier is
 * enough by itself.
 */
function hasVocals({ audio }: Pick<SongPackage, 'audio'>): boolean {
  const isVocal = (group: string) => group === VOCAL_GROUP_ID;
  return (audio.groups ?? []).some(({ id }) => isVocal(id)) || audio.coreTier.some(({ role }) => isVocal(role));
}

/**
 * Typed as one set so that a fact added here must be given for a song that is here and for one
 * that isn't.
 */
type SongFacts = Pick<
  SongSlideView,
  | 'title'
  | 'author'
  | 'ccli'
  | 'copyright'
  | 'key'
  | 'durationSec'
  | 'simpleControls'
  | 'hasVocals'
  | 'fullMixAsked'
  | 'fullMixHere'
>;

/** What only the song's package tells. */
function factsOf(held: HeldSong | null, { arrangement }: SongSlideContent): SongFacts {
  // The shared constant can be returned as it is, because the caller spreads it into a new object.
  if (!held) return NOT_HERE;
  const { song, recordingEndSec, mixes } = held;
  return {
    title: song.title,
    author: song.author,
    ccli: song.ccli,
    copyright: song.copyright,
    key: song.key,
    durationSec: plan(song, arrangement.items, recordingEndSec).durationSec,
    simpleControls: fitsSimpleControls(arrangement, song),
    hasVocals: hasVocals(song),
    fullMixAsked: fullMixAsked(arrangement, song),
    fullMixHere: mixes.hasFull,
  };
}

/**
 * The texts are null, but the length is 0 and the switches are false, so a reader of the view
 * needs no null check for those.
 */
const NOT_HERE: SongFacts = {
  title: null,
  author: null,
  ccli: null,
  copyright: null,
  key: null,
  durationSec: 0,
  simpleControls: false,
  hasVocals: false,
  fullMixAsked: false,
  fullMixHere: false,
};
