import type { StoreApi } from 'zustand';
import type { PlaylistStub } from '../../../../../shared/ipc/cloud-sync';
import type { Columns, ValidationIssue } from '../../../../../shared/ipc/playlists';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type { FinalAction, LiveDiff } from '../../../../../shared/playback/session-records';
import type { BackgroundIssues } from '../../../../../shared/playlists/background-issues';
import type { EditorFlags } from '../../../../../shared/playlists/editor/panel-gates';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import type {
  LegacyPlaylistRow,
  LegacyTransitionRow,
  PlaylistThumbnail,
} from '../../../../../shared/playlists/playlist-rows';
import type { SongOnAir } from '../../../../../shared/songs/on-air/slide-on-air';
import type { StillSaved } from '../../../kit/stills/stills';
import type { Question } from '../../../window/tools/question';
import type { InsertPlace } from '../facts/insert-place';
import type { PickedFile, PickerRequest } from './picker-request';

/** All that the playlists' screen shows, and what the panel beside it reads. */
export interface PlaylistsState {
  /** Null until they have been read. */
  readonly playlists: readonly ListedPlaylist[] | null;
  /** Playlists of the account that only a newer version opens. */
  readonly stubs: readonly PlaylistStub[];
  /** What was pressed last, until it shows or is known not to: also a playlist that still has to come from the cloud. */
  readonly openingId: string | null;

  /** At most one of the two is on screen. */
  readonly playlist: LegacyPlaylistRow | null;
  readonly currentStub: PlaylistStub | null;

  /** The open playlist's rows, in their order: see `runningOrder`. A record stays the same while nothing in it changes. */
  readonly slides: readonly SlideRow[];
  /** An included playlist's titles and pictures are still on their way. */
  readonly detailsArriving: boolean;
  /** Slides that can't play. */
  readonly issues: readonly ValidationIssue[];
  /** Null while nobody could tell. */
  readonly backgroundIssues: BackgroundIssues | null;
  /** Cards whose pad isn't on this computer. */
  readonly transitionIssueIds: readonly string[];
  /** Cards that lack a pad for Pad at End. */
  readonly padCoverageIssueIds: readonly string[];

  readonly selection: Selection | null;
  readonly picker: PickerRequest | null;
  /** The selected slide as it would play. */
  readonly previewSlide: PreparedSlide | null;
  readonly clipboard: Columns | null;
  readonly reordering: boolean;
  /** The slideshow that has just been made: that it is empty is no fault yet. */
  readonly freshlyCreatedId: string | null;
  /** Slideshows that the operator has opened as such, though they would read as one slide. */
  readonly fullViewIds: ReadonlySet<string>;

  readonly onAir: PlaylistOnAir | null;
  readonly songOnAir: SongOnAir | null;
  /** How the stored playlist differs from the one on air; null while it isn't the open one. */
  readonly liveDiff: LiveDiff | null;
  readonly liveResult: { readonly message: string; readonly variant: 'success' | 'warning' } | null;
  /** An Apply waits for the crossfade to land. */
  readonly applyInFlight: boolean;

  readonly batch: DownloadBatch | null;
  /** The playlist whose missing files are being asked for. */
  readonly gatheringFor: string | null;

  readonly details: DetailsPrompt | null;
  readonly flags: EditorFlags;
}

export type ListedPlaylist = LegacyPlaylistRow & { readonly first_slide_thumbnail: PlaylistThumbnail | null };

/** "transition" is the connector after the slide of that id, "final" what happens after the last one. */
export type Selection =
  { readonly kind: 'slide' | 'transition'; readonly id: string } | { readonly kind: 'final'; readonly id?: never };

export interface PlaylistOnAir {
  readonly playlistId: string;
  readonly currentSlideId: string | null;
  /** The slideshow on air. */
  readonly currentGroupId: string | null;
}

/** Files that were asked for together, until all have ended. */
export interface DownloadBatch {
  readonly playlistId: string;
  readonly fileIds: readonly string[];
  readonly done: readonly string[];
  readonly failed: readonly string[];
  /** Those of the failed that their seller has withdrawn. */
  readonly withdrawn: readonly string[];
  /** Per cent, by file. */
  readonly progress: Readonly<Record<string, number>>;
}

/** A playlist's title and description, asked for in a dialog. */
export interface DetailsPrompt {
  readonly heading: string;
  readonly confirmLabel: string;
  readonly title: string;
  readonly description: string;
  /** Answers whether it is done: else the dialog stays, with what was typed. */
  submit(details: PlaylistDetails): Promise<boolean>;
}

