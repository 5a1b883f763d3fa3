import type { PadEnvelope } from '../pads/envelope';
import type { LeadIn } from './passages/passage';
import type { RecordingFacts } from './recorded-song';

export interface ScheduleOptions extends RecordingFacts {
  /** Below 0 for a play from the top that opens with a lead. */
  readonly fromPlanSec: number;
  /** The plan's entry that a pad follows, and how the band falls into that. */
  readonly stopAfter?: number | null;
  readonly intoPad?: PadEnvelope | null;
  readonly leadIn?: LeadIn | null;
  /** The entry that the music came back into from a pad: nobody sang before it. */
  readonly ledBackInto?: number | null;
  /** The recording frame at the end of what the deck holds, to carry on from; else the music starts afresh. */
  readonly continuingFrom?: number | null;
  /** The sections before and after the playing one, as the deck's sound was scheduled. */
  readonly queuedAfter?: string | null;
  readonly queuedBefore?: string | null;
}
