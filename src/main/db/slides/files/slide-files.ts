import type { SlideStore } from '../slide-store';
import { linkedPreviewUrls, type SlideWithFile, slidesWithFiles } from './slides-with-files';
import { firstThumbnailSlide, type ThumbnailSlide } from './thumbnail-slide';

/** Slides together with the files that they name. */
export interface SlideFiles {
  getSlidesWithFiles(playlistId: string): SlideWithFile[];
  getFirstThumbnailSlide(playlistId: string): ThumbnailSlide | null;
  getLinkedPreviewUrls(): string[];
}

export function createSlideFiles({ db }: SlideStore): SlideFiles {
  return {
    getSlidesWithFiles: (playlistId) => slidesWithFiles(db, playlistId),
    getFirstThumbnailSlide: (playlistId) => firstThumbnailSlide(db, playlistId),
    getLinkedPreviewUrls: () => linkedPreviewUrls(db),
  };
}