export interface PlaylistDetails {
  readonly title: string;
  readonly description: string | null;
}

/** Somebody who holds edits for a moment before they are stored: a form within its save window. */
export interface EditHolder {
  /** Whether there is anything that isn't stored yet. */
  holds(): boolean;
  /** Takes what it holds before anything else happens, and stores it; fails when that does. It reads nothing anew. */
  flush(): Promise<void>;
  /** Forgets what it holds of a slide that is being removed. */
  drop(slideId: string): void;
}

/** What can be done here. Nothing of it fails but where that is said: the operator is told. */
export interface PlaylistsActions {
  /** Reads the list, and follows the main process until what it answers is called. */
  start(): Unsubscribe;
  load(): Promise<void>;

  openEditor(playlistId: string): Promise<void>;
  /** Reads the open playlist anew, once all edits are stored. */
  refreshEditor(): Promise<void>;
  openStub(serverId: string): void;
  showEmptyState(): void;

  openNewPlaylistDialog(): void;
  openEditDialog(): void;
  openDuplicateDialog(): void;
  openDialog(details: DetailsPrompt): void;
  closeDialog(): void;
  confirmDeletePlaylist(): Promise<void>;
  /** What the operator is asked here. */
  readonly question: Question;

  select(selection: Selection | null): void;
  /** Asked before work that ends with a slide: selects it then, unless the operator has opened something else since. */
  selectAfter(): (slideId: string) => void;
  /** The card before or after the selected one, or else the one with the focus, round both ends. */
  selectAdjacent(step: 1 | -1, focused?: string): void;
  closePanel(): void;
  openPicker(request: PickerRequest): void;
  closePicker(): void;

  holdEdits(holder: EditHolder): Unsubscribe;
  /** Stores every pending edit; a failure is told once. */
  flushSlideEdits(): Promise<void>;
  /** Shows what a form has stored of a slide, without reading the playlist anew. */
  slideColumnsWritten(slideId: string, columns: Columns): void;
  posterCaptured(saved: StillSaved): void;

  confirmDeleteSlide(slideId: string): Promise<void>;
  removeSlideshowChild(childId: string, slideshowId: string): Promise<void>;
  moveSlideshowChild(childId: string, slideshowId: string, index: number): Promise<void>;
  duplicateSlide(slideId: string): Promise<void>;
  copySlide(slideId: string): Promise<void>;
  pasteSlide(place: InsertPlace): Promise<void>;
  moveCard(slideId: string, cardIndex: number): Promise<void>;
  setReordering(reordering: boolean): void;
  createSlideshow(title: string | null): Promise<void>;
  markSlideshowFullView(slideId: string): void;

  /** Answers the connector as it is stored; null when that was refused. */
  saveTransition(slideId: string, columns: Columns): Promise<LegacyTransitionRow | null>;
  setFinalAction(action: FinalAction): Promise<void>;

  addAudio(slideId: string, file: PickedFile): Promise<void>;
  changeMedia(slideId: string, pick: PickedFile | { readonly colour: string }): Promise<void>;
  removeAudioFromSlide(slideId: string): Promise<void>;
  convertSlideToGroupEntry(slideId: string, audioSlot: Columns): Promise<void>;
  convertGroupEntryToSlide(slideId: string): Promise<void>;

  downloadMissing(): Promise<void>;
  startDownloadBatch(playlistId: string, fileIds: readonly string[]): Promise<void>;
  cancelBatch(): Promise<void>;

  applyLiveChanges(): Promise<void>;
  revertLiveChanges(): Promise<void>;
  startPlayback(): Promise<void>;

  /** Another account may know keys that this one didn't. */
  forgetKeyLookups(): void;
  retryRefusedKeyLookups(): void;
}

/** The part of the store that its own modules are built on. */
export type PlaylistsData = Pick<StoreApi<PlaylistsState>, 'getState' | 'setState'>;

/** The open playlist's missing files are being asked for. */
export const isGathering = ({ playlist, gatheringFor }: Pick<PlaylistsState, 'playlist' | 'gatheringFor'>): boolean =>
  playlist !== null && gatheringFor === playlist.id;

export const isLive = ({ playlist, onAir }: Pick<PlaylistsState, 'playlist' | 'onAir'>): boolean =>
  playlist !== null && onAir?.playlistId === playlist.id;
