import { playbackFaultLine } from '../../../../shared/customer-copy/files';
import type { DownloadedFile } from '../../../../shared/files/file-row';
import { editionUrl } from '../../../../shared/files/file-url';
import type { PlaybackFault } from '../../../../shared/files/playback-fault';
import { showToast } from '../../window/toasts/toasts';
import { stills, type Trial } from './stills';

export type LocalFile = Pick<DownloadedFile, 'media_type' | 'local_path' | 'content_hash'> & {
  readonly file_id: string | null;
};

const TRIALS: Readonly<Record<string, Trial | undefined>> = { video: 'poster', audio: 'sound', image: 'picture' };

/**
 * Takes of a file what it came without: a poster, and the length by which its slide ends. To be asked for whatever comes
 * to this computer, and never by a list: scrolling past a hundred films would decode each. Answers what of it can't be
 * played here.
 */
export async function tryFile({
  file_id,
  media_type,
  local_path,
  content_hash,
}: LocalFile): Promise<PlaybackFault | null> {
  const trial = TRIALS[media_type ?? ''];
  const url = editionUrl(local_path, content_hash);
  return file_id && trial && url.startsWith('file:') ? stills.request(trial, file_id, url) : null;
}

/** A picture without a small one: until it has one, it is drawn itself. */
export const isItsOwnStill = ({
  media_type: type,
  preview_image_path: still,
  local_path: path,
}: Pick<DownloadedFile, 'media_type' | 'preview_image_path' | 'local_path'>): boolean =>
  type === 'image' && (still === null || still === path);

/** Tries what was just brought in, anew where it was here before, and names each file that won't play as it should. */
export async function tellWhatWontPlay(files: readonly DownloadedFile[]): Promise<void> {
  for (const { file_id } of files) stills.forget(file_id);
  const faults = await Promise.all(files.map(tryFile));
  const lines = files.flatMap(({ filename }, index) => {
    const line = playbackFaultLine(faults[index] ?? null);
    return line ? [`${filename}: ${line.charAt(0).toLowerCase()}${line.slice(1)}`] : [];
  });
  if (lines.length > 0) showToast('warning', lines.join('\n'), { raw: true, duration: 0 });
}
