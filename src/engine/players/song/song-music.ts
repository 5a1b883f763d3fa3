import type { SongOrder, StripItem } from '../../../shared/playback/song-on-air';
import type { LyricSource } from '../../lyrics/lyric-scene';
import type { LiveChange, SongControls } from '../../song/song-controls';
import type { SongEngine } from '../../song/transport/song-engine';
import type { PlayerAbilities } from '../protocol';
import type { SongPlay } from './song-play';

/** A song's music: heard by the room, or only counted along in a window that nobody hears. */
export interface SongMusic {
  readonly source: SongSource;
  /** What only one of the two can do. */
  readonly abilities: Pick<PlayerAbilities, 'setRateTrim'> | Required<HeardAbilities>;
  readonly controls: MusicControls;
  /** Settles once the song can play, or can't: then with a sentence for the operator. */
  open(): Promise<string | null>;
  /** Plays on from where the song rests; from its top, counted in. Settles once it does, or has been paused meanwhile. */
  play(countInBars: number): Promise<void>;
  pause(): void;
  seek(planSec: number): void;
  /** The play is another now. */
  follow(play: SongPlay, how?: LiveChange): void;
  /** Goes back to the slide's own order after a Save; answers the order that plays now. */
  takeOwnOrder(items: readonly StripItem[]): SongOrder;
  close(): void;
}

type HeardAbilities = Pick<PlayerAbilities, 'levelFader' | 'setPlacement' | 'setRouting'>;

/** The controls that are the music's own affair. */
export type MusicControls = Pick<
  SongControls,
  'tapStrip' | 'tapPad' | 'setOrder' | 'setPad' | 'releasePad' | 'leaveCues' | 'setCueAudition' | 'pad' | 'lock' | 'mix'
>;

/** What a song's words, its time and its count are read from. */
export type SongSource = LyricSource & Pick<SongEngine, 'arrangement' | 'isPlaying' | 'heardPlanSec' | 'countInBeat'>;

/** What the music says by itself. */
export interface MusicListener {
  ended(): void;
  /** It can't play any more; the sentence is for the operator. */
  failed(sentence: string): void;
}
