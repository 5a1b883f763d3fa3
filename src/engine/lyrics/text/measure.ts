import { createStageElement } from '../../stack/stage-styles';

/** Measures what is to be drawn, in sizes of its own letters: the faces of the layer are as wide at every size. */
export interface Measure {
  /** The widths of all elements, by one layout of the page. */
  widths(elements: readonly HTMLElement[]): number[];
}

const PROBE_PX = 100;

/** The probe lies in the layer, so that it has the layer's face. */
export function createMeasure(layer: HTMLElement): Measure {
  const probe = createStageElement(layer.ownerDocument, 'qx-lyric-probe');
  probe.style.fontSize = `${PROBE_PX}px`;
  probe.ariaHidden = 'true';
  layer.append(probe);

  return {
    widths(elements) {
      probe.replaceChildren(...elements);
      const widths = elements.map(({ offsetWidth }) => offsetWidth / PROBE_PX);
      probe.replaceChildren();
      return widths;
    },
  };
}

/** A size that is a share of the stage's height, or less: with it, `widthEm` fits into that share of the stage's width. */
export function fittedSize(heightShare: number, widthEm: number, widthShare: number): string {
  const largest = `${(100 * heightShare).toFixed(3)}cqh`;
  return widthEm > 0 ? `min(${largest}, ${((100 * widthShare) / widthEm).toFixed(3)}cqw)` : largest;
}
