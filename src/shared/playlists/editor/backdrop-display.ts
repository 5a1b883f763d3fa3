import { FILE_MISSING_COPY, playbackFaultLine } from '../../customer-copy/files';
import { isUserMedia } from '../../files/access-type';
import type { DownloadedFile, PlacedFile } from '../../files/file-row';
import { toFileUrl } from '../../files/file-url';
import { shownMediaName } from '../../files/names/media-title';
import { unseenOf } from '../../files/playback-fault';
import { type ImageFit, resolveImageFit } from '../../slides/look/appearance';
import type { Wording } from '../../words/wording';
import { ownPictureUrl } from './slide-media';

/** What is seen behind a slide, a slideshow or a pad, as a card or a panel draws it. */
export interface BackdropDisplay {
  readonly title: Wording;
  readonly subtitle: string;
  readonly fill: string | null;
  readonly thumbnailUrl: string | null;
  readonly pillText: string;
  readonly kind: 'color' | 'image' | 'video';
  readonly objectFit: ImageFit | null;
  readonly pills: readonly { readonly icon: string; readonly text: string }[];
  /** The file can't be used here, and isn't on its way. */
  readonly missing: boolean;
}

export interface BackdropColumns {
  readonly audio_background_type: string | null;
  readonly audio_background_id: string | null;
  readonly audio_background_image_fit?: string | null;
}

export const DOWNLOADING = 'Downloading…';

/** Null where there is nothing to draw. While its file is still being read, nothing is asked here. */
export function audioBackgroundDisplay(
  slide: BackdropColumns,
  { file, isComing, hasFailed }: PlacedFile,
  colourName: (colour: string) => string,
): BackdropDisplay | null {
  const { audio_background_type: type, audio_background_id: id } = slide;
  const ours = (title: string) => ({ title: { copy: title } });
  const plain = {
    subtitle: '',
    fill: null,
    thumbnailUrl: null,
    objectFit: null,
    pills: [],
    missing: false,
  } as const;

  if (type === 'color') {
    return id ? { ...plain, ...ours(colourName(id)), fill: id, pillText: 'Background Colour', kind: 'color' } : null;
  }
  if (type !== 'image' && type !== 'video') return null;
  if (hasFailed) return { ...plain, ...ours('Error loading'), pillText: 'Error', kind: 'image', missing: true };
  if (!file) {
    return isComing
      ? { ...plain, ...ours('Background'), pillText: DOWNLOADING, kind: type }
      : { ...plain, ...ours(FILE_MISSING_COPY.short), pillText: 'Missing', kind: 'image', missing: true };
  }

  const kind = file.media_type === 'image' || file.media_type === 'video' ? file.media_type : type;
  const name = shownMediaName(file.custom_title, file.filename);
  const { product_title: product } = file;
  // A film is never cut off.
  const fit = kind === 'video' ? 'contain' : resolveImageFit(slide.audio_background_image_fit, 'cover');
  const missing = !isComing && file.status !== 'completed';
  const fault = playbackFaultLine(unseenOf(file.playback_fault));
  const ready = kind === 'video' ? 'Background Video' : 'Background Image';
  return {
    ...plain,
    ...(name === null ? ours('Background') : { title: { name } }),
    subtitle: fault ?? (product && product !== name ? product : ''),
    thumbnailUrl: fileStill(file),
    pillText: isComing ? DOWNLOADING : missing ? 'Missing' : ready,
    kind,
    objectFit: fit,
    pills: backdropPills(kind, fit, isUserMedia(file.access_type)),
    missing,
  };
}

/** Whether a sound's card shows a backdrop at all; a bed that an older release stored there is none. */
export function hasAudioBackground({ audio_background_type: type, audio_background_id: id }: BackdropColumns): boolean {
  return type === 'image' || type === 'video' || (type === 'color' && Boolean(id));
}

export const fileStill = (file: DownloadedFile): string | null =>
  toFileUrl(file.preview_image_path ?? file.thumbnail_path ?? file.thumbnail_url) || ownPictureUrl(file);

export function imageFitLabel(fit: string | null): string {
  if (fit === 'cover') return 'Cover';
  return fit === 'fill' ? 'Stretch' : 'Fit';
}

/** Only for pictures that the operator has brought: the store's are made for the whole screen. */
export const imageFitIsOffered = isUserMedia;

function backdropPills(kind: 'image' | 'video', fit: ImageFit | null, isOwn: boolean) {
  if (kind === 'video') return [{ icon: 'repeat', text: 'Loop' }];
  return fit && fit !== 'cover' && isOwn ? [{ icon: 'expand', text: `Image: ${imageFitLabel(fit)}` }] : [];
}
