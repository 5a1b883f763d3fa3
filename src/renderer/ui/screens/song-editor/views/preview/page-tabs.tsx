/*
 * Shows which page of the current section the preview is on and lets the user move between pages
 * while it is paused. The notches and the two arrows share one check and one action, so they agree
 * on which pages can be reached. Where the preview stands is read from its state, and a press only
 * asks it for another page.
 */
import { IconButton } from '../../../../kit/controls/icon-button';
import { useSpell } from '../../../../window/spelling/spelling';
import { useEditor, usePreview } from '../editor-context';

/** The pages of the section shown, to leaf through while the song rests. */
export function PageTabs() {
  const { opening, preview } = useEditor();
  const isResting = usePreview(({ status }) => status === 'paused');
  const sectionId = usePreview(({ shown }) => shown?.sectionId ?? null);
  const itemId = usePreview(({ shown }) => shown?.itemId ?? null);
  const index = usePreview(({ shown }) => shown?.index ?? null);
  const count = usePreview(({ shown }) => shown?.count ?? 0);
  // Paging stays with the list that the pick came from; without a pick it counts as the order.
  const from = usePreview(({ pick }) => pick?.from ?? 'arrangement');
  const spell = useSpell();
  // With no pages one notch is still drawn, but it is disabled, since page 0 is not below a count
  // of 0.
  const pages = [...Array(Math.max(1, count)).keys()];
  const canGoTo = (page: number) => isResting && page >= 0 && page < count;
  // Does nothing while no section is shown.
  const goTo = (page: number) => sectionId && preview.showPage({ from, sectionId, itemId }, page);
  // On page 0 of 3, a step back gives -1 and is refused, while a step forward gives 1. An unknown
  // index gives -1 for both arrows, which disables them.
  const step = (by: number) => (index === null ? -1 : index + by);
  return (
    <>
      <div className="qx-page-notches">
        {pages.map((page) => (
          <button
            key={page}
            type="button"
            aria-label={`${spell('Page')} ${page + 1}`}
            aria-current={page === index || undefined}
            disabled={!canGoTo(page)}
            onClick={() => goTo(page)}
          />
        ))}
      </div>
      <div className="qx-page-line">
        <span className="qx-line">{opening.song.sections.find(({ id }) => id === sectionId)?.label}</span>
        <IconButton
          icon="chevron-left"
          label="Previous page"
          size="sm"
          disabled={!canGoTo(step(-1))}
          onClick={() => goTo(step(-1))}
        />
        <span>{index !== null && `${index + 1} ${spell('of')} ${count}`}</span>
        <IconButton
          icon="chevron-right"
          label="Next page"
          size="sm"
          className="qx-edge-end"
          disabled={!canGoTo(step(1))}
          onClick={() => goTo(step(1))}
        />
      </div>
    </>
  );
}
