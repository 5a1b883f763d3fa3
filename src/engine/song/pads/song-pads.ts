/** A song's Talk pads, as the operator has them. */
export interface SongPads {
  /** The file that holds a pad in the song's key; null plays none of the arrangement's own pads. */
  setPadFile(file: string | null): void;
  /** By how many semitones pad files are moved, to be in the key that the song has now. */
  transposePads(semitones: number): void;
  setTalkPadLevel(level: number): void;
  /** Whether the song may hold on a pad after its last item. */
  setEndHold(allowed: boolean): void;
  /** Asks for a pad after an item, or takes the next one back. */
  setPad(itemId: string | null, file: string | null): void;
  /** Leads from the pad that the song holds on into the next item. */
  releasePad(): void;
  readonly isHoldingPad: boolean;
  /** The next pad was asked for; the arrangement doesn't place it. */
  readonly isPadAsked: boolean;
  /** The item that the next pad follows, or that the song holds after. */
  readonly padAfterItemId: string | null;
  /** The item that a pad asked for now would follow; null when it is too late for one. */
  padTarget(): string | null;
  /** How much of the song would have gone by since the music stopped; null while it doesn't hold. */
  readonly padHeldSec: number | null;
  readonly playedPadAfterIds: readonly string[];
  /** The way back from the last pad, in plan seconds. */
  readonly padReturn: { readonly fromSec: number; readonly toSec: number } | null;
}
