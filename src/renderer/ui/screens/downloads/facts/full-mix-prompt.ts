/*
 * Turns the answer about removing a Full mix into a destructive confirm prompt, with the space it
 * frees.
 */
import { SONG_FULL_MIX_COPY } from '../../../../../shared/customer-copy/songs';
import type { FullMixRemovalAsk } from '../../../../../shared/ipc/songs';
import { formatFileSize } from '../../../../../shared/words/file-size';
import type { ConfirmPrompt } from '../../../window/tools/question';

/** Names the arrangements that fall back to the Simple mix. */
export function removeFullMixPrompt({ bytes, playSimple }: FullMixRemovalAsk): ConfirmPrompt {
  const { removeTitle, removeKeeps, removePlaysSimple, removeConfirm } = SONG_FULL_MIX_COPY;
  const frees = `Frees ${formatFileSize(bytes)}. ${removeKeeps}`;
  // With no arrangement in playSimple, the message ends after what is kept; otherwise a blank line
  // and the Simple mix sentence introduce the details.
  return {
    title: removeTitle,
    message: playSimple.length > 0 ? `${frees}\n\n${removePlaysSimple}` : frees,
    confirmText: removeConfirm,
    destructive: true,
    details: playSimple,
  };
}
