import { type VersionRefusal, versionRefusal } from '../../../shared/playlists/included-playlists';
import { isObject, type JsonRecord, nonEmptyString, recordOf } from '../../../shared/values/json';
import { PLATFORM } from '../../../shared/version/feature-versions';
import { isFollowableMediaLink } from '../../utils/media-link';

/** A playlist that the brand includes, for every customer to find ready. */
export interface IncludedPlaylist {
  readonly defaultId: string;
  readonly name: string;
  readonly data: Readonly<JsonRecord>;
}

export type EntryRefusal = 'malformed' | 'missing-id' | 'missing-slides' | VersionRefusal | 'user-file-refs';

/** What the brand publishes, in its order; null when it isn't a document that this version reads. */
export function includedEntries(document: unknown): readonly unknown[] | null {
  const { version, playlists } = recordOf(document);
  return version === 1 && Array.isArray(playlists) ? playlists : null;
}

/** The playlist that an entry holds, or why this version doesn't install it. */
export function readEntry(entry: unknown, appVersion: string): IncludedPlaylist | EntryRefusal {
  if (!isObject(entry)) return 'malformed';
  const { default_id: defaultId, name, data } = entry;
  if (!nonEmptyString(defaultId)) return 'missing-id';
  if (!isObject(data) || !Array.isArray(data.slides)) return 'missing-slides';
  const refusal = versionRefusal(entry, PLATFORM, appVersion);
  if (refusal) return refusal;
  if (containsUnfetchableUserFileRef(data)) return 'user-file-refs';
  return { defaultId, name: typeof name === 'string' ? name : '', data };
}

/** The playlist that the document offers this version under an id; null when it no longer does. */
export function includedEntry(document: unknown, defaultId: string, appVersion: string): IncludedPlaylist | null {
  const offered = (includedEntries(document) ?? []).map((entry) => readEntry(entry, appVersion));
  return offered.flatMap((entry) => (typeof entry === 'string' ? [] : entry)).find(isCalled(defaultId)) ?? null;
}

const isCalled = (id: string) => (entry: IncludedPlaylist) => entry.defaultId === id;

/**
 * Whether a playlist names a customer's own file that nobody else can have. A picture may be linked: its preview shows until
 * the playlist is downloaded.
 */
function containsUnfetchableUserFileRef(value: unknown): boolean {
  if (Array.isArray(value)) return value.some(containsUnfetchableUserFileRef);
  if (!isObject(value)) return false;
  const { type, media_type: mediaType, url, preview_url: previewUrl } = value;
  const isLinked = mediaType === 'image' && isFollowableMediaLink(url) && isFollowableMediaLink(previewUrl);
  return (type === 'user_file' && !isLinked) || Object.values(value).some(containsUnfetchableUserFileRef);
}
