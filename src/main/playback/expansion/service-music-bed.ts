import { mediaUrlFor } from '../../../shared/files/media-address';
import { fileIdFor } from '../../../shared/files/stock-files';
import type { Log } from '../../../shared/log';
import type { PackageBed, StoredGroupBackground } from '../../../shared/playback/prepared-slide';
import { filterItems, type ServiceMusicFeedItem } from '../../../shared/service-music/package-tracks';
import {
  artworkImage,
  FEATURE_NAME,
  isRecognisedPool,
  normaliseSelection,
  packageLabel,
  SOURCE_POOL,
} from '../../../shared/service-music/selection';
import { DEFAULT_CROSSFADE_SECONDS, DEFAULT_POOL_VOLUME } from '../../../shared/slides/slideshow/defaults';
import { isPackageBedConfig } from '../../../shared/slides/slideshow/settings';
import { numberOrNull } from '../../../shared/values/json';

/** A slideshow's bed as its row stores it. */
export type StoredBed = NonNullable<StoredGroupBackground['audio']>;

/** The bed of a service-music package, with the tracks that are here now; null for any other bed. */
export type ResolvePackageBed = (bed: StoredBed) => PackageBed | null;

export interface PackageTrackPorts {
  readonly feedItems: () => readonly ServiceMusicFeedItem[];
  readonly filesOf: (fileIds: readonly string[]) => ReadonlyMap<string, { readonly status: string | null }>;
}

/** The tracks of a package that are on this computer, in the order of the feed: the windows shuffle them. */
export function packageTracks(selection: unknown, { feedItems, filesOf }: PackageTrackPorts): PackageBed['tracks'] {
  const items = filterItems(feedItems(), selection);
  const files = filesOf(items.map(({ id }) => fileIdFor(id)));
  return items
    .filter(({ id }) => files.get(fileIdFor(id))?.status === 'completed')
    .map(({ id, key }) => ({ id, url: mediaUrlFor(fileIdFor(id)), key: key ?? null }));
}

export interface ServiceMusicBedPorts extends PackageTrackPorts {
  readonly log: Log;
}

export function createServiceMusicBed(ports: ServiceMusicBedPorts): ResolvePackageBed {
  return (bed) => {
    if (!isPackageBedConfig(bed)) return null;
    const played = {
      source: SOURCE_POOL,
      mediaUrl: null,
      volume: numberOrNull(bed.volume) ?? DEFAULT_POOL_VOLUME,
      crossfadeSeconds: numberOrNull(bed.crossfade_seconds) ?? DEFAULT_CROSSFADE_SECONDS,
    } as const;
    const { pool } = bed;
    if (!isRecognisedPool(bed)) {
      // A newer version's package: silence, rather than music that nobody chose.
      ports.log.warn('playback.service-music.selection-unrecognised', { selection: pool ?? null });
      return { ...played, pool: null, tracks: [], title: FEATURE_NAME, artworkImage: null };
    }
    return {
      ...played,
      pool: normaliseSelection(pool),
      tracks: packageTracks(pool, ports),
      title: packageLabel(pool),
      artworkImage: artworkImage(pool),
    };
  };
}
