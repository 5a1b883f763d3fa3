import { mediaRect, type Size } from './media-rect';
import { createStageElement } from './stage-styles';

/** Shows the church's licence number on a slide that has just become current. */
export interface LicenceLabel {
  /** Replaces a label that is still up; none shows without a text. */
  show(text: string | null): void;
  remove(): void;
}

/** How long the label is up, its fades included; a song's credits keep the same time. */
export const CCLI_TOTAL_MS = 4000;
const CCLI_FADE_IN_MS = 300;
export const CCLI_FADE_OUT_MS = 1000;

/** Under the logo that store pictures carry: its centre, and the gap below it, as shares of the picture. */
const LOGO_CENTRE = 0.12;
const BOTTOM_GAP = 0.005;

/** Opacity over the label's time. */
const SHOWING: Keyframe[] = [
  { opacity: 0, easing: 'ease' },
  { opacity: 1, offset: CCLI_FADE_IN_MS / CCLI_TOTAL_MS },
  { opacity: 1, offset: 1 - CCLI_FADE_OUT_MS / CCLI_TOTAL_MS, easing: 'ease' },
  { opacity: 0 },
];

/** `naturalSize` is that of the picture on screen, null while there is none. */
export function createLicenceLabel(stageElement: HTMLElement, naturalSize: () => Size | null): LicenceLabel {
  let label: HTMLElement | null = null;
  let showing: Animation | null = null;
  // Reports the stage's present size too, before the label is first drawn.
  const stageSize = new ResizeObserver(() => {
    const stage = { width: stageElement.clientWidth, height: stageElement.clientHeight };
    if (label && stage.width > 0 && stage.height > 0) Object.assign(label.style, labelStyle(stage, naturalSize()));
  });

  function remove() {
    stageSize.disconnect();
    showing?.cancel();
    label?.remove();
    label = null;
  }

  return {
    show(text) {
      remove();
      if (!text) return;
      label = createStageElement(stageElement.ownerDocument, 'qx-ccli');
      label.textContent = text;
      stageElement.append(label);
      stageSize.observe(stageElement);
      showing = label.animate(SHOWING, CCLI_TOTAL_MS);
      showing.onfinish = remove;
    },
    remove,
  };
}

/** The label's size and place on the picture, whichever way that is fitted to the stage. */
export function labelStyle(stage: Size, natural: Size | null) {
  const picture = mediaRect(stage, natural);
  const fontPx = Math.max(10, Math.min(26, stage.width * 0.0115));
  return {
    fontSize: `${fontPx.toFixed(1)}px`,
    left: px(picture.left + picture.width * LOGO_CENTRE),
    bottom: px(picture.bottom + picture.height * BOTTOM_GAP),
    padding: `${px(fontPx * 0.6)} ${px(fontPx * 0.85)}`,
    // No further than the picture's left edge.
    maxWidth: px(picture.width * LOGO_CENTRE * 2),
  };
}

function px(length: number): string {
  return `${Math.round(length)}px`;
}
