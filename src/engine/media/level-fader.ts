import { clampLevel } from '../../shared/values/clamp-level';
import { type AudioClock, fadeTo, SOFT_EDGE_SEC } from './fade-to';

/**
 * The way to a player's level. What the slider sets and what a crossfade does have a gain each: neither undoes the other,
 * and a slider moved in the middle of a crossfade is heard at once.
 */
export interface LevelFader {
  /** What was last set, whatever a crossfade makes of it. */
  level(): number;
  setLevel(level: number): void;
  /** Brings the sound in (1) or takes it away (0), as `fadeTo` of a gain does; at once without a length. */
  fadeTo(share: number, seconds: number, delaySec?: number): void;
}

/** A fader with its two gains, for whatever a player sounds through. */
export interface SoundFader extends LevelFader {
  readonly input: AudioNode;
  readonly output: GainNode;
}

/**
 * `isSounding` says whether anything can be heard now: only that takes the moment in which a level changes without a
 * click. What is set in silence is there when the sound begins.
 */
export function createLevelFader(
  context: BaseAudioContext & AudioClock,
  { level: initialLevel, isSounding }: { readonly level: number; isSounding(): boolean },
): SoundFader {
  let level = clampLevel(initialLevel);
  const levelGain = new GainNode(context, { gain: level });
  const shareGain = new GainNode(context);
  levelGain.connect(shareGain);
  const edgeSec = () => (isSounding() ? SOFT_EDGE_SEC : 0);

  return {
    input: levelGain,
    output: shareGain,
    level: () => level,
    setLevel(next) {
      // The session repeats it with every state.
      if (clampLevel(next) === level) return;
      level = clampLevel(next);
      fadeTo(context, levelGain.gain, level, edgeSec());
    },
    fadeTo(share, seconds, delaySec) {
      fadeTo(context, shareGain.gain, share, Math.max(seconds, edgeSec()), delaySec);
    },
  };
}
