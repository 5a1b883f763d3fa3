/*
 * Turns what is known of a file into short badges and draws them in a row. fileFactsFromRow evens
 * out a partial row, fileBadges picks from those facts what is worth showing, and FileBadgeRow
 * draws the list. keyAndLengthBadges makes a list of the same kind from a key and a length, so the
 * same row can draw it.
 */
import type { DownloadedFile } from '../../../../shared/files/file-row';
import { durationWords } from '../../../../shared/words/duration-words';
import { formatFileSize } from '../../../../shared/words/file-size';
import { keyLabel } from '../../../../shared/words/key-words';
import { Icon } from '../controls/icon';

/** A fact about a file: a glyph and a word. */
export interface Badge {
  readonly icon?: string;
  readonly value: string;
  /** In the brand's accent. */
  readonly accented?: boolean;
}

export interface FileFacts {
  readonly sizeBytes: number | null;
  readonly resolution: string | null;
  readonly durationSeconds: number | null;
  readonly durationFormatted: string | null;
  readonly mediaType: string;
}

export function fileFactsFromRow(
  row: Partial<
    Pick<DownloadedFile, 'file_size' | 'resolution' | 'duration_seconds' | 'duration_formatted' | 'media_type'>
  >,
): FileFacts {
  // A field that is absent and one that is null both come out as null, so fileBadges needn't tell
  // them apart. A row without a media type counts as a video, which lets its length be shown.
  return {
    sizeBytes: row.file_size ?? null,
    resolution: row.resolution ?? null,
    durationSeconds: row.duration_seconds ?? null,
    durationFormatted: row.duration_formatted ?? null,
    mediaType: row.media_type ?? 'video',
  };
}

/** Its size, its resolution, and of a film or a sound its length; what isn't known is left out. */
export function fileBadges({
  sizeBytes,
  resolution,
  durationSeconds,
  durationFormatted,
  mediaType,
}: FileFacts): readonly Badge[] {
  const lasts = mediaType === 'video' || mediaType === 'audio';
  // Ready words win over the seconds, which are used only where those words are null or empty.
  // Number(null) is 0, so an unknown length and a length of 0 both give false, and no clock is
  // drawn.
  const length = durationFormatted || (Number(durationSeconds) > 0 && durationWords(durationSeconds));
  // A size of 0 keeps its badge, for only null drops it; an empty resolution is dropped like a
  // missing one.
  return [
    ...(sizeBytes === null ? [] : [{ icon: 'cloud-arrow-down', value: formatFileSize(sizeBytes) }]),
    ...(resolution ? [{ icon: 'display', value: resolution }] : []),
    ...(lasts && length ? [{ icon: 'clock', value: length }] : []),
  ];
}

/** The key that an arrangement is played in, and how long it lasts. */
export function keyAndLengthBadges(key: string | null, offset: number, seconds: number | null): readonly Badge[] {
  const playedIn = keyLabel(key, offset);
  return [
    ...(playedIn ? [{ icon: 'music', value: playedIn }] : []),
    ...(Number(seconds) > 0 ? [{ icon: 'clock', value: durationWords(seconds) }] : []),
  ];
}

/**
 * Icon and value together make the React key, so one list must not hold the same pair twice.
 */
export function FileBadgeRow({ badges }: { readonly badges: readonly Badge[] }) {
  if (badges.length === 0) return null;
  return (
    <div className="qx-facts">
      {badges.map(({ icon, value, accented }) => (
        <span key={`${icon} ${value}`} className={accented ? 'qx-tone-info' : undefined}>
          {icon && <Icon name={icon} />}
          {value}
        </span>
      ))}
    </div>
  );
}
