import { toFileUrl } from '../../../../shared/files/file-url';
import { PAD_PURPOSE_COPY } from '../../../../shared/pads/pad-purpose';
import { blankSlide } from '../../../../shared/playback/blank-slide';
import type { Backdrop, PlayableSlide, PreparedTransition } from '../../../../shared/playback/prepared-slide';
import { PSEUDO_ID_PREFIXES } from '../../../../shared/playback/pseudo-slide-ids';
import type { BridgeSettings } from './bridge-settings';
import type { PadFile } from './held-pads';

/** What the pads of one bridge have in common. */
export interface PadsOfBridge {
  readonly settings: BridgeSettings;
  /** Tells the bridge from every other. */
  readonly bridgeId: string;
  readonly fadeSec: number;
  readonly volume: number;
  readonly backdrop: Backdrop | null;
  /** Two pads over one background show it on without a seam. */
  readonly sharesBackground: boolean;
  readonly presenterNotes: string | null;
}

export interface PadInBridge {
  readonly file: PadFile;
  readonly key: string;
  /** From 0. */
  readonly number: number;
  /** Null holds until the operator goes on. */
  readonly seconds: number | null;
  readonly transition: PreparedTransition;
}

/** A pad as a slide of the queue: it loops, so that it sounds for as long as it is needed. */
export function padSlide(
  { settings, bridgeId, fadeSec, volume, backdrop, sharesBackground, presenterNotes }: PadsOfBridge,
  { file, key, number, seconds, transition }: PadInBridge,
): PlayableSlide {
  const { purpose, background, text } = settings;
  return {
    ...blankSlide,
    ...text,
    id: `${PSEUDO_ID_PREFIXES.pad}${key}_${bridgeId}_${number}`,
    slideType: 'media',
    mediaType: 'audio',
    title: `${PAD_PURPOSE_COPY[purpose].title} ${key}`,
    presenterNotes,
    isPseudo: true,
    padPurpose: purpose,

    fileId: file.fileId,
    accessType: 'stock',
    stock: true,
    mediaUrl: toFileUrl(file.localPath),
    thumbnailUrl: file.previewImagePath ? toFileUrl(file.previewImagePath) : null,
    extension: file.extension || 'mp3',

    loop: true,
    loopCrossfade: fadeSec,
    // A pad's two ends don't match.
    loopBlend: 'equal-power',
    frameDuration: seconds,
    volume,
    vocalGated: true,
    musicKey: key,

    imageFit: background?.fit ?? 'cover',
    backgroundColor: background?.color ?? null,
    audioBackdrop: backdrop,
    sharedBackgroundGroup: sharesBackground ? `bg_group_${bridgeId}` : null,
    transition,
  };
}
