import { pieceLevel, type StemPiece } from '../pieces/stem-piece';
import { type Planes, silence } from '../planes';
import type { CueEvent, CueSound, CueSounds } from './cue-event';

/** The click and the calls, each one channel as long as the band's piece. */
export type CuePlanes = readonly [click: Planes, calls: Planes];

export function silentCuePlanes({ count }: Pick<StemPiece, 'count'>): CuePlanes {
  const frames = Math.max(0, count);
  return [silence(1, frames), silence(1, frames)];
}

/** What sounds of the events, sorted by time, while the band plays its piece from `fromPlanSec` on. */
export function renderCues(
  events: readonly CueEvent[],
  fromPlanSec: number,
  band: StemPiece,
  sounds: CueSounds,
  tempoRate: number,
): CuePlanes {
  const planes = silentCuePlanes(band);
  const [[click], [calls]] = planes;
  if (!click || !calls) return planes;
  const { sampleRate } = sounds;
  const firstFrame = Math.round(fromPlanSec * sampleRate);
  const endPlanSec = fromPlanSec + band.count / sampleRate;
  for (const { planSec, sound } of events) {
    if (planSec >= endPlanSec) break;
    const at = Math.round(planSec * sampleRate) - firstFrame;
    addStretched('click' in sound ? click : calls, samplesOf(sound, sounds), at, tempoRate);
  }
  followBand(band, [click, calls]);
  return planes;
}

function samplesOf(sound: CueSound, { clickHigh, clickLow, words }: CueSounds): Float32Array | undefined {
  if ('word' in sound) return words.get(sound.word);
  return sound.click === 'high' ? clickHigh : clickLow;
}

/** The deck reads the planes at `stretch` times their speed, which gives the sound its own length and pitch again. */
function addStretched(plane: Float32Array, samples: Float32Array | undefined, at: number, stretch: number) {
  if (!samples) return;
  const end = Math.min(plane.length, at + Math.ceil(samples.length * stretch));
  for (let frame = Math.max(0, at); frame < end; frame += 1) {
    const place = (frame - at) / stretch;
    const whole = Math.floor(place);
    const level = samples[whole] ?? 0;
    plane[frame] = (plane[frame] ?? 0) + level + ((samples[whole + 1] ?? 0) - level) * (place - whole);
  }
}

/** The cues rise and fall with the music; over silence they are full, so that a count is heard before the band. */
function followBand(band: StemPiece, planes: Planes) {
  if (band.kind !== 'fade' && band.kind !== 'ramp' && band.kind !== 'shaped') return;
  const lastFrame = Math.max(1, band.count - 1);
  for (let frame = 0; frame < band.count; frame += 1) {
    const level = pieceLevel(band, frame / lastFrame);
    for (const plane of planes) plane[frame] = (plane[frame] ?? 0) * level;
  }
}
