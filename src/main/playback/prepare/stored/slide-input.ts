import type { PreparedSong } from '../../../../shared/playback/prepared-slide';
import type { SlideDocument } from '../../../../shared/slides/document';
import type { ServiceRole } from '../../../../shared/slides/service-role';
import type { FileFacts, KeptCopy, NamedFile } from '../files';
import type { SongSource } from '../songs/song-source';
import type { StoredTransition } from './transition';

/** A stored slide in its playlist. */
export interface PrepareSlideInput {
  readonly slide: StoredSlide;
  readonly index: number;
  /** The connector by which the slide is left. */
  readonly transition: StoredTransition | null;
  /** How many slides a slideshow has. */
  readonly childCount: number;
}

/** A slide as stored, with its own file; the file's facts are null without one. */
export interface StoredSlide extends FileFacts {
  readonly id: string;
  readonly groupId: string | null;
  readonly serviceRole: ServiceRole | null;
  readonly customTitle: string | null;
  readonly presenterNotes: string | null;
  readonly availabilityStatus: string | null;
  readonly layers: SlideDocument;
  readonly fileTitle: string | null;
  readonly fileStatus: string | null;
  readonly extension: string | null;
  readonly mediaType: string | null;
  readonly resolution: string | null;
  readonly previewImagePath: string | null;
  readonly thumbnailPath: string | null;
  readonly stockKey: string | null;
}

/** What the slides of one load have in common: the files that they name, and what this computer shows with them. */
export interface Preparation {
  readonly fileOf: (fileId: string) => NamedFile | null;
  readonly keptCopy: KeptCopy;
  readonly songFor: SongSource;
  readonly licenceLine: string | null;
  readonly creditsLogo: string | null;
  readonly lyrics: PreparedSong['display'];
  readonly songDownloads: PreparedSong['plays']['songDownloads'];
  readonly lyricSpelling: PreparedSong['lyricSpelling'];
}
