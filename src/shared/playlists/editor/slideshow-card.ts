/*
 * Works out what a slideshow's card shows, from the slideshow's settings, its row and its slides:
 * backdrop, name and second line, one face for each slide, and a row for the music beneath. It
 * stores nothing and keeps no state between calls. The backdrop comes first, since the words are
 * partly taken from it, as is the name for unnamed service music. The music row is put together
 * from parts: a package or a single track gives its words and picture, and the pills are made
 * separately from the settings.
 */
import { FILE_MISSING_COPY, playbackFaultLine } from '../../customer-copy/files';
import type { PlacedFile } from '../../files/file-row';
import { isInFlight } from '../../files/file-status';
import { shownMediaName } from '../../files/names/media-title';
import { packagedImage } from '../../packaged-image';
import { defaultEntryTitle, isDefaultEntryTitle } from '../../service-music/entry-title';
import { artworkImage, FEATURE_NAME, packageLabel, type ServiceMusicSelection } from '../../service-music/selection';
import { type ImageFit, resolveImageFit } from '../../slides/look/appearance';
import { backgroundColourTitle, editorColourName } from '../../slides/look/colour-presets';
import { type TextOverlay, textOverlayOf } from '../../slides/look/text-overlay';
import {
  playsServiceMusic,
  type SlideshowSettings,
  slideshowConfig,
  slideshowHasVisual,
} from '../../slides/slideshow/healed-settings';
import { round } from '../../values/rounding';
import type { Wording } from '../../words/wording';
import { audioBackgroundDisplay, type BackdropDisplay, DOWNLOADING, fileStill } from './backdrop-display';
import { runningOrder } from './running-order';
import { slidePictureUrl } from './slide-media';
import type { SlideRow } from './slide-row';
import { hasNoNameYet } from './slide-title';
import type { FactPill } from './song-card';

/** What lies behind a slideshow's slides; null for nothing. `file` is its own, once it has been read. */
export function slideshowBackdrop(
  { background: { visual } }: SlideshowSettings,
  file: PlacedFile,
): BackdropDisplay | null {
  // The settings hold a colour and a file in separate members, while a slide's columns hold either
  // in one id. The type therefore picks which is copied, and a slideshow can be drawn by the same
  // function as a sound's backdrop.
  const columns = {
    audio_background_type: visual.type,
    audio_background_id: visual.type === 'color' ? visual.color : visual.file_id,
    audio_background_image_fit: visual.fit,
  };
  return columns.audio_background_id ? audioBackgroundDisplay(columns, file, backgroundColourTitle) : null;
}

/** A slideshow's name and its second line, which never says the same. `isEntry`: it reads as one slide. */
export function slideshowWords(
  row: Pick<SlideRow, 'custom_title'>,
  settings: SlideshowSettings,
  backdrop: BackdropDisplay | null,
  {
    isEntry,
    hasSlides,
    musicTitle,
  }: { readonly isEntry: boolean; readonly hasSlides: boolean; readonly musicTitle: string | null },
): { readonly title: Wording; readonly subtitle: Wording | null } {
  // A title of blanks alone counts as no title.
  const stored = row.custom_title?.trim() ?? '';
  // The application's own word for a music entry gives way to what the slide shows.
  const own = slideshowHasVisual(settings) && isDefaultEntryTitle(stored) ? '' : stored;
  // A plain fill is called by the editor's name for its colour; any other backdrop by its own
  // title.
  const { color } = settings.background.visual;
  const shown: Wording | null = backdrop?.fill && color ? { copy: editorColourName(color) } : (backdrop?.title ?? null);

  if (own) {
    // Compared in lower case, so "SLIDESHOW" counts too. Repeating the word below it would say
    // nothing, so the backdrop's name stands there instead, and only when there are slides.
    const saysSo = own.toLowerCase() === 'slideshow';
    if (saysSo) return { title: { name: own }, subtitle: hasSlides ? shown : null };
    // "Easter" with slides has "Slideshow" under it; without slides it has the backdrop's name, or
    // nothing.
    return { title: { name: own }, subtitle: hasSlides ? { copy: 'Slideshow' } : shown };
  }
  if (isEntry) {
    const title = backdrop?.title ?? { copy: musicTitle ?? 'Slide' };
    return { title, subtitle: null };
  }
  // A default music title that was set aside above still returns here through `stored`, when there
  // are slides or no backdrop to name the slideshow by.
  return hasSlides || !backdrop
    ? { title: stored ? { name: stored } : { copy: 'Slideshow' }, subtitle: shown }
    : { title: backdrop.title, subtitle: null };
}

