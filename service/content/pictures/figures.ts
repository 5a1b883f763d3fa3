/// <reference path="../../assets.d.ts" />
import drawing from './films/figures.svg?raw';

/** A figure's outline, 400 high, and how far the next one stands. */
interface Figure {
  readonly outline: string;
  readonly advance: number;
}

/** The figures of a clock by their signs. */
export const FIGURES: Readonly<Record<string, Figure>> = Object.fromEntries(
  [...drawing.matchAll(/<path\b[^>]*>/g)].map(([path]) => {
    const read = (name: string) => new RegExp(`\\s${name}="([^"]*)"`).exec(path)?.[1] ?? '';
    const sign = read('id') === 'colon' ? ':' : read('id').slice(1);
    return [sign, { outline: read('d'), advance: Number(read('data-advance')) }];
  }),
);

/** Lays a time over a drawing, in its middle. */
export function withFigures(still: string, time: string): string {
  let x = 0;
  const paths = [...time].map((sign) => {
    const { outline, advance } = FIGURES[sign] ?? { outline: '', advance: 0 };
    x += advance;
    return `<path fill="#fff" transform="translate(${x - advance})" d="${outline}"/>`;
  });
  const group = `<g transform="translate(${(1920 - x) / 2} 733)">${paths.join('')}</g>`;
  return still.replace(/<\/svg>\s*$/, `${group}</svg>`);
}
