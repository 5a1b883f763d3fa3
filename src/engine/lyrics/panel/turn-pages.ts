/** Where each page of a panel is seen, and how clearly. */
export type Places = ReadonlyMap<string, Place>;

interface Place {
  readonly element: HTMLElement;
  readonly top: number;
  readonly height: number;
  readonly opacity: number;
}

const TURN: KeyframeAnimationOptions = { duration: 720, easing: 'cubic-bezier(0.4, 0, 0.2, 1)' };

/** The pages as they are seen now, also in the middle of a turn. */
export function readPlaces(box: HTMLElement): Places {
  const { top: boxTop } = box.getBoundingClientRect();
  const pages = [...box.children].filter((child) => child instanceof HTMLElement);
  return new Map(
    pages.map((element) => {
      const { top, height } = element.getBoundingClientRect();
      const opacity = Number(getComputedStyle(element).opacity);
      return [element.dataset.page ?? '', { element, top: top - boxTop, height, opacity }];
    }),
  );
}

/** Moves a panel's new pages in from where they were; those that are gone leave through the top. */
export function turnPages(box: HTMLElement, before: Places): void {
  if (before.size === 0) return;
  const now = readPlaces(box);
  for (const [id, { element, top, opacity }] of now) {
    const old = before.get(id);
    const from = old ? { translate: `0 ${old.top - top}px`, opacity: old.opacity } : { opacity: 0 };
    element.animate([from, { translate: '0 0', opacity }], TURN);
  }
  for (const [id, { element, top, height, opacity }] of before) {
    if (now.has(id)) continue;
    Object.assign(element.style, { position: 'absolute', top: `${top}px` });
    box.append(element);
    const to = { translate: `0 ${-top - height}px`, opacity: 0 };
    element.animate([{ translate: '0 0', opacity }, to], { ...TURN, fill: 'forwards' }).onfinish = () =>
      element.remove();
  }
}
