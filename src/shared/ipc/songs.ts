import type { SongMixes } from '../playback/song-on-air';
import type { NamedArrangement } from '../playlists/playlist-rows';
import type { SongDownloads } from '../settings/song-downloads';
import type { ShownBackground } from '../slides/look/song-background';
import type { LyricDisplay } from '../songs/lyrics/lyric-choices';
import type { SongPackage } from '../songs/package/manifest';
import type { ArrangementContent } from '../songs/slide/song-slot';
import { invoke, type Namespaces, push, pushTable } from './define';

/** One saved arrangement as a chooser lists it. */
export interface SongArrangementChoice {
  readonly id: string;
  readonly name: string;
  /** Unix seconds; null when it was never used. */
  readonly lastUsedAt: number | null;
  readonly durationSec: number;
  readonly keyOffset: number;
  readonly background: ShownBackground | null;
  /** A play of it starts on the Full mix. */
  readonly fullMixer: boolean;
  /** The same while the song's Full mix isn't on this computer. */
  readonly fullMixerWithoutFullMix: boolean;
}

export interface SongArrangements {
  readonly songId: string;
  readonly title: string;
  readonly author: string | null;
  readonly ccli: string | null;
  readonly copyright: string | null;
  readonly key: string;
  /** The song has both mixes, so its arrangements have a switch between them. */
  readonly offersFullMixer: boolean;
  /** The one used last comes first. */
  readonly arrangements: readonly SongArrangementChoice[];
}

/** What the Song Editor opens on. */
export interface SongEditorOpening {
  readonly id: string;
  readonly target: SongEditorTarget;
  readonly song: SongPackage;
  readonly recordingEndSec: number | null;
  readonly packageFileId: string;
  readonly mixes: SongMixes;
  readonly content: ArrangementContent;
  readonly lyricDefaults: LyricDisplay;
  readonly songDownloads: SongDownloads | null;
  readonly standardColour: string | null;
}

export type SongEditorTarget =
  | {
      readonly kind: 'slide';
      readonly slideId: string;
      readonly follows: NamedArrangement | null;
      readonly cameFrom: NamedArrangement | null;
    }
  | { readonly kind: 'arrangement'; readonly arrangement: NamedArrangement }
  | { readonly kind: 'newArrangement' };

/** Where a Save of the Song Editor goes; the first and the last are for slides alone. */
export type SongSaveChoice =
  | { readonly kind: 'thisPlaylist' }
  | { readonly kind: 'updateSource' }
  | { readonly kind: 'saveAsNew'; readonly name: string }
  | { readonly kind: 'revertToSource' };

export type SongSaveOutcome =
  { readonly kind: 'saved' } | { readonly kind: 'refused'; readonly reason: SongSaveRefusal };

export type SongSaveRefusal =
  | 'revertOnAir'
  | 'arrangementGone'
  | 'notASongSlide'
  | 'notDownloaded'
  | 'noName'
  | 'unreadable'
  | 'diskFull'
  | 'notStored';

/** Whether a song's Full mix is on this computer. */
export type FullMixState =
  | { readonly kind: 'here' }
  /** From 0 to 1. */
  | { readonly kind: 'downloading'; readonly progress: number }
  | { readonly kind: 'notHere' };

export interface FullMixRemovalAsk {
  readonly bytes: number;
  /** The saved arrangements that would play the Simple mix from then on. */
  readonly playSimple: readonly string[];
}

export type FullMixRemovalOutcome = 'removed' | 'refusedDuringService' | 'failed';

/** What another choice of song downloads would change of the songs already here. */
export interface SongDownloadsOffer {
  readonly songs: number;
  readonly bytes: number;
}

/** Whether a song held as a video can be had as a multitrack song. */
export type SongUpgradeState =
  | { readonly kind: 'unavailable' }
  | { readonly kind: 'available' }
  | { readonly kind: 'upgrading' }
  /** Unix seconds. */
  | { readonly kind: 'upgraded'; readonly undoEnds: number };

export interface SongUpgradeCandidate {
  readonly productId: string;
  readonly variantId: string;
  readonly title: string;
  readonly videoFileIds: readonly string[];
}

