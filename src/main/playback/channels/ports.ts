import type { contract } from '../../../shared/ipc';
import type { Log } from '../../../shared/log';
import type { OutputWindowState } from '../../../shared/playback/output-state';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type { LiveApplyOutcome, LiveDiff } from '../../../shared/playback/session-records';
import type { CapturedPlaylist } from '../../db/playlists/captured-playlist';
import type { Push } from '../../utils/push-service';
import type { ChannelRegistry, HandlersOf } from '../../utils/register';
import type { PlaylistLoader } from '../prepare/playlist-loader';
import type { ArrangementSlides } from '../prepare/songs/arrangement-slides';
import type { PreparedPlaylist } from '../session/ports/start';
import type { PlaybackSession } from '../session/session';
import type { CountInInForce } from '../timing/count-in-in-force';

export interface PlaybackChannelPorts {
  readonly ipc: ChannelRegistry;
  readonly session: PlaybackSession;
  readonly song: SongControls;
  readonly liveEdit: PendingEdits;
  readonly bedTracks: GroupBedTracks;
  /** The slide as the queue would hold it: expanded alone, without its connector. */
  readonly asQueued: (slide: PreparedSlide) => PreparedSlide;
  readonly push: Push;
  readonly log: Log;
  readonly output: OutputInView;
  readonly loader: PlaylistLoader;
  readonly arrangements: ArrangementSlides;
  readonly countIn: Pick<CountInInForce, 'takeClickOutput' | 'settingChanged'>;
  /** Has the pad of a key downloaded. */
  readonly songPadMissing: (musicKey: string) => void;
  /** These two date what was played as used. */
  readonly playedArrangement: (arrangementId: string) => void;
  readonly playedFromDownloads: (fileId: string) => void;
  /** Writes a playlist back as it was captured. */
  readonly restoreSnapshot: RestoresPlaylist;
}

/** What the windows tell of the song on air, and the operator changes of it for this play. */
export interface SongControls {
  takeOrder(report: unknown): void;
  takePad(report: unknown): void;
  takeLock(report: unknown): void;
  takeMix(report: unknown): void;

  tapStrip(itemId: string): void;
  tapPad(): void;
  /** Seconds of the song's own order, as the strip draws it. */
  seekDrawn(drawnSec: number): void;
  setGroup(slideId: string, change: unknown): void;
  setStem(slideId: string, change: unknown): void;
  takeStartingMix(slideId: string, mix: unknown): void;
  setMaster(slideId: string, level: unknown): void;
  setFullMixer(slideId: string, on: unknown): void;
  setLyrics(slideId: string, choice: unknown): void;
  setCapo(slideId: string, fret: unknown): void;
  resetLive(slideId: string): void;

  missingPadKeys(): readonly string[];
}

/** The edits of the playlist on air that the service hasn't taken yet. */
export interface PendingEdits {
  apply(stored: PreparedPlaylist): LiveApplyOutcome | NoEdits;
  pending(load: PreparesPlaylist): LiveDiff | NoEdits;
  revert(restore: RestoresPlaylist, load: PreparesPlaylist): 'reverted' | 'no-copy';
}

/** No service runs, or not that of the playlist. */
export type NoEdits = 'no-session' | 'no-playlist';

export type RestoresPlaylist = (copy: CapturedPlaylist) => void;

export type PreparesPlaylist = (playlistId: string) => PreparedPlaylist | null;

export interface GroupBedTracks {
  /** Null for the slideshow on screen. */
  refresh(groupId: string | null): { readonly refreshed: boolean; readonly count?: number };
}

export interface OutputInView {
  state(): OutputWindowState;
  /** Another program may have come over it. */
  raise(): void;
}

export type PlaybackHandlers = HandlersOf<typeof contract.playback>;
