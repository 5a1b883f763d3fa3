/*
 * Resolves the background of the song being edited, and turns it into a caption, a download state
 * and a CSS value. The edit's own background is resolved against the song as it was opened, and
 * the other hooks work from that result: its file id leads to the file's row and the download
 * queue, its look to the poster and fill.
 */
import { useMemo } from 'react';
import { type ShownBackground, shownBackground } from '../../../../../../shared/slides/look/song-background';
import { wordsOf } from '../../../../../../shared/words/wording';
import { useBackgroundLook } from '../../../../kit/stills/use-stills';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { lastCompletionOfFiles } from '../../../../window/downloads/queue/selectors';
import { useFileRow } from '../../../../window/downloads/use-file-row';
import { useSpell } from '../../../../window/spelling/spelling';
import { arrivalOf, backgroundCaption, looksOf } from '../../facts/background';
import { useEdit, useEditor } from '../editor-context';

/** What the edit shows behind its words. */
export function useShownBackground(): ShownBackground {
  const { opening } = useEditor();
  const background = useEdit((edit) => edit.background);
  return useMemo(() => shownBackground({ background }, opening.song), [background, opening]);
}

export function useBackgroundCaption(): string {
  const { opening } = useEditor();
  const shown = useShownBackground();
  // Null when the background has no file row, and the caption is then made without file facts.
  const file = useFileRow(shown.fileId)?.file ?? null;
  const spell = useSpell();
  const caption = backgroundCaption(looksOf(opening.song, opening.standardColour), shown, file);
  return caption.map((part) => ('copy' in part ? spell(part.copy) : wordsOf(part))).join(' · ');
}

/**
 * Both fields are null when the queue has no arrival for the file.
 */
export const useArrival = ({ fileId }: ShownBackground) => ({
  icon: useDownloadQueue((queue) => arrivalOf(queue, fileId)?.icon ?? null),
  words: useDownloadQueue((queue) => arrivalOf(queue, fileId)?.words ?? null),
});

/** Changes whenever the background's file has just landed. */
export const useLanding = ({ fileId }: ShownBackground): number =>
  useDownloadQueue((queue) => (fileId ? lastCompletionOfFiles(queue, [fileId]) : 0));

/** As the style of what it fills. */
export function useGround(shown: ShownBackground): string {
  const { posterUrl, fill } = useBackgroundLook(shown);
  const colour = fill ?? 'var(--surface-stage)';
  // The colour comes last because CSS takes a colour only in the final background layer, and it
  // shows until the poster has loaded. JSON.stringify quotes the address, so brackets or quotes in
  // it can't end url() early.
  return posterUrl ? `url(${JSON.stringify(posterUrl)}) center / cover no-repeat, ${colour}` : colour;
}
