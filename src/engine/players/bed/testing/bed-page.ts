/*
 * Opens beds inside the page for the tests that drive it from outside. `openBed` builds a player
 * on a fresh slot, prepares and preloads it but leaves the start to the test, and hands it back
 * with its output, its recorder and what it reports. The other helpers make tracks and measure
 * recordings.
 */
import type { BedTrackReport } from '../../../../shared/ipc/playback-reports';
import type { BedTrack } from '../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import { audioContext, openSlot } from '../../testing/slot';
import type { Bed } from '../bed';
import { createBedPlayer } from '../bed-player';

export { measureLevels } from '../../../testing/measure-levels';
export { clickOf, onDisk, wait } from '../../testing/slot';

/** A bed of the given tracks, prepared, with all that it tells. */
export async function openBed(tracks: readonly BedTrack[], changes: Partial<Bed> = {}) {
  const { context, log, output, record } = openSlot();
  // The test gets this same array, which goes on filling while the bed plays, so it should be read
  // after the waiting.
  const told: BedTrackReport[] = [];
  const player = createBedPlayer(
    context,
    { isPool: false, tracks, crossfadeSec: 1, level: 1, ...changes },
    { id: 'show', onBedTrack: (track) => told.push(track) },
  );
  await player.prepare(preparedSlide(), context);
  await player.preload();
  return {
    player,
    told,
    output,
    record,
    /** The bed's own lines of the given names, as `name fact fact`. */
    said: (facts: Readonly<Record<string, readonly string[]>>) =>
      log.lines.flatMap(({ name, payload }) => {
        // With `track-now` asked for `reason` and `id`, a line becomes `track-now start a`. Names
        // that were not asked for drop out, and a fact that the line lacks reads `undefined`.
        const event = name.replace('engine.bed.', '');
        return facts[event] ? [[event, ...facts[event].map((fact) => String(payload?.[fact]))].join(' ')] : [];
      }),
  };
}

export const track = (id: string, url: string): BedTrack => ({ id, url, key: `key of ${id}` });

/** The loudness (RMS) of each hundredth of a second. */
export function loudnessOf(samples: Float32Array): number[] {
  // At 48,000 samples a second a step is 480 samples; a rest shorter than one step is left out.
  const step = audioContext.sampleRate / 100;
  return Array.from({ length: Math.floor(samples.length / step) }, (_, at) => {
    const part = samples.subarray(at * step, (at + 1) * step);
    return Math.sqrt(part.reduce((sum, sample) => sum + sample * sample, 0) / part.length);
  });
}
