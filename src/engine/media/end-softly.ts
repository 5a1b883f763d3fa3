import { type AudioClock, fadeLeadSec, SOFT_EDGE_SEC, silence } from './fade-to';

/**
 * Takes a sound away and then calls `silent`, which may pause or take apart what made it: in mid-sound that would click.
 * Answers what calls it off; the level stays down.
 */
export function endSoftly(clock: AudioClock, gain: AudioParam, silent: () => void): () => void {
  silence(clock, gain);
  const endSec = SOFT_EDGE_SEC + fadeLeadSec(clock);
  const endsAt = clock.currentTime + endSec;
  let waiting = setTimeout(() => endOnce(50), endSec * 1000);

  /** On a busy computer, the audio thread may be behind; a device that has gone never gets there. */
  function endOnce(looksLeft: number) {
    if (clock.state === 'running' && clock.currentTime < endsAt && looksLeft > 0) {
      waiting = setTimeout(() => endOnce(looksLeft - 1), 5);
      return;
    }
    silent();
  }

  return () => clearTimeout(waiting);
}
