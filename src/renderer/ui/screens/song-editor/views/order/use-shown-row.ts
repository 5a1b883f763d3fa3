import type { ShownRow } from '../../facts/preview/shown-page';
import { usePreview } from '../editor-context';

/** What the preview shows, as the two lists mark it. It is told many times a second while the song plays. */
export function useShownRow(): ShownRow | null {
  const sectionId = usePreview(({ shown }) => shown?.sectionId ?? null);
  const itemId = usePreview(({ shown }) => shown?.itemId ?? null);
  const isOnPad = usePreview(({ shown }) => shown?.isOnPad ?? false);
  const from = usePreview(({ shown, pick }) => (shown?.isPinned && pick ? pick.from : 'arrangement'));
  return sectionId === null ? null : { from, sectionId, itemId, isOnPad };
}
