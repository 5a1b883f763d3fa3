import type { SongMix } from '../../../../../shared/playback/song-on-air';
import type { ArrangementMix } from '../../../../../shared/songs/mix/channels';
import type { SongPackage } from '../../../../../shared/songs/package/manifest';
import type { Position } from '../../../../../shared/songs/plan/song-plan';
import type { ByteSource } from '../../../../../shared/stem-audio/byte-source';
import type { RoutingInForce } from '../../bus/channel-map';
import type { CountInBeat, CueAudition, LiveChange } from '../../players/song-controls';

/**
 * Plays one multitrack song: every stem of a mix on one clock, in an order of sections that may change while it sounds.
 * Plan seconds count from the order's first item; the count and the song's opening lead lie below 0.
 */
export interface SongEngine extends SongPads {
  /** Opens a song in place of the one before. Rejects with the reason; settles quietly when overtaken. */
  load(load: SongLoad): Promise<void>;
  /** Plays on from where the song rests; from its top, counted in over so many bars. */
  play(countInBars?: number): void;
  pause(): void;
  /** A pad that sounds is left. */
  seek(planSec: number): void;
  dispose(): void;

  readonly isPlaying: boolean;
  /** What is heard now. */
  readonly position: Position;
  /** The same, with the count and the opening lead below 0. */
  readonly heardPlanSec: number;
  /** Null while the song doesn't play. */
  readonly countInBeat: CountInBeat | null;
  readonly arrangement: readonly SongItem[];
  /** The length of the recording. */
  readonly recordingEndSec: number;

  /** Takes a new order. The music goes on; only where it holds what the order changes does it dip and play again. */
  setArrangement(items: readonly SongItem[]): void;
  /** Whether the music would go on into that order without a break. */
  joinsOn(items: readonly SongItem[]): boolean;
  /** How many items a new order can't change any more; one past the order's end once nothing can follow its last. */
  readonly fixedItemCount: number;

  readonly mix: SongMix;
  setMix(mix: ArrangementMix, how?: LiveChange): void;
  /** Opens the song again on its other mix, where it rests; nothing while it plays. Rejects with the reason. */
  switchMix(on: SongMix, open: OpenMember): Promise<void>;
  /** Semitones and per cent from the recording. */
  setKeyTempo(keyOffset: number, tempoPercent: number): void;
  setRouting(routing: RoutingInForce): void;
  setCueAudition(audition: CueAudition): void;
  /** Silences the song's click and calls while another song is counted in. */
  leaveCues(left: boolean): void;
}

/** The song's Talk pads. */
export interface SongPads {
  /** The file that holds a pad in the song's key; null plays none of the arrangement's own pads. */
  setPadFile(file: string | null): void;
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

export interface SongItem {
  readonly id: string;
  readonly sectionId: string;
  /** The song holds on a pad after it. */
  readonly padAfter?: boolean;
}

export interface SongLoad {
  readonly song: SongPackage;
  readonly items: readonly SongItem[];
  readonly mix: ArrangementMix;
  readonly on: SongMix;
  readonly open: OpenMember;
}

/** Answers the bytes of a file of the song's package. */
export type OpenMember = (file: string) => Promise<ByteSource>;
