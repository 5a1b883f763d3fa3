import { counted } from '../../../../shared/words/counted';

/** What the picker says of a choice in passing. A file's own name stands in quotes, as it is. */
export const NOTICES = {
  added: 'Slide added to playlist',
  addFailed: 'Failed to add slide',
  stockAdded: 'Stock media added to playlist',
  stockFailed: 'Failed to add stock media',
  musicFailed: 'Failed to add slideshow',
} as const;

export const downloading = (title: string): string => `Downloading "${title}"...`;
export const filesAdded = (count: number, inSlideshow: boolean): string =>
  `${counted(count, 'file')} added to ${inSlideshow ? 'this slideshow' : 'playlist'}`;
