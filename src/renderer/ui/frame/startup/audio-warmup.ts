/*
 * Plays a silent clip at startup and, if that is refused, again at a pointer, key or touch event.
 * The listeners go on before the startup attempt, so a refusal leaves them waiting. A success sets
 * isWarm, which takes them off and turns later attempts away. The clip is built in memory once and
 * kept as a data URL.
 */
import { type Log, reasonOf } from '../../../../shared/log';
import { platformOf } from './platform';

const GESTURES = ['pointerdown', 'keydown', 'touchstart'] as const;
const SAMPLES = 3200;
const HEADER_BYTES = 44;

/**
 * Opens the sound device early, by a clip of silence: on Windows the first sound of a service would lose its beginning. What
 * the window refuses to play before anybody has touched it is played at the first gesture.
 */
export function createAudioWarmup({
  log,
  target = window,
  createAudio = () => new Audio(),
  platform = platformOf(navigator.userAgent) ?? 'unknown',
}: {
  readonly log: Pick<Log, 'event' | 'warn'>;
  readonly target?: EventTarget;
  readonly createAudio?: () => HTMLAudioElement;
  readonly platform?: string;
}): { arm(): void; disarm(): void } {
  let isArmed = false;
  let isWarm = false;
  const onGesture = () => void attempt('gesture');

  async function attempt(trigger: 'startup' | 'gesture'): Promise<void> {
    if (isWarm) return;
    const audio = createAudio();
    audio.src = silentWavDataUrl();
    audio.volume = 1;
    audio.addEventListener('ended', () => audio.removeAttribute('src'));
    try {
      await audio.play();
    } catch (failure) {
      // A refusal at startup is ordinary and goes unlogged. After a failed gesture the listeners
      // stay on, so the next one tries again.
      if (trigger === 'gesture') {
        log.warn('shell.audio-warmup.failed', { trigger, platform, message: reasonOf(failure) });
      }
      return;
    }
    isWarm = true;
    disarm();
    log.event('shell.audio-warmup.ok', { trigger, previewCtx: 'none', platform });
  }

  function disarm(): void {
    isArmed = false;
    // Removal needs the same function and the same capture flag as arm() used; passive plays no
    // part in the match.
    for (const gesture of GESTURES) target.removeEventListener(gesture, onGesture, true);
  }

  return {
    arm() {
      if (isArmed || isWarm) return;
      isArmed = true;
      for (const gesture of GESTURES) target.addEventListener(gesture, onGesture, { capture: true, passive: true });
      void attempt('startup');
    },
    disarm,
  };
}

let silence = '';

/** 0.4 s of PCM, 16 bits, one channel, 8,000 Hz. */
export function silentWavDataUrl(): string {
  if (silence) return silence;
  const bytes = new Uint8Array(HEADER_BYTES + SAMPLES * 2);
  const view = new DataView(bytes.buffer);
  const word = (at: number, text: string) => bytes.set(new TextEncoder().encode(text), at);
  word(0, 'RIFF');
  // The size leaves out the first 8 bytes: 44 + 3,200 × 2 = 6,444 in all, so 6,436 is written. WAV
  // numbers are little-endian, hence true throughout.
  view.setUint32(4, bytes.length - 8, true);
  word(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, 8000, true);
  // Bytes per second: 8,000 samples of 2 bytes each.
  view.setUint32(28, 16_000, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  word(36, 'data');
  view.setUint32(40, SAMPLES * 2, true);
  silence = `data:audio/wav;base64,${btoa(String.fromCharCode(...bytes))}`;
  return silence;
}
