import type { DownloadedFile } from '../../../../../shared/files/file-row';
import type { SongArrangements } from '../../../../../shared/ipc/songs';
import { counted } from '../../../../../shared/words/counted';
import { formatFileSize } from '../../../../../shared/words/file-size';
import { lastUsedWords } from '../../../../../shared/words/last-used-words';
import { bytesOf, type HeldItem, lastUsedAt } from './held-item';

/** "3 files - 12.4 MB · Key: G · Last used yesterday"; `now` is in Unix seconds. */
export function itemLine(item: HeldItem, now: number): string {
  const { files, musicKey } = item;
  const size = formatFileSize(bytesOf(files));
  const usedAt = lastUsedAt(item);
  return [
    files.length === 1 ? size : `${counted(files.length, 'file')} - ${size}`,
    ...(musicKey ? [`Key: ${musicKey}`] : []),
    ...(usedAt === null ? [] : [lastUsedWords(usedAt, now)]),
  ].join(' · ');
}

/** "2 arrangements · Last used yesterday", and the name of the arrangement that was used, as its customer wrote it. */
export function arrangementsLine(
  { arrangements }: Pick<SongArrangements, 'arrangements'>,
  usedAt: number | null,
  now: number,
): { readonly words: string; readonly name: string | null } {
  const [latest] = arrangements;
  const count = counted(arrangements.length, 'arrangement');
  if (!latest || latest.lastUsedAt === null) return { words: count, name: null };
  return { words: `${count} · ${usedAt === null ? 'Last used' : lastUsedWords(usedAt, now)}`, name: latest.name };
}

/** How much of the disk the files take. */
export const storageLine = (files: readonly DownloadedFile[]): string =>
  files.length === 0
    ? 'No files downloaded'
    : `${counted(files.length, 'file')} - ${formatFileSize(bytesOf(files))} used`;
