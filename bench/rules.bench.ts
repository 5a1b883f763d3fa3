/*
 * Lifts a set of sample rows to slide documents once, outside the measured part, and keeps them as
 * JSON text with their media type. Both functions then walk the same thousand texts: one takes
 * each through the slide rules, the other only parses it and writes it again.
 */
import { usualRows } from '../src/main/db/testing/previous-release';
import { toDoc } from '../src/shared/slides/document';
import { lift } from '../src/shared/slides/legacy/lift';
import { project } from '../src/shared/slides/legacy/project';
import { normalise } from '../src/shared/slides/normalise';
import { resolve } from '../src/shared/timing/slide-timing';
import { compare } from './compare';

// A thousand stored slides read, normalised, timed and projected back, against their texts parsed and written by JSON.
const SLIDES = 1000;

const documents = usualRows.map(({ row, mediaType }) => ({
  text: JSON.stringify(lift(row, row.group_config, mediaType)),
  mediaType,
}));
/**
 * Repeats the samples until they suffice and cuts off the rest: 30 samples would be taken 34
 * times, and the 1020 cut to 1000.
 */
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

compare('rules', rules, json);
