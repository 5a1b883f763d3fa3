/*
 * Declares the typed calls by which a window edits playlists and their slides, and the shapes that
 * those calls carry. A row of `playlistsNamespaces` ties a method name to its channel, its
 * argument tuple and its answer; `as const satisfies Namespaces` checks the table's shape and
 * still keeps the literal types of the rows. Copy and paste takes two calls in order: the columns
 * that `getSlideClipboardData` answers go back unchanged as `clipboardSlide` to `pasteSlide`.
 * Column bags are typed as unknown values, so the compiler doesn't catch a misspelt column name in
 * them.
 */
import type { LackingFile } from '../files/file-sources';
import type { BackgroundIssues } from '../playlists/background-issues';
import type { TransitionFacts } from '../playlists/editor/connectors/transition-facts';
import type {
  LegacyPlaylistRow,
  LegacySlideRow,
  LegacySlideWithTransition,
  LegacyTransitionRow,
  PlaylistThumbnail,
} from '../playlists/playlist-rows';
import type { ServiceRole } from '../slides/service-role';
import type { SongSimpleChange } from '../songs/slide/simple-controls';
import type { ArrangementContent } from '../songs/slide/song-slot';
import { invoke, type Namespaces } from './define';
import type { SongEditorOpening, SongSaveChoice, SongSaveOutcome } from './songs';

/** Columns by name, read by the playlists service. */
export type Columns = Readonly<Record<string, unknown>>;

/** The `code` of a call that fails because its slide is there no more. */
export const SLIDE_GONE = 'slide-gone';

/**
 * Shared by file slides, background slides and pasted slides; a song slide is added without it.
 * Its one field is optional, so an empty object is valid too.
 */
export interface SlideOptions {
  readonly serviceRole?: ServiceRole | null;
}

/** The version of a song that it was added from in the Store. */
export interface StoreLook {
  /**
   * Product and variant together name the song's version, the same pair that the `songUpgrades`
   * calls take.
   */
  readonly productId: string;
  readonly variantId: string;
  readonly title: string;
}

/**
 * Needs a file, which is why a colour or a text goes through `NewBackgroundSlide` instead.
 */
export interface NewSlide {
  readonly playlistId: string;
  readonly fileId: string;
  /**
   * May be left out or null, so a handler has to take both as well as a number.
   */
  readonly position?: number | null;
  /** The slideshow that the slide joins. */
  readonly groupId?: string | null;
  /**
   * `look` is joined on here and not declared in `SlideOptions`, so that background and pasted
   * slides don't offer it. For example, `{ serviceRole: null, look: null }` fits here, while the
   * same literal is a type error in `PastedSlide`.
   */
  readonly options?: SlideOptions & { readonly look?: StoreLook | null };
}

/** A colour, a text, or an empty slideshow. */
export interface NewBackgroundSlide {
  /**
   * `addBackgroundSlide` and `addSlideshow` both take this shape, so the method called, not a
   * field, tells which of the two is meant.
   */
  readonly playlistId: string;
  readonly data: Columns;
  readonly options?: SlideOptions;
}

/**
 * Has neither `groupId` nor options, unlike `NewSlide`: the call can't place a song in a slideshow
 * or give it a service role.
 */
export interface NewSongSlide {
  readonly playlistId: string;
  readonly fileId: string;
  /** The song's default when absent. */
  readonly arrangementId?: string | null;
  readonly position?: number | null;
}

/** "none" is the service's word that the slide has no key; a refused look-up is made again later. */
export type SlideKeyAnswer =
  | { readonly kind: 'key'; readonly key: string }
  | { readonly kind: 'none' }
  | { readonly kind: 'refused'; readonly reason: 'offline' | 'auth' | 'server' | 'busy' };

export interface PastedSlide {
  /**
   * Named apart from the copied columns, so a slide can be pasted into another playlist than its
   * own.
   */
  readonly targetPlaylistId: string;
  /** As `getSlideClipboardData` answered it. */
  readonly clipboardSlide: Columns;
  readonly position?: number | null;
  readonly options?: SlideOptions;
}

/**
 * The new row and the download facts come in one answer, so a window can show the slide while its
 * media is still lacking.
 */
export interface PasteAnswer {
  readonly slide: LegacySlideRow;
  readonly needsDownload: boolean;
  readonly fileIds: readonly string[];
}

/**
 * Check `kind` before reading the rest: `fileId` exists only on a file and `colour` only on a
 * colour. The colour is a plain string, so its format isn't checked by the type.
 */
export type MediaPick =
  { readonly kind: 'file'; readonly fileId: string } | { readonly kind: 'colour'; readonly colour: string };

/**
 * The lacking file's own fields come from `LackingFile`; these add the slide that needs it.
 */
export interface ValidationIssue extends LackingFile {
  readonly slideId: string;
  /**
   * True when `validate` answered. A later `moveSlide` doesn't change an answer already given, so
   * find the slide by `slideId`.
   */
  readonly position: number;
  readonly title: string;
  /**
   * An open string, unlike the closed set in `SlideKeyAnswer`, so the compiler can't check that a
   * switch over it is complete.
   */
  readonly reason: string;
}

type PlaylistListRow = LegacyPlaylistRow & { readonly first_slide_thumbnail: PlaylistThumbnail | null };
/**
 * An empty `slides` and a null answer from `getWithSlides` are different cases; test for null
 * before reading the list.
 */
