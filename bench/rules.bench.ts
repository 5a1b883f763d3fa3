import { legacyRows } from '../src/shared/legacy-slides/fixtures/legacy-rows';
import { lift } from '../src/shared/legacy-slides/lift';
import { project } from '../src/shared/legacy-slides/project';
import { toDoc } from '../src/shared/slides/document';
import { normalise } from '../src/shared/slides/normalise';
import { resolve } from '../src/shared/timing/slide-timing';

// A thousand stored slides read, normalised, timed and projected back, against their texts parsed and written by JSON.
const SLIDES = 1000;
const ROUNDS = 200;

const documents = legacyRows.map(({ row, mediaType }) => ({
  text: JSON.stringify(lift(row, row.group_config, mediaType)),
  mediaType,
}));
const stored = Array.from({ length: Math.ceil(SLIDES / documents.length) }, () => documents)
  .flat()
  .slice(0, SLIDES);

function rules(): void {
  for (const { text, mediaType } of stored) {
    const cells = project(normalise(toDoc(text)));
    resolve(
      {
        mediaType,
        isBackground: cells.slide_type === 'background',
        holdUntilAdvanced: cells.hold_until_advanced === 1,
        loopMedia: cells.loop_media === 1,
        frameDurationSeconds: cells.frame_duration_seconds,
        startTimeSeconds: cells.start_time_seconds,
        endTimeSeconds: cells.end_time_seconds,
        playbackRate: cells.playback_rate,
      },
      'playbackClock',
    );
  }
}

function json(): void {
  for (const { text } of stored) JSON.stringify(JSON.parse(text));
}

function timed(run: () => void): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

// In turns, so that a busy machine slows both alike.
const rounds = Array.from({ length: ROUNDS }, () => ({ rules: timed(rules), json: timed(json) }));
const median = (name: 'rules' | 'json') =>
  rounds.map((round) => round[name]).sort((a, b) => a - b)[ROUNDS / 2] ?? Number.NaN;

console.log(`${SLIDES} slides: rules ${median('rules').toFixed(2)} ms, JSON ${median('json').toFixed(2)} ms`);
console.log(`rules ratio ${(median('rules') / median('json')).toFixed(2)}`);
