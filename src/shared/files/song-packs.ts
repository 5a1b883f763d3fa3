import { textOrNull } from '../values/json';

/**
 * A song's files in the store, told apart by their names alone: the Standard pack is the song with its Simple mix, the
 * Full pack the stems behind its Full mix.
 */
export interface SongPacks<File> {
  readonly standard: File | null;
  readonly full: File | null;
  /** Every file that is no zip. */
  readonly others: readonly File[];
  /** Zips that are neither of the two packs. */
  readonly strays: readonly File[];
}

export type SongPackKind = 'standard' | 'full';

/** The media types that the packs are stored under. */
export const SONG_PACKAGE_MEDIA_TYPE = 'multitrack';
export const SONG_STEMS_MEDIA_TYPE = 'multitrack-stems';

/** A file as the store lists it, unread. */
export interface PackCandidate {
  readonly filename?: unknown;
  readonly extension?: unknown;
}

export function selectSongPacks<File extends PackCandidate>(files: readonly File[]): SongPacks<File> {
  const zips = files.filter(isZip);
  const first = (kind: SongPackKind) => zips.find(({ filename }) => songPackKindOf(filename) === kind) ?? null;
  const standard = first('standard');
  const full = first('full');
  return {
    standard,
    full,
    others: files.filter((file) => !isZip(file)),
    strays: zips.filter((file) => file !== standard && file !== full),
  };
}

/** What a download of the item takes: a song's package stands for its video and all else. */
export function songFilesToDownload<File extends PackCandidate>(files: readonly File[]): readonly File[] {
  const { standard, others } = selectSongPacks(files);
  return standard ? [standard] : others;
}

export function songPackMediaType(filename: unknown): string | null {
  const kind = songPackKindOf(filename);
  return kind && { standard: SONG_PACKAGE_MEDIA_TYPE, full: SONG_STEMS_MEDIA_TYPE }[kind];
}

export function songPackKindOf(filename: unknown): SongPackKind | null {
  const name = nameOf(filename);
  if (name.endsWith('-standard.zip')) return 'standard';
  return name.endsWith('-full.zip') ? 'full' : null;
}

/** What a pack is called beside its song's title, in place of the file's name. */
export const songPackMixName = (kind: SongPackKind): string => (kind === 'standard' ? 'Simple mix' : 'Full mix');

/** The store's own word for the extension wins over the name, also when it is empty. */
function isZip({ filename, extension }: PackCandidate): boolean {
  return typeof extension === 'string' ? extension.toLowerCase() === 'zip' : nameOf(filename).endsWith('.zip');
}

function nameOf(filename: unknown): string {
  return (textOrNull(filename) ?? '').toLowerCase();
}
