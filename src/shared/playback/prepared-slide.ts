import type { SongDownloads } from '../settings/song-downloads';
import type { LyricDisplay } from '../songs/lyrics/lyric-choices';
import type { SongPackage } from '../songs/package/manifest';
import type { SongSlideContent } from '../songs/slide/song-slot';
import type { SongMixes } from './song-on-air';

/**
 * The one shape in which a slide crosses to a window: a stored slide, a song, an item played on its own, or a
 * step that an expansion made. Times are seconds, levels are gains where 1 is as recorded.
 */
export type PreparedSlide = PlayableSlide | SlideshowEntry;

export interface PlayableSlide extends SlideFacts {
  readonly slideType: 'background' | 'media' | 'song';
  /** The background of the slideshow that the slide is part of. */
  readonly groupBackground: GroupBackground | null;
}

/** A slideshow's own row, before its slides have taken its place in the queue. */
export interface SlideshowEntry extends SlideFacts {
  readonly slideType: 'group';
  readonly groupBackground: StoredGroupBackground | null;
}

export type SlideType = PreparedSlide['slideType'];

interface SlideFacts {
  readonly id: string;
  readonly index: number;
  readonly title: string;
  readonly presenterNotes: string | null;
  /** Made by an expansion step: no stored row stands behind it. */
  readonly isPseudo: boolean;
  readonly availabilityStatus?: string | null;

  // The primary file
  readonly fileId: string | null;
  readonly accessType: AccessType | null;
  readonly productId: string | null;
  readonly stock: boolean;
  readonly mediaUrl: string | null;
  readonly thumbnailUrl: string | null;
  /** "video", "audio", "image", "stems", or a kind as stored. */
  readonly mediaType: string | null;
  readonly extension: string | null;
  readonly resolution: string | null;

  // Time
  readonly startTime: number;
  /** Null plays to the end. */
  readonly endTime: number | null;
  readonly playbackRate: number;
  readonly loop: boolean;
  readonly loopCrossfade: number;
  readonly loopBlend: 'equal-gain' | 'equal-power';
  /** How long a still shows, or the cap on a loop. */
  readonly frameDuration: number | null;
  readonly holdUntilAdvanced: boolean;

  // Sound
  readonly volume: number;
  readonly keyOffset: number | null;
  readonly musicKey: string | null;
  /** The file's two channels are mixed apart: instrumental left, vocal right. */
  readonly splitTrack: boolean;
  readonly leftVolume: number;
  readonly rightVolume: number;
  /** The media has no split of vocals, so no vocal level applies. */
  readonly vocalGated?: boolean;
  readonly audioBackground: {
    readonly mediaUrl: string;
    readonly title: string | null;
    readonly fileId: string;
  } | null;

  // Picture and text
  readonly imageFit: string;
  readonly backgroundColor: string | null;
  /** What is drawn behind sound. */
  readonly audioBackdrop: Backdrop | null;
  /** Slides with the same value share one background. */
  readonly sharedBackgroundGroup: string | null;
  /** The slide draws nothing of its own over its slideshow's background. */
  readonly transparentBackground: boolean;
  readonly textContent: string | null;
  readonly textFontSize: number | null;
  readonly textFontColor: string | null;
  readonly textFontFamily: string | null;
  readonly textAlignment: string | null;
  readonly textVerticalAlignment: string | null;
  readonly ccliOverlayText: string | null;

  // The slideshow that the slide belongs to
  readonly servicePhase: 'pre' | 'post' | null;
  readonly isGroupChild: boolean;
  readonly groupId: string | null;
  readonly groupKind: 'slideshow' | null;
  readonly groupIsEntry: boolean;
  readonly groupTitle: string | null;
  readonly groupNotes: string | null;
  readonly groupLoop: boolean;
  readonly groupEachSeconds: number | null;
  readonly groupEndMode: 'once' | 'timed' | 'loop' | null;
  readonly groupTotalSeconds: number | null;
  readonly groupChildCount: number | null;
  /** From 1. */
  readonly groupChildNumber: number | null;
  readonly groupChildSourceId?: string | null;
  readonly groupExitTransition: PreparedTransition | null;
  /** On a pad that bridges out of a slideshow: that slideshow's `groupId`. */
  readonly groupExitPadFor?: string;

  // What its plays are reported as
  readonly serveId: string | null;
  readonly reportPlayback: boolean;
  readonly fileDurationSeconds: number | null;
  readonly reportTitle: string | null;

