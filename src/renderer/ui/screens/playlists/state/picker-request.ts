import type { ServiceMusicSelection } from '../../../../../shared/service-music/selection';
import type { TextOverlay } from '../../../../../shared/slides/look/text-overlay';
import type { InsertPlace } from '../facts/insert-place';

/** What the picker was opened for. */
export interface PickerRequest {
  /** Where a new slide goes; null when the choice is for something that is there already. */
  readonly place: InsertPlace | null;
  readonly title?: string;
  readonly errand?: PickerErrand;
}

/**
 * A choice for something that is there already. Whoever has asked is told at once, and closes the picker by selecting what it
 * was for.
 */
export interface PickerErrand {
  /** What fits. The rest is shown, and can't be chosen. */
  readonly types: readonly PickType[];
  /** Words may be written on a colour. */
  readonly allowText?: boolean;
  readonly onSelect: (item: PickedItem) => void;
  /** Where it may be chosen from; anywhere when absent. */
  readonly sources?: readonly PickerSource[];
  /** The songs and downloads are shown first. */
  readonly opensDownloads?: boolean;
  /** Songs are offered, too; without an arrangement the song's own counts. */
  readonly onSong?: (fileId: string, arrangementId: string | null) => void;
  /** Music for before and after the service is offered, too. */
  readonly onServiceMusic?: (selection: ServiceMusicSelection) => void;
  readonly serviceMusicSelection?: ServiceMusicSelection | null;
  /** What shows one picture may become a slideshow instead. */
  readonly onSlideshow?: () => void;
  /** It was closed without a choice. */
  readonly onClose?: () => void;
}

export type PickType = 'image' | 'video' | 'audio' | 'color';
export type PickerSource = 'downloads' | 'colour' | 'stock' | 'myMedia';

export type PickedItem =
  | PickedMedia
  /** Null is no fill. */
  | { readonly type: 'color'; readonly colour: string | null; readonly text: TextOverlay | null };

/** A file that was chosen for a slide; it is here, or has been asked for. */
export interface PickedFile {
  readonly fileId: string;
  readonly title: string | null;
}

export interface PickedMedia extends PickedFile {
  readonly type: Exclude<PickType, 'color'>;
}