/** A song whose slides lose a trim when it is upgraded, and the playlists that hold them. */
export interface TrimmedSong {
  readonly title: string;
  readonly playlists: readonly string[];
}

interface NewArrangement {
  readonly songId: string;
  readonly fileId: string;
  readonly content: ArrangementContent;
  readonly name: string;
}

interface ArrangementEdit {
  readonly arrangementId: string;
  readonly content: ArrangementContent;
  readonly choice: SongSaveChoice;
  /** The room hears this Save. */
  readonly onAir?: boolean;
}

type Look = [productId: string, variantId: string];

export const songsNamespaces = {
  songs: {
    /** Null when the download isn't a multitrack song on this computer. */
    arrangements: invoke<[fileId: string], SongArrangements | null>()('songs:arrangements'),
    /** Whether any song has one that its download wouldn't bring back. */
    hasOwnArrangements: invoke<[], boolean>()('songs:has-own-arrangements'),
    /** Answers the new arrangement's name. */
    downloadAgain: invoke<[fileId: string, look: string, standard: boolean], string | null>()('songs:download-again'),
    renameArrangement: invoke<[arrangementId: string, name: string]>()('songs:rename-arrangement'),
    /** Answers the copy's id. */
    duplicateArrangement: invoke<[arrangementId: string, name: string], string>()('songs:duplicate-arrangement'),
    deleteArrangement: invoke<[arrangementId: string]>()('songs:delete-arrangement'),
    editorOpening: invoke<[arrangementId: string], SongEditorOpening>()('songs:editor-open'),
    newArrangementOpening: invoke<[songId: string], SongEditorOpening>()('songs:new-arrangement-open'),
    createArrangement: invoke<[arrangement: NewArrangement], SongSaveOutcome>()('songs:create-arrangement'),
    saveEdit: invoke<[edit: ArrangementEdit], SongSaveOutcome>()('songs:save-edit'),
    setFullMixer: invoke<[change: { arrangementId: string; on: boolean }]>()('songs:set-full-mixer'),
  },
  fullMix: {
    state: invoke<[packageFileId: string], FullMixState>()('full-mix:state'),
    download: invoke<[packageFileId: string], boolean>()('full-mix:download'),
    getOffer: invoke<[to: SongDownloads], SongDownloadsOffer | null>()('full-mix:offer'),
    /** Answers how many songs it changes. */
    takeOffer: invoke<[to: SongDownloads], number>()('full-mix:take-offer'),
    getRemoval: invoke<[packageFileId: string], FullMixRemovalAsk | null>()('full-mix:removal'),
    remove: invoke<[packageFileId: string], FullMixRemovalOutcome>()('full-mix:remove'),
  },
  songUpgrades: {
    getState: invoke<Look, SongUpgradeState>()('song-upgrades:state'),
    listCandidates: invoke<[], readonly SongUpgradeCandidate[]>()('song-upgrades:candidates'),
    listPlaylistsLosingTrim: invoke<Look, readonly string[]>()('song-upgrades:playlists-losing-trim'),
    listTrimmedSongs: invoke<[], readonly TrimmedSong[]>()('song-upgrades:trimmed-songs'),
    upgrade: invoke<Look, boolean>()('song-upgrades:upgrade'),
    getUnderWayCount: invoke<[], number>()('song-upgrades:under-way'),
    listSongsToCheck: invoke<[], readonly { productId: string; variantId: string }[]>()('song-upgrades:songs-to-check'),
    checkStore: invoke<Look, boolean>()('song-upgrades:check-store'),
    /** Answers how many slides are back; null when there is nothing to undo. */
    undo: invoke<Look, number | null>()('song-upgrades:undo'),
  },
} as const satisfies Namespaces;

export const songsPushes = pushTable({
  'songs:arrangements-changed': push<{ songId: string }>()('songs:arrangements-changed', 'controller'),
  'full-mix:changed': push<{ packageFileId: string; state: FullMixState }>()('full-mix:changed', 'controller'),
  'song-upgrades:changed': push()('song-upgrades:changed', 'controller'),
});