  /** The connector to the next slide; null is a cut. */
  readonly transition: PreparedTransition | null;
  readonly song?: PreparedSong;
  readonly padPurpose?: PadPurpose;

  // Stamped on the slide on air as it goes to the windows
  readonly padAtEndOffered?: boolean;
  readonly padAtEndReady?: boolean;
}

export type AccessType = 'store' | 'stock' | 'user_media';
export type PadPurpose = 'talk' | 'link';

export interface PreparedTransition {
  readonly type: 'cut' | 'crossfade' | 'pause_until_advanced' | 'auto_pad';
  readonly overlapDuration: number | null;
  readonly fadeOutDuration: number | null;
  readonly fadeInDuration: number | null;
  /** The automatic pad's settings as stored. */
  readonly autoPadConfig: string | null;
  readonly presenterNotes?: string | null;
  readonly fadeOutDelaySec?: number | null;
  /** On the way into a pad bridge: the settings of the connector that the bridge replaced, as stored. */
  readonly entersPadConfig?: string | null;
  /** After a song: how long before its natural end the bridge may begin. */
  readonly naturalEndLeadSec?: number;
}

export type Backdrop =
  | { readonly kind: 'color'; readonly colour: string }
  | ({ readonly kind: 'image'; readonly fit: string } & BackdropFile)
  | ({
      readonly kind: 'video';
      /** 0 leaves the seam to the windows' own default. */
      readonly loopCrossfadeSec: number;
    } & BackdropFile);

export interface BackdropFile {
  readonly fileId: string;
  readonly mediaUrl: string;
  readonly thumbnailUrl?: string | null;
  readonly title?: string;
}

/** A slideshow's background as its own row stores it. */
export interface StoredGroupBackground {
  readonly visual: {
    readonly type: string;
    readonly color: string | null;
    readonly file_id: string | null;
    readonly fit: string | null;
    readonly loop_crossfade_seconds: number | null;
  } | null;
  /** The bed in its stored spelling, by which a bed from a music package is recognised. */
  readonly audio: Readonly<Record<string, unknown>> | null;
}

/** The background that every slot of one slideshow plays over. */
export interface GroupBackground {
  readonly visual: GroupVisual;
  readonly audio: GroupBed | null;
}

export interface GroupVisual {
  readonly type: 'none' | 'color' | 'image' | 'video';
  readonly fileId?: string;
  readonly mediaUrl: string | null;
  readonly color: string | null;
  readonly fit: string | null;
  readonly loopCrossfade: number;
  readonly title: string | null;
  readonly thumbnailUrl: string | null;
}

export type GroupBed = FileBed | PackageBed;

export interface FileBed {
  readonly fileId: string;
  readonly mediaUrl: string;
  readonly title: string | null;
  readonly volume: number;
  readonly crossfadeSeconds: number;
  readonly key: string | null;
}

/** A bed of tracks from a service-music package, which the windows shuffle themselves. */
export interface PackageBed {
  readonly source: 'stock_pool';
  readonly pool: { readonly theme: string; readonly piano: boolean; readonly christmas: boolean } | null;
  readonly tracks: readonly BedTrack[];
  readonly mediaUrl: null;
  readonly title: string;
  readonly artworkImage: string | null;
  readonly volume: number;
  readonly crossfadeSeconds: number;
}

export interface BedTrack {
  readonly id: string;
  readonly url: string;
  readonly key: string | null;
}

export interface PreparedSong {
  /** Null when the slide's song doesn't read. */
  readonly content: SongSlideContent | null;
  /** Null when no copy of the song is on this computer. */
  readonly download: PreparedSongDownload | null;
  readonly durationSec: number;
  readonly credits: { readonly logoImage: string | null; readonly licenceLine: string | null };
  readonly display: LyricDisplay;
  readonly lyricSpelling: 'uk' | 'us' | null;
  readonly plays: { readonly songDownloads: SongDownloads | null };
  readonly padUrl: string | null;
  readonly padKey: string | null;
  readonly padLevel: number;
}

/** A song as its package's folder holds it. */
export interface LandedSong {
  /** The package's manifest. */
  readonly song: SongPackage;
  readonly mixes: SongMixes;
  readonly recordingEndSec: number | null;
}

export interface PreparedSongDownload extends LandedSong {
  /** The package's own file id. */
  readonly fileId: string;
  /** A member's address is this followed by the member's id. */
  readonly membersUrl: string;
}
