import { fallingLevel, risingLevel } from '../../../shared/timing/equal-power';

/**
 * The level of the band's track on its way into a Talk pad or out of it, over recording seconds: a straight line in
 * decibels, with an end at silence that is too short to be heard as a fade.
 */
export type PadEnvelope =
  /** From full to `db` and silence within `sec`; the last `closeSec` of it close the sound. */
  | { readonly kind: 'down'; readonly sec: number; readonly db: number; readonly closeSec: number }
  /** From silence, over `openSec`, and `db` to full within `sec`. */
  | { readonly kind: 'up'; readonly sec: number; readonly db: number; readonly openSec: number };

/** How long the level changes; after that it stays. */
export function envelopeSec(envelope: PadEnvelope): number {
  return envelope.kind === 'down' ? envelope.sec : Math.max(envelope.sec, envelope.openSec);
}

/** The level so many recording seconds into the envelope. */
export function envelopeLevel(envelope: PadEnvelope, atSec: number): number {
  const { kind, sec, db } = envelope;
  const begun = atSec > 0;
  if (kind === 'down') {
    if (!begun) return 1;
    if (atSec >= sec) return 0;
    const closing = atSec - (sec - envelope.closeSec);
    return gainOf((db * atSec) / sec) * (closing > 0 ? fallingLevel(closing / envelope.closeSec) : 1);
  }
  if (!begun) return 0;
  const level = atSec < sec ? gainOf(db * (1 - atSec / sec)) : 1;
  return level * (atSec < envelope.openSec ? risingLevel(atSec / envelope.openSec) : 1);
}

function gainOf(db: number): number {
  return 10 ** (db / 20);
}
