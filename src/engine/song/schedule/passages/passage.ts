import type { PadEnvelope } from '../../pads/envelope';
import type { StemPiece, StemStep } from '../../pieces/stem-piece';
import type { Tail } from '../../pieces/vocal-edits';

/** An item of the plan, in frames of the recording. */
export interface Item {
  readonly section: string;
  readonly start: number;
  /** Its bar line. */
  readonly end: number;
}

/** An item as far as it is still to be played. */
export interface Passage {
  readonly item: Item;
  /** The recording frame it is played from. */
  readonly cursor: number;
  /** The place of that frame in the lists. */
  readonly at: number;
  /** Nothing sounds before it. */
  readonly fadeIn: boolean;
}

/** How the music comes back from a pad. */
export interface LeadIn {
  readonly rise: PadEnvelope;
  /** How long it has been rising already, in recording seconds, when it carries on from what the deck holds. */
  readonly begunSec: number;
  /** It plays the recording's own way into the next item, not the end of the held one. */
  readonly recordedRun: boolean;
}

/** What a passage adds to the song, as long for the band as for the vocals. */
export interface PassageParts {
  readonly band: readonly StemPiece[];
  readonly vocals: readonly StemPiece[];
  /** Held notes that sound on, also over what follows. */
  readonly tails: readonly Tail[];
  /** Where the item itself has been played to. */
  readonly bodyEnd: number;
  /** The recording frame that the next item goes on from; null where the schedule ends. */
  readonly goesOnFrom: number | null;
  readonly ringOut: readonly StemStep[];
}
