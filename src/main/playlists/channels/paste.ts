/*
 * Reads a paste request, has the clipboard write the slide, then goes through the files that it
 * still waits for, one after another, and gathers the ids that the queue took on.
 */
import type { PasteAnswer } from '../../../shared/ipc/playlists';
import { reasonOf } from '../../../shared/log';
import { numberOrNull, recordOf } from '../../../shared/values/json';
import { idOf } from '../../utils/read-id';
import { readOptions } from './arguments';
import type { PlaylistChannelPorts, QueuedFiles, SlideFileReference } from './ports';

/** Pastes a slide, and asks for the files that it lacks here: one that can't be asked for leaves the slide pasted. */
export async function pasteSlide(
  { clipboard, queue, log }: Pick<PlaylistChannelPorts, 'clipboard' | 'queue' | 'log'>,
  raw: unknown,
): Promise<PasteAnswer> {
  const { targetPlaylistId, clipboardSlide, position, options } = recordOf(raw);
  const playlistId = idOf(targetPlaylistId);
  const { serviceRole } = readOptions(options);
  // This stays outside the try below: an unknown playlist or an unreadable slide must fail the
  // request before any file is asked for.
  const pasted = clipboard.pasteSlide(playlistId, clipboardSlide, numberOrNull(position), { serviceRole });

  // A reference of another type, such as user_file, is answered as nothing queued.
  async function ask(reference: SlideFileReference): Promise<QueuedFiles> {
    const { type } = reference.fileRef;
    if (type === 'store') return queue.queueStoreRefs(playlistId, [reference]);
    return type === 'stock' ? queue.queueStockRefs(playlistId, [reference]) : { queued: 0, fileIds: [] };
  }

  // Two slides can wait for the same file. It is asked for once for each, but named once in the
  // answer.
  const fileIds = new Set<string>();
  for (const reference of pasted.pending) {
    // Caught for each reference, so that one failure doesn't keep the later files from being asked
    // for.
    try {
      for (const fileId of (await ask(reference)).fileIds) fileIds.add(fileId);
    } catch (failure) {
      log.warn('playlists.paste.queue-failed', { reason: reasonOf(failure) });
    }
  }
  return { slide: pasted.slide, needsDownload: pasted.needsDownload, fileIds: [...fileIds] };
}
