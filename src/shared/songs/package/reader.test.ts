/*
 * Pins down what reading a manifest gives back: the package itself, a package with warnings, or a
 * refusal with its issues. Most cases alter a sound fixture in one or two fields, so an issue can
 * be traced to its change. The refusals follow the reader's own order: text that is no JSON, then
 * a wrong root or version, then the rules. The second suite covers the refusal as a log line.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from './fixtures/full-band';
import { pianoVersion } from './fixtures/piano-version';
import { sixEightSong } from './fixtures/six-eight';
import { withValues } from './fixtures/with-values';
import { describeRefusal, parse } from './reader';

const text = JSON.stringify(fullBandSong);

describe('a manifest', () => {
  it.each([fullBandSong, pianoVersion, sixEightSong])('of "$title" is read as it stands', (song) => {
    expect(parse(JSON.stringify(song))).toEqual({ ok: true, pkg: song, errors: [], warnings: [] });
  });

  it('that was parsed already comes back itself', () => {
    const reading = parse(fullBandSong);
    // toBe compares identity, so a reader that copied the parsed value would fail here.
    expect(reading.ok && reading.pkg).toBe(fullBandSong);
  });

  it('is accepted with warnings', () => {
    const doubtful = withValues(fullBandSong, { 'cues.voice.unassignedRegions': 1 });
    expect(parse(doubtful)).toMatchObject({ ok: true, pkg: doubtful, errors: [], warnings: [{}] });
  });

  it('that breaks a single rule is refused, with the warnings beside it', () => {
    const broken = withValues(fullBandSong, { key: 'H', 'cues.voice.unassignedRegions': 1 });
    expect(parse(broken)).toEqual({
      ok: false,
      errors: [{ field: 'key', message: expect.any(String) }],
      warnings: [expect.anything()],
    });
  });

  // The texts are empty, cut off before the closing brace, and led by a byte order mark, which
  // JSON.parse does not skip.
  it.each(['', text.slice(0, -1), `\uFEFF${text}`])('that is no JSON is refused (%#)', (broken) => {
    const reading = parse(broken);
    expect(reading).toEqual({
      ok: false,
      errors: [{ field: '', message: expect.stringMatching(/^not JSON: ./) }],
      warnings: [],
    });
  });

  // These objects lack nearly every field, yet one issue comes back, because the version check
  // returns before the schema is consulted. The text "1" fails since versions are compared
  // strictly.
  it.each<[json: unknown, field: string, message: string]>([
    ['[]', '', 'a song package is a JSON object'],
    ['"song"', '', 'a song package is a JSON object'],
    [undefined, '', 'a song package is a JSON object'],
    ['{}', 'schemaVersion', 'required'],
    ['{"schemaVersion": 2}', 'schemaVersion', 'unknown schemaVersion 2 (this build reads 1)'],
    ['{"schemaVersion": "1"}', 'schemaVersion', 'unknown schemaVersion "1" (this build reads 1)'],
    ['{"schemaVersion": null}', 'schemaVersion', 'unknown schemaVersion null (this build reads 1)'],
  ])('%j is refused before its shape is read', (json, field, message) => {
    expect(parse(json)).toEqual({ ok: false, errors: [{ field, message }], warnings: [] });
  });

  it('nested deeper than the stack is refused, not thrown at', () => {
    const depths = `${'['.repeat(200_000)}${']'.repeat(200_000)}`;
    // The pattern swaps a field's value up to the next comma, so it suits plain values that hold
    // no comma themselves.
    const nested = (field: string) => parse(text.replace(new RegExp(`"${field}":[^,]+`), `"${field}":${depths}`));
    expect([nested('schemaVersion').ok, nested('lyricVariant').ok, nested('title').ok]).toEqual([false, false, false]);
  });
});

describe('a refusal in one line', () => {
  // The line breaks in each message must come out as single spaces, or a refusal would spill over
  // several log lines.
  const issues = Array.from({ length: 7 }, (_, i) => ({ field: i === 0 ? '' : `f${i}`, message: `bad\n\n ${i}` }));

  it('names the package and what is wrong', () => {
    expect(describeRefusal('?', parse('{"schemaVersion": 2}'))).toBe(
      'song-package refused id=? errors=1 — schemaVersion: unknown schemaVersion 2 (this build reads 1)',
    );
  });

  it('spells out five issues, or as many as asked', () => {
    const five = 'song-package refused id=a errors=7 — <root>: bad 0; f1: bad 1; f2: bad 2; f3: bad 3; f4: bad 4';
    expect(describeRefusal('a', { errors: issues })).toBe(`${five} (+2 more)`);
    // A limit of 0 is falsy and falls back to five.
    expect(describeRefusal('a', { errors: issues }, 0)).toBe(`${five} (+2 more)`);
    expect(describeRefusal('a', { errors: issues }, 7)).toBe(`${five}; f5: bad 5; f6: bad 6`);
  });
});
