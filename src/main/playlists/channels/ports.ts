import type { contract } from '../../../shared/ipc';
import type { ResultOf } from '../../../shared/ipc/define';
import type { Columns, PasteAnswer } from '../../../shared/ipc/playlists';
import type { Log } from '../../../shared/log';
import type { BackgroundIssues } from '../../../shared/playlists/background-issues';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import type { AwaitedSlot } from '../../../shared/slides/awaited-files';
import type { HandlersOf } from '../../utils/register';
import type { PlaylistCoverage } from '../facts/playlist-coverage';
import type { SlideKeys } from '../ports';
import type { PlaylistsService } from '../service';
import type { AddOptions } from '../slides/add-slides';

export type PlaylistHandlers = HandlersOf<typeof contract.playlists>;

export interface PlaylistChannelPorts {
  readonly service: PlaylistsService;
  readonly coverage: Pick<PlaylistCoverage<unknown>, 'getMediaCoverage'>;
  readonly keys: SlideKeys;
  readonly clipboard: SlideClipboard;
  readonly issues: PlaylistIssues;
  readonly queue: FileQueue;
  /** Settles once the pads that the catalogue offers are known, or can't be. */
  readonly catalogueReady: () => Promise<void>;
  readonly log: Log;
}

export interface SlideClipboard {
  /** The slide, with those of a slideshow, as another playlist can take it. */
  serialiseSlideForClipboard(slideId: string): Columns;
  pasteSlide(
    targetPlaylistId: string,
    clipboardSlide: unknown,
    position: number | null,
    options: AddOptions,
  ): PastedSlides;
}

export interface PastedSlides extends Pick<PasteAnswer, 'slide' | 'needsDownload'> {
  readonly slide: LegacySlideRow;
  /** The files that aren't on this computer. */
  readonly pending: readonly SlideFileReference[];
}

/** A file that a slide waits for, by its reference as the cloud has it. The slide may have moved when the file is here. */
export interface SlideFileReference {
  readonly slideId: string;
  readonly slot: AwaitedSlot;
  readonly fileRef: Columns;
  /** For a slot of a song's document: the id that it holds until then. */
  readonly documentFileId?: string;
}

export interface PlaylistIssues {
  /** Checks every slide now where `force` is set, and otherwise at most now and then. */
  validatePlaylist(playlistId: string, force: boolean): ResultOf<typeof contract.playlists.validate>;
  getMissingBackgroundIssues(playlistId: string): BackgroundIssues;
  downloadMissing(playlistId: string): Promise<ResultOf<typeof contract.playlists.downloadMissing>>;
}

/** The download queue, as the playlists fill it. */
export interface FileQueue {
  queueStoreRefs(playlistId: string, refs: readonly SlideFileReference[]): Promise<QueuedFiles>;
  queueStockRefs(playlistId: string, refs: readonly SlideFileReference[]): Promise<QueuedFiles>;
  requeueFiles(fileIds: readonly string[]): Promise<{
    readonly queuedCount: number;
    readonly queuedFileIds: readonly string[];
  }>;
  /** Notes who asked for the files. */
  logQueueRequest(door: 'missing-media', fileIds: readonly string[]): void;
}

export interface QueuedFiles {
  /** How many downloads were started for it. */
  readonly queued: number;
  readonly fileIds: readonly string[];
}
