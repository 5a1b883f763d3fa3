import type { SongLiveLock, SongMixHeard, SongPadState } from '../../shared/playback/song-on-air';
import type { PlayerTime } from '../players/protocol';
import type { SongReport } from './operator/song-up-now';

/** The slide that a report is about, and the occupancy under which it was shown: a late report is known by it. */
export interface ReportStamp {
  readonly occupancyId: string;
  readonly slideId: string;
}

/** What the engine tells of the slides on its stage. */
export interface EngineEvents {
  /** On every display frame while the transport plays. */
  'media-time': [report: ReportStamp & PlayerTime];
  'media-ended': [report: ReportStamp];
  /** `message` is the customer's sentence. */
  'media-error': [report: ReportStamp & { readonly message: string }];
  'media-stall': [report: ReportStamp & { readonly buffering: boolean }];
  /** The slide that the crossfade was to bring in isn't shown. */
  'crossfade-error': [report: ReportStamp & { readonly message: string }];
  /** The track that a slideshow's bed plays from now on; its id is empty when there is none. */
  'bed-track': [
    report: ReportStamp & {
      readonly groupId: string;
      readonly trackId: string;
      readonly musicKey: string | null;
    },
  ];
  'song-pad': [report: SongReport<SongPadState>];
  'song-lock': [report: SongReport<SongLiveLock>];
  'song-mix': [report: SongReport<SongMixHeard>];
}
