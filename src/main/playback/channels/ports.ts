import type { contract } from '../../../shared/ipc';
import type { Log } from '../../../shared/log';
import type { Push } from '../../utils/push-service';
import type { ChannelRegistry, HandlersOf } from '../../utils/register';
import type { ArrangementSlides } from '../prepare/arrangement-slides';
import type { PlaylistLoader } from '../prepare/playlist-loader';
import type { PlaybackSession } from '../session/session';
import type { CountInInForce } from '../timing/count-in-in-force';

export interface PlaybackChannelPorts {
  readonly ipc: ChannelRegistry;
  readonly session: PlaybackSession;
  readonly push: Push;
  readonly log: Log;
  readonly output: OutputInView;
  readonly loader: PlaylistLoader;
  readonly arrangements: ArrangementSlides;
  readonly countIn: Pick<CountInInForce, 'takeClickOutput' | 'settingChanged'>;
  readonly downloads: DownloadNews;
  /** Has the pad of a key downloaded. */
  readonly songPadMissing: (musicKey: string) => void;
  /** These two date what was played as used. */
  readonly playedArrangement: (arrangementId: string) => void;
  readonly playedFromDownloads: (fileId: string) => void;
  /** Writes a playlist back as it was captured. */
  readonly restoreSnapshot: (copy: unknown) => void;
}

export interface OutputInView {
  isOpen(): boolean;
  /** Another program may have come over it. */
  raise(): void;
}

export interface DownloadNews {
  /** Each track of service music as it is here. */
  onDownloadComplete(listener: (fileId: string) => void): void;
  /** Each file as it is here. */
  onFileDownloaded(listener: (fileId: string) => void): void;
}

export type PlaybackHandlers = HandlersOf<typeof contract.playback>;
