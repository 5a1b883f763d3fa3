/*
 * Turns the stored look and sound of a slideshow into addresses that can be played. Visual and bed
 * are resolved apart, so losing one leaves the other in place. Both look their files up in the
 * same way, and a file that can't be played is logged and dropped. What was stored is still
 * reported, so a caller can tell a lost background from none.
 */
import { toFileUrl } from '../../../../shared/files/file-url';
import { shownMediaName } from '../../../../shared/files/names/media-title';
import { productName } from '../../../../shared/files/names/product-name';
import type { Log } from '../../../../shared/log';
import { noGroupVisual } from '../../../../shared/playback/blank-slide';
import type {
  GroupBackground,
  GroupBed,
  GroupVisual,
  StoredGroupBackground,
} from '../../../../shared/playback/prepared-slide';
import { presetName } from '../../../../shared/slides/look/colour-presets';
import { nonEmptyString, numberOrNull } from '../../../../shared/values/json';
import { type HeldFile, type KeptCopy, playedFrom } from '../../prepare/files';
import type { ResolvePackageBed, StoredBed } from '../service-music-bed';

/** What a slideshow plays over, resolved to the files on this computer. */
export interface ResolvedBackground {
  readonly background: GroupBackground | null;
  /** Whether the operator gave the slideshow one, also where its files are gone. */
  readonly configured: boolean;
}

export interface BackgroundPorts {
  readonly fileOf: (fileId: string) => HeldFile | null;
  readonly keptCopy: KeptCopy;
  readonly packageBed: ResolvePackageBed;
  readonly log: Log;
}

/**
 * Tracks of a package are not among these ids; the package resolver looks those up itself. An id
 * used for both visual and bed comes twice.
 */
export function backgroundFileIds(stored: StoredGroupBackground | null): string[] {
  return [stored?.visual?.file_id, stored?.audio?.file_id].filter(nonEmptyString);
}

export function resolveBackground(stored: StoredGroupBackground | null, ports: BackgroundPorts): ResolvedBackground {
  const visual = resolveVisual(stored?.visual ?? null, ports);
  const audio = stored?.audio ? resolveBed(stored.audio, ports) : null;
  const hasVisual = stored?.visual ? stored.visual.type !== 'none' : false;
  // A package bed counts even with no tracks, since it resolves to an object. An image whose file
  // is gone, with no bed, gives a null background but stays configured.
  const hasBed = audio !== null || nonEmptyString(stored?.audio?.file_id);
  return {
    background: visual.type === 'none' && !audio ? null : { visual, audio },
    configured: hasVisual || hasBed,
  };
}

function resolveVisual(visual: StoredGroupBackground['visual'], ports: BackgroundPorts): GroupVisual {
  if (visual?.type === 'color' && visual.color) {
    return { ...noGroupVisual, type: 'color', color: visual.color, title: presetName(visual.color) };
  }
  // A colour without a value also ends here, without a warning.
  if (visual?.type !== 'image' && visual?.type !== 'video') return noGroupVisual;
  const file = usable(visual.file_id, ports);
  if (!file) {
    ports.log.warn('playback.slideshow.background-visual-unavailable', { kind: visual.type, fileId: visual.file_id });
    return noGroupVisual;
  }
  return {
    type: visual.type,
    fileId: file.fileId,
    mediaUrl: file.mediaUrl,
    color: null,
    fit: visual.fit,
    loopCrossfade: visual.loop_crossfade_seconds ?? 0,
    title: file.title ?? (visual.type === 'image' ? 'Image' : 'Video'),
    thumbnailUrl: file.thumbnailUrl,
  };
}

function resolveBed(bed: StoredBed, ports: BackgroundPorts): GroupBed | null {
  // The package goes first: an unrecognised one still answers with a silent bed, so no file is
  // tried in its place.
  const fromPackage = ports.packageBed(bed);
  if (fromPackage) return fromPackage;
  const { file_id: fileId } = bed;
  if (!nonEmptyString(fileId)) return null;
  const file = usable(fileId, ports);
  if (!file) {
    ports.log.warn('playback.slideshow.background-audio-unavailable', { fileId });
    return null;
  }
  // Only a missing number takes the default, so a stored volume of 0 stays silent.
  return {
    fileId,
    mediaUrl: file.mediaUrl,
    title: file.title,
    volume: numberOrNull(bed.volume) ?? 1,
    crossfadeSeconds: numberOrNull(bed.crossfade_seconds) ?? 0,
    key: file.key,
  };
}

/** A file whose bytes are here. */
function usable(fileId: string | null, { fileOf, keptCopy }: BackgroundPorts) {
  const file = fileId ? fileOf(fileId) : null;
  // A file record alone is not enough: without an address to play from, the file counts as absent.
  const mediaUrl = file && playedFrom(file, keptCopy);
  if (!mediaUrl) return null;
  return {
    fileId: file.fileId,
    mediaUrl,
    title: productName(file) ?? shownMediaName(file.customTitle, file.filename),
    thumbnailUrl: file.previewImagePath ? toFileUrl(file.previewImagePath) : null,
    key: file.stockKey || null,
  };
}