type PlaylistWithSlides = LegacyPlaylistRow & { readonly slides: readonly LegacySlideWithTransition[] };

/** Most refusals fail the call; the window has its own words for them. */
export const playlistsNamespaces = {
  playlists: {
    create: invoke<[playlist: { title: string; description?: string | null }], LegacyPlaylistRow | null>()('pl:create'),
    getAll: invoke<[], readonly PlaylistListRow[]>()('pl:get-all'),
    get: invoke<[id: string], LegacyPlaylistRow | null>()('pl:get'),
    getWithSlides: invoke<[id: string], PlaylistWithSlides | null>()('pl:get-with-slides'),
    update: invoke<[change: { id: string; data: Columns }], LegacyPlaylistRow | null>()('pl:update'),
    delete: invoke<[id: string], boolean>()('pl:delete'),
    duplicate: invoke<[id: string, overrides: { title: string; description?: string | null }], LegacyPlaylistRow>()(
      'pl:duplicate',
    ),
    addSlide: invoke<[slide: NewSlide], LegacySlideRow>()('pl:add-slide'),
    addBackgroundSlide: invoke<[slide: NewBackgroundSlide], LegacySlideRow>()('pl:add-background-slide'),
    addSlideshow: invoke<[slide: NewBackgroundSlide], LegacySlideRow>()('pl:add-slideshow'),
    addSongSlide: invoke<[slide: NewSongSlide], LegacySlideRow>()('pl:add-song-slide'),
    replaceSong: invoke<[song: { slideId: string; fileId: string; arrangementId?: string | null }], LegacySlideRow>()(
      'pl:replace-song',
    ),
    useUpdatedArrangement: invoke<[slideId: string], LegacySlideRow>()('pl:song-use-updated'),
    revertSongToSource: invoke<[slideId: string], LegacySlideRow>()('pl:song-revert'),
    songReviewed: invoke<[slideId: string]>()('pl:song-reviewed'),
    /** Whether the video slide's song was asked for. */
    updateToSong: invoke<[slideId: string], boolean>()('pl:update-to-song'),
    changeSong: invoke<[change: { slideId: string; change: SongSimpleChange }], LegacySlideRow>()('pl:song-change'),
    songEditorOpening: invoke<[slideId: string], SongEditorOpening>()('pl:song-editor-open'),
    saveSongEdit: invoke<
      [edit: { slideId: string; content: ArrangementContent; choice: SongSaveChoice }],
      SongSaveOutcome
    >()('pl:song-save-edit'),
    updateSlide: invoke<[change: { slideId: string; data: Columns }], LegacySlideRow | null>()('pl:update-slide'),
    ensureSlideKey: invoke<[slideId: string], SlideKeyAnswer>()('pl:ensure-slide-key'),
    deleteSlide: invoke<[slideId: string], boolean>()('pl:delete-slide'),
    duplicateSlide: invoke<[slideId: string], LegacySlideRow>()('pl:duplicate-slide'),
    getSlideClipboardData: invoke<[slideId: string], Columns>()('pl:get-slide-clipboard-data'),
    pasteSlide: invoke<[slide: PastedSlide], PasteAnswer>()('pl:paste-slide'),
    moveSlide: invoke<[move: { slideId: string; newPosition: number }], true>()('pl:move-slide'),
    rearrangeSlideToAudio: invoke<[slide: { slideId: string; audioFileId: string }], LegacySlideRow>()(
      'pl:rearrange-slide-to-audio',
    ),
    removeAudioFromSlide: invoke<[slideId: string], LegacySlideRow>()('pl:remove-audio-from-slide'),
    changeSlideMedia: invoke<[change: { slideId: string; pick: MediaPick }], LegacySlideRow>()('pl:change-slide-media'),
    convertSlideToGroupEntry: invoke<[slide: { slideId: string; audioSlot: Columns }], LegacySlideRow>()(
      'pl:convert-slide-to-group-entry',
    ),
    convertGroupEntryToSlide: invoke<[slideId: string], LegacySlideRow>()('pl:convert-group-entry-to-slide'),
    setTransition: invoke<[connector: { slideId: string; data: Columns }], LegacyTransitionRow | null>()(
      'pl:set-transition',
    ),
    transitionFacts: invoke<[slideId: string], TransitionFacts | null>()('pl:transition-facts'),
    mediaCoverage: invoke<[playlistId: string], { uncoveredSlideIds: readonly string[] }>()('pl:media-coverage'),
    validate: invoke<
      [playlist: { playlistId: string; force?: boolean }],
      { valid: boolean; issues: readonly ValidationIssue[] }
    >()('pl:validate'),
    getBackgroundIssues: invoke<[playlistId: string], BackgroundIssues>()('pl:get-bg-issues'),
    markPlayed: invoke<[playlistId: string]>()('pl:mark-played'),
    downloadMissing: invoke<[playlistId: string], { success: true; queuedCount: number; fileIds: readonly string[] }>()(
      'pl:download-missing',
    ),
    requeueFile: invoke<[fileId: string], { success: true; queuedCount: number; queuedFileIds: readonly string[] }>()(
      'pl:requeue-file',
    ),
    markEngaged: invoke<[playlistId: string], { success: true }>()('pl:mark-engaged'),
  },
} as const satisfies Namespaces;
