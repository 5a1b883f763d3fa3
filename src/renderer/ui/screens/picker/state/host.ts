import type { ServiceMusicSelection } from '../../../../../shared/service-music/selection';
import type { TextOverlay } from '../../../../../shared/slides/look/text-overlay';
import type { PickedMedia, PickerSource } from '../../playlists/editor';
import type { StockItem } from '../facts/stock/stock-folders';
import type { Types } from '../facts/stock/suitable';
import type { WordsDraft } from './drafts';

/** Whoever has opened the picker: what fits there, and where a choice goes. It tells of its own failures. */
export interface PickerHost {
  /** What is chosen for; null when slides are added. */
  readonly title: string | null;
  readonly types: Types;
  readonly sources: readonly PickerSource[] | null;
  readonly opensDownloads: boolean;
  /** What is chosen becomes a slide of its own. */
  readonly addsSlides: boolean;
  /** Words may be written on a colour. */
  readonly allowText: boolean;
  /** A colour lies within a slideshow, whose background shows where there is none. */
  readonly inSlideshow: boolean;
  readonly serviceMusicSelection: ServiceMusicSelection | null;

  /** Files on this computer; only the first of them where one is asked for. */
  takeFiles(files: readonly PickedMedia[]): Promise<void>;
  takeStock(item: StockItem): Promise<void>;
  takeColour(colour: ChosenColour): Promise<void>;
  /** These three are absent where they aren't offered. */
  readonly takeSong?: (fileId: string, arrangementId: string) => Promise<void>;
  readonly takeMusic?: (selection: ServiceMusicSelection) => Promise<void>;
  readonly takeSlideshow?: (title: string | null) => Promise<void>;
  /** The operator's own files, which slides may show, are called or found otherwise now. */
  mediaChanged(): void;
  close(): void;
}

export interface ChosenColour {
  /** Null is no fill. */
  readonly colour: string | null;
  readonly text: TextOverlay | null;
  /** Where they were kept until now. */
  readonly draft: WordsDraft;
  /** Null while none was typed: it stays until the operator goes on. */
  readonly seconds: number | null;
}
