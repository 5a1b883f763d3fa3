import { type AudioOverPicture, createAudioOverPicture } from './audio-over-picture';
import { type ChangeSlideMedia, createMediaChange } from './change-media';
import type { ConversionPorts } from './ports';
import { createServiceMusicEntries, type ServiceMusicEntries } from './service-music-entry';

/**
 * A slide becomes something else in its place, with its notes, its role and its connectors. Each answers the slide as it
 * is stored then, or fails with the reason before anything is written.
 */
export interface SlideConversions extends AudioOverPicture, ServiceMusicEntries {
  readonly changeSlideMedia: ChangeSlideMedia;
}

export function createSlideConversions(ports: ConversionPorts): SlideConversions {
  return {
    ...createAudioOverPicture(ports),
    ...createServiceMusicEntries(ports),
    changeSlideMedia: createMediaChange(ports),
  };
}
