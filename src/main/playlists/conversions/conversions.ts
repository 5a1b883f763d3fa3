import type { OrderUpkeep } from '../order/order-upkeep';
import type { PlaylistsGround } from '../ports';
import type { ReportSlidesChanged } from '../reports/slide-changes';
import type { WriteLegacyColumns } from '../save/write-columns';
import { type AudioOverPicture, createAudioOverPicture } from './audio-over-picture';
import { type ChangeSlideMedia, createMediaChange } from './change-media';
import { createServiceMusicEntries, type ServiceMusicEntries } from './service-music-entry';

/**
 * A slide becomes something else in its place, with its notes, its role and its connectors. Each answers the slide as it
 * is stored then, or fails with the reason before anything is written.
 */
export interface SlideConversions extends AudioOverPicture, ServiceMusicEntries {
  readonly changeSlideMedia: ChangeSlideMedia;
}

export interface ConversionPorts extends Pick<PlaylistsGround, 'playlists' | 'files' | 'transact' | 'log'> {
  readonly writeLegacyColumns: WriteLegacyColumns;
  readonly reconcilePlaylistOrder: OrderUpkeep['reconcilePlaylistOrder'];
  readonly reportSlidesChanged: ReportSlidesChanged;
}

export function createSlideConversions(ports: ConversionPorts): SlideConversions {
  return {
    ...createAudioOverPicture(ports),
    ...createServiceMusicEntries(ports),
    changeSlideMedia: createMediaChange(ports),
  };
}