/** What music before or after the service is called while nobody has named it; null for any other slideshow. */
export function musicEntryTitle(rows: readonly SlideRow[], row: SlideRow): string | null {
  if (!playsServiceMusic(slideshowConfig(row))) return null;
  const { cards } = runningOrder(rows);
  // A lone card is both first and last; with no cards both are false.
  const place = { isFirst: cards[0]?.id === row.id, isLast: cards.at(-1)?.id === row.id };
  return defaultEntryTitle({ role: row.service_role, current: row.custom_title, ...place });
}

/** One slide of a slideshow, on the stage of its card and as a frame under it. */
export interface ChildFace {
  readonly id: string;
  /**
   * Set for a colour slide only; a colour kept on any other kind is ignored.
   */
  readonly fill: string | null;
  readonly imageUrl: string | null;
  readonly fit: ImageFit;
  readonly overlay: TextOverlay | null;
  readonly missing: boolean;
}

export const childFace = (child: SlideRow, detailsArriving: boolean): ChildFace => ({
  id: child.id,
  fill: child.slide_type === 'background' ? child.background_color : null,
  imageUrl: slidePictureUrl(child),
  fit: resolveImageFit(child.image_fit),
  overlay: textOverlayOf(child),
  missing: isMissing(child, detailsArriving),
});

function isMissing(child: SlideRow, detailsArriving: boolean): boolean {
  // A colour needs no file, and a file on its way isn't missing yet.
  if (child.slide_type === 'background' || isInFlight(child.file_status)) return false;
  // While details are still arriving, a nameless slide is taken as not yet described, so it raises
  // no false alarm.
  if (detailsArriving && hasNoNameYet(child)) return false;
  // Null means that nothing is known against the slide, so it isn't counted as missing.
  return child.availability_status !== null && child.availability_status !== 'available';
}

/** The music under a slideshow's slides, as a row of its own. */
export interface BedRow {
  readonly title: Wording;
  readonly subtitle: Wording | null;
  readonly pictureUrl: string | null;
  readonly missing: boolean;
  readonly pills: readonly FactPill[];
}

export const bedPills = (settings: SlideshowSettings): readonly FactPill[] => [
  { icon: 'music', text: 'Background Audio' },
  ...bedVolumePills(settings),
];

/** Only what isn't as usual. */
export function bedVolumePills({ background: { audio } }: SlideshowSettings): readonly FactPill[] {
  // Rounded before it is compared: 0.996 becomes 100 and gives no pill, 0.8 gives "80%".
  const percent = round(audio.volume * 100, 0);
  return percent === 100 ? [] : [{ icon: 'volume-high', text: `${percent}%` }];
}

/** Tracks are never named: the operator knows the package. Null is one that this version doesn't know. */
export const packageBed = (
  selection: ServiceMusicSelection | null,
): Pick<BedRow, 'title' | 'subtitle' | 'pictureUrl'> =>
  selection
    ? {
        title: { copy: packageLabel(selection) },
        subtitle: { copy: FEATURE_NAME },
        pictureUrl: packagedImage(artworkImage(selection)),
      }
    : { title: { copy: FEATURE_NAME }, subtitle: null, pictureUrl: null };

export function trackBed({ file, isComing }: PlacedFile): Omit<BedRow, 'pills'> {
  // A download under way outranks the file's status: the track is then never missing, and its
  // second line says so before any fault or product.
  const coming = isComing ? { copy: DOWNLOADING } : null;
  if (!file) {
    const title = { copy: isComing ? 'Audio' : FILE_MISSING_COPY.short };
    return { title, subtitle: coming, pictureUrl: null, missing: !isComing };
  }
  const name = shownMediaName(file.custom_title, file.filename);
  const missing = !isComing && file.status !== 'completed';
  const fault = playbackFaultLine(file.playback_fault);
  // Left out when it would only repeat the title.
  const product = file.product_title && file.product_title !== name ? { name: file.product_title } : null;
  return {
    title: name === null ? { copy: 'Audio' } : { name },
    subtitle: missing ? { copy: 'Missing' } : (coming ?? (fault === null ? product : { copy: fault })),
    pictureUrl: fileStill(file),
    missing,
  };
}
