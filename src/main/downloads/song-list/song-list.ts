import { isCatalogueSong } from '../../../shared/files/access-type';
import type { SongListRow } from '../../../shared/ipc/catalogue';
import type { FileRow } from '../../db/schema';

/** A song of the store that is on this computer. */
export interface DownloadedSong {
  readonly productId: string;
  readonly title: string;
  /** Unix seconds, of its first file; null when none says. */
  readonly dateDownloaded: number | null;
}

type SongFile = Pick<FileRow, 'productId' | 'productTitle' | 'accessType' | 'status' | 'completedAt' | 'createdAt'>;

/** The songs that these files belong to, by title. */
export function downloadedSongs(files: readonly SongFile[]): DownloadedSong[] {
  const songs = new Map<string, DownloadedSong>();
  for (const { productId, productTitle, accessType, status, completedAt, createdAt } of files) {
    if (status !== 'completed' || !isCatalogueSong(accessType)) continue;
    const known = songs.get(productId);
    const dates = [known?.dateDownloaded, completedAt || createdAt].filter((date) => typeof date === 'number');
    songs.set(productId, {
      productId,
      title: known?.title ?? productTitle ?? '',
      dateDownloaded: dates.length > 0 ? Math.min(...dates) : null,
    });
  }
  return [...songs.values()].sort((a, b) => a.title.localeCompare(b.title) || a.productId.localeCompare(b.productId));
}

/** Every song that the store has, with the day on which it came to this computer. */
export function storeSongListCsv(rows: readonly Partial<SongListRow>[], downloaded: readonly DownloadedSong[]): string {
  const dates = new Map(downloaded.map(({ productId, dateDownloaded }) => [productId, dateDownloaded]));
  return csv([
    ['Product Title', 'Date Published', 'Date Downloaded'],
    ...rows.map(({ productId = '', title, datePublished }) => [
      title ?? '',
      formatSongListDate(datePublished),
      formatSongListDate(dates.get(productId)),
    ]),
  ]);
}

export function downloadsSongListCsv(downloaded: readonly DownloadedSong[]): string {
  return csv([
    ['Product Title', 'Date Downloaded'],
    ...downloaded.map(({ title, dateDownloaded }) => [title, formatSongListDate(dateDownloaded)]),
  ]);
}

/** The same on every computer, whatever its language. */
const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** A day as "5 Jun 2026", on this computer's clock; blank for a time that isn't known. */
export function formatSongListDate(seconds: number | null | undefined): string {
  if (!seconds) return '';
  const date = new Date(seconds * 1000);
  return `${date.getDate()} ${MONTHS[date.getMonth()]} ${date.getFullYear()}`;
}

const csv = (rows: readonly (readonly string[])[]): string =>
  rows.map((row) => row.map(csvCell).join(',')).join('\r\n');

const csvCell = (text: string): string => (/[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
