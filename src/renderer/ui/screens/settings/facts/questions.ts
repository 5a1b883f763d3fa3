/*
 * Words the confirmations for clearing the cache, clearing sent events, downloading everything
 * again and following a new choice of song downloads. The first two are fixed; the others are
 * built from counts and sizes given by the caller. Nothing is carried out here: each result is a
 * `ConfirmPrompt`, and acting on the answer is up to whoever shows it.
 */
import { CLEAR_CACHE_COPY } from '../../../../../shared/customer-copy/files';
import { REMOVE_FULL_MIXES_COPY } from '../../../../../shared/customer-copy/songs';
import type { StoreDownloadSummary } from '../../../../../shared/ipc/settings';
import type { SongDownloadsOffer } from '../../../../../shared/ipc/songs';
import type { SongDownloads } from '../../../../../shared/settings/song-downloads';
import { counted } from '../../../../../shared/words/counted';
import { formatFileSize } from '../../../../../shared/words/file-size';
import type { ConfirmPrompt } from '../../../window/tools/question';

export const CLEAR_CACHE_QUESTION: ConfirmPrompt = {
  title: 'Clear download cache?',
  message: CLEAR_CACHE_COPY.confirmBody,
  confirmText: 'Clear cache',
  destructive: true,
};

/**
 * A constant, as it names no amount: it reads the same for one event as for hundreds.
 */
export const CLEAR_SENT_QUESTION: ConfirmPrompt = {
  title: 'Clear sent playback events?',
  message: 'Removes the log of events that have already been reported to the server.',
  confirmText: 'Clear events',
  destructive: true,
};

/** Without a summary it can't say how much there is. */
export const redownloadQuestion = (
  summary: Pick<StoreDownloadSummary, 'total' | 'totalBytes'> | null,
): ConfirmPrompt => ({
  title: 'Download everything again?',
  message:
    'Everything else is downloaded one file at a time and is only replaced once its new copy has arrived, so your existing files keep playing. If a file cannot be downloaded, the rest are left exactly as they are. Your own imported media is not affected.',
  note: summary
    ? `${counted(summary.total, 'file')} on this device, ${formatFileSize(summary.totalBytes)} in total.`
    : undefined,
  confirmText: 'Download again',
  destructive: false,
});

/** After another choice of song downloads: whether the songs already here are to follow it. */
export function songDownloadsQuestion(to: SongDownloads, { songs: count, bytes }: SongDownloadsOffer): ConfirmPrompt {
  const songs = counted(count, 'song');
  // Null at zero bytes, so that no message speaks of a size of nothing. The question for 'light'
  // then says "Frees space from", and the other one drops the size together with its comma.
  const size = bytes > 0 ? `about ${formatFileSize(bytes)}` : null;
  // 'light' leads to an offer to remove what is here, any other choice to an offer to download
  // more. The removal isn't marked destructive, unlike the two prompts that clear something.
  if (to === 'light') {
    return {
      title: REMOVE_FULL_MIXES_COPY.question,
      message: `Frees ${size ?? 'space'} from ${songs}. Songs you've switched to the full mixer keep theirs.`,
      confirmText: 'Remove',
      cancelText: 'Keep them',
      destructive: false,
    };
  }
  return {
    title: 'Download the full mixer for your songs?',
    message: `${songs} already downloaded${size ? `, ${size}` : ''}. They download in the background, and each song plays as it is until its download finishes.`,
    confirmText: 'Download',
    cancelText: 'Not now',
    destructive: false,
  };
}
