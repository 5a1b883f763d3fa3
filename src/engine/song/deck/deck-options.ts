import type { DeckCommand, DeckOptions } from './deck-messages';
import { kernelTable } from './varispeed-kernel';

/** The options of a deck, with the kernel that reads its stems at the recorded speed. */
export function deckOptions(stems: Omit<DeckOptions, 'kernel'>): DeckOptions {
  return { ...stems, kernel: kernelFor(stems, 1) };
}

/** The command for another tempo or hold: at once, or from a frame of the output on. */
export function rateCommand(options: DeckOptions, rate: number, { heldBack = 0, fromFrame = 0 } = {}): DeckCommand {
  return { type: 'rate', rate, kernel: kernelFor(options, rate), heldBack, fromFrame };
}

function kernelFor({ sourceRate, outputRate }: Omit<DeckOptions, 'kernel'>, rate: number): Float32Array | null {
  const ratio = (sourceRate / outputRate) * rate;
  return ratio === 1 ? null : kernelTable(ratio);
}
