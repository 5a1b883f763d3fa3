import { pagesOf } from '../manifest';
import type { Line, Song } from '../score';

/** Words on the screen, for a while. */
export interface Card {
  readonly lines: readonly string[];
  /** Seconds of the recording. */
  readonly from: number;
  readonly to: number;
}

const EARLY_SEC = 0.7;
const LATE_SEC = 0.9;

/** The title until somebody sings, then page after page. */
export function cardsOf({ score, sections, secondOf }: Song): Card[] {
  const pages = sections.flatMap(({ lines }) =>
    pagesOf(lines).map((page) => page.flatMap((at): readonly Line[] => lines.slice(at, at + 1))),
  );
  const sung = pages.map((page) => ({
    lines: page.map(({ text }) => text),
    from: secondOf(page[0]?.start ?? 0) - EARLY_SEC,
    to: secondOf(Math.max(...page.map(({ end }) => end))) + LATE_SEC,
  }));
  const title = { lines: [score.title, score.writers.join(', ')], from: 0.5, to: (sung[0]?.from ?? 5) - 0.5 };
  const cards = [title, ...sung].filter(({ from, to }) => to > from);
  return cards.map((card, at) => ({ ...card, to: Math.min(card.to, cards[at + 1]?.from ?? card.to) }));
}
