/*
 * Runs randomly generated legacy rows through `lift`, `liftWhole`, `project` and `projectWhole`
 * and expects each content column to come back. `anyRow` draws its columns independently of each
 * other, odd values included, while `writtenRow` yields narrower, more regular slides and
 * slideshows. Two properties lift a row and compare it through `expectRoundTrip`. The third starts
 * from a lifted slideshow, applies slot patches one after another, and projects and lifts again
 * after each accepted change.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { recordOf } from '../../values/json';
import { applyPatch } from '../apply-patch';
import { validate } from '../validate';
import { canonicalLegacy, LEGACY_CONTENT_COLUMNS, type LegacyColumn, sameCell } from './columns';
import { LiftResidueError, lift, liftWhole } from './lift';
import { project, projectWhole } from './project';

type Row = Record<string, unknown>;

const text = fc.constantFrom('', 'f1', '#102030', 'Hallelujah', 'none', '__proto__', 'é\u2028"');
/**
 * The fixed numbers are ones that are easily lost on the way through text: JSON writes -0 as 0,
 * 1e21 is printed with an exponent, and 5e-324 is the smallest positive double.
 */
const number = fc.oneof(
  fc.constantFrom(0, -0, 1, 0.2, 4, 8, 30, 1e21, 5e-324),
  fc.double({ noNaN: true, noDefaultInfinity: true }),
);
/**
 * Numbers as text cells. JavaScript's `Number` reads ' 2 ' as 2, '1e3' as 1000 and '0x10' as 16,
 * but also ' ' as 0, so blank texts are here to show up a conversion that invents a zero.
 */
const spelled = fc.constantFrom('', ' ', '0', '1', '1.50', ' 2 ', '1e3', 'abc', '0x10', 'Infinity');
const flag = fc.constantFrom(0, 1, null, true, false, '0', '1', '', 2);
const fit = fc.constantFrom('contain', 'cover', 'fill', '', null);
/**
 * An entry without a weight counts as 1, so four draws in six are numbers, one is a text and one
 * is null.
 */
const level = fc.oneof({ weight: 4, arbitrary: number }, { weight: 1, arbitrary: spelled }, fc.constant(null));
const words = fc.oneof(text, fc.constant(null));

/**
 * The flat member names and the document's own `rotation`, `backdrop` and `bed` can meet in one
 * record, and each may be missing. `later` holds arbitrary JSON under a name that no slot has.
 */
const settings = fc.record(
  {
    each_seconds: fc.oneof(number, spelled, fc.constant(null)),
    crossfade_seconds: level,
    end_mode: fc.constantFrom('once', 'loop', 'timed', '', 5),
    total_seconds: level,
    background: fc.oneof(
      fc.constantFrom(null, 'x', {}),
      fc.record(
        {
          visual: fc.record(
            { type: fc.constantFrom('none', 'image', 'video', 'color', 'pdf'), file_id: words, color: words, fit },
            { requiredKeys: ['type'] },
          ),
          audio: fc.record(
            {
              source: fc.constantFrom('stock_pool', 'pool', null),
              file_id: words,
              pool: fc.constantFrom(null, {}, { theme: 'all', piano: true }),
              crossfade_seconds: level,
              volume: level,
            },
            { requiredKeys: [] },
          ),
        },
        { requiredKeys: [] },
      ),
    ),
    text: fc.oneof(fc.constantFrom(null, {}), fc.record({ text_content: words, text_font_size: level })),
    rotation: fc.constantFrom({ each_seconds: 5, crossfade_seconds: 0, end_mode: 'loop' }, null),
    backdrop: fc.constantFrom(null, { kind: 'image', file_id: 'f2' }, { kind: 'color', color: '#000000' }),
    bed: fc.constantFrom(null, { source: 'file', file_id: 'f3' }),
    later: fc.jsonValue(),
  },
  { requiredKeys: [] },
);

/**
 * The first two do not parse and the next three parse to something other than a record. The last
 * two own a member whose name a careless lookup would also find on `Object.prototype`.
 */
const oddJson = fc.constantFrom('', '{', 'null', '[]', '5', '{"__proto__":{"each_seconds":1}}', '{"constructor":1}');
const groupConfig = fc.oneof(
  { weight: 3, arbitrary: settings.map((config) => JSON.stringify(config)) },
  { weight: 1, arbitrary: oddJson },
  { weight: 1, arbitrary: fc.constant(null) },
);

const textCells = {
  text_content: words,
  text_font_size: level,
  text_font_color: words,
  text_font_family: words,
  text_alignment: words,
  text_vertical_alignment: words,
};

/**
 * The `Record<LegacyColumn, …>` type makes the compiler demand a generator for every legacy
 * column. Among the types of `audio_background_type`, 'toString' would be found in a plain object
 * used as a lookup table, and 7 is not a text at all.
 */
const cells: Record<LegacyColumn, fc.Arbitrary<unknown>> = {
  slide_type: fc.constantFrom('media', 'background', 'group', 'song', null, ''),
  file_id: fc.constantFrom('f1', '', null),
  image_fit: fit,
  background_color: fc.constantFrom('#000000', '', null),
  loop_crossfade_seconds: level,
  group_config: groupConfig,
  volume: level,
  playback_rate: fc.oneof(fc.constantFrom(1, 1, 1, null), level),
  key_offset: level,
  music_key: words,
  split_track_enabled: flag,
  split_track_left_volume: level,
  split_track_right_volume: level,
  audio_background_type: fc.constantFrom(
    ...['image', 'video', 'color', 'service_music', 'pool', 'stock_pool', 'file', 'none', '', null, 'toString', 7],
  ),
  audio_background_id: words,
  audio_background_image_fit: fit,
  ...textCells,
  start_time_seconds: level,
  end_time_seconds: level,
  frame_duration_seconds: level,
  hold_until_advanced: flag,
  loop_media: flag,
};

const mediaType = fc.constantFrom('audio', 'video', 'image', 'pdf', null);
/**
 * No key is required, so a cell can be absent as well as null, and `later` adds a column beyond
 * the legacy ones.
 */
const anyRow = fc.record({ group_id: words, later: fc.jsonValue(), ...cells }, { requiredKeys: [] });

const amount = fc.oneof(number, fc.constant(null));
/**
 * JSON turns a number that is not finite into null, so settings and patches draw their numbers
 * from here.
 */
const finite = number.filter((value) => Number.isFinite(value));
const setFlag = fc.constantFrom(0, 1, null);
const usualCells = {
  image_fit: fit,
  loop_crossfade_seconds: amount,
  volume: amount,
  playback_rate: amount,
  key_offset: amount,
  music_key: words,
  split_track_enabled: setFlag,
  split_track_left_volume: amount,
  split_track_right_volume: amount,
  audio_background_image_fit: fit,
  ...textCells,
  frame_duration_seconds: amount,
  hold_until_advanced: setFlag,
  loop_media: setFlag,
  group_id: words,
};

const writtenSlide = fc
  .record({
    ...usualCells,
    type: fc.constantFrom('audio', 'video', 'image', null),
    file_id: fc.constantFrom('f1', '', null),
    background_color: fc.constantFrom('#000000', '', null),
    audio_background_type: cells.audio_background_type,
    audio_background_id: words,
    start_time_seconds: amount,
    end_time_seconds: amount,
  })
  .map(({ type, ...row }): { row: Row; type: unknown } => {
    // The colour decides the kind of row: '#000000' gives a 'background' slide, while '' and null
    // give 'media'. `type` is split off because it is no cell of the row; `lift` takes it as a
    // separate argument.
    const isMedia = row.background_color !== '#000000';
    return { row: { ...row, slide_type: isMedia ? 'media' : 'background', group_config: null }, type };
  });

/**
 * The three empty forms differ once stringified: null stays null, '' stays an empty text, and
 * undefined drops the member from the JSON altogether.
 */
const step = fc.oneof({ weight: 4, arbitrary: finite }, fc.constantFrom(null, '', undefined));

/** Settings as the writers left them: any key order, leftovers of removed parts, values that readers fill in. */
const writtenSettings = fc
  .record({
    each_seconds: step,
    crossfade_seconds: step,
    end_mode: fc.constantFrom('once', 'loop', 'timed'),
    total_seconds: step,
    background: fc.record({
      visual: fc.oneof(
        fc.constantFrom(undefined, null, {}),
        fc.record(
          { type: fc.constantFrom('image', 'video', 'color'), file_id: words, fit },
          { requiredKeys: ['type'] },
        ),
        fc.record({ type: fc.constantFrom('none', null), file_id: words, color: words, fit }),
      ),
      audio: fc.oneof(
        fc.constantFrom(undefined, null, {}),
        fc.record(
          {
            source: fc.constant('stock_pool'),
            file_id: fc.constant(null),
            pool: fc.constantFrom({ theme: 'all' }, { christmas: true, theme: 'x' }),
            volume: fc.option(finite),
            crossfade_seconds: fc.option(finite),
          },
          { requiredKeys: ['source', 'pool'] },
        ),
        fc.record(
          {
            source: fc.constant('file'),
            file_id: fc.constantFrom('f2', '', null),
            volume: fc.option(finite),
            pool: fc.constant({ theme: 'left over' }),
            crossfade_seconds: finite,
          },
          { requiredKeys: ['file_id'] },
        ),
      ),
    }),
    text: fc.constantFrom(
      undefined,
      { text_content: '' },
      { text_font_size: 4 },
      { text_font_size: 4, text_content: 'Hi' },
    ),
  })
  .chain((config) => {
    const { background } = config;
    // The record has exactly six members, so a minimum length of 6 keeps them all and only
    // shuffles their order. The other branch, one draw in nine, gives a background alone,
    // everything but the background, or an empty record.
    return fc.oneof(
      { weight: 8, arbitrary: fc.shuffledSubarray(Object.entries(config), { minLength: 6 }) },
      fc.constantFrom(Object.entries({ background }), Object.entries({ ...config, background: undefined }), []),
    );
  })
  .map((entries) => JSON.stringify(Object.fromEntries(entries)));

/**
 * Names no `background_color`, `audio_background_type` or `audio_background_id`, so those cells
 * are absent. One `group_config` in nine is null, empty or text that does not parse.
 */
const writtenSlideshow: fc.Arbitrary<Row> = fc.record({
  ...usualCells,
  slide_type: fc.constant('group'),
  file_id: fc.constantFrom('f1', '', null),
  group_config: fc.oneof({ weight: 8, arbitrary: writtenSettings }, fc.constantFrom(null, '', '{')),
  start_time_seconds: amount,
  end_time_seconds: amount,
});

const writtenRow = fc.oneof(
  writtenSlide,
  writtenSlideshow.map((row) => ({ row, type: null })),
);

const backdrop = fc.constantFrom<unknown>(
  null,
  { kind: 'image', file_id: 'f4', fit: null },
  { kind: 'image', file_id: 'f4', fit: 'cover' },
  { kind: 'video', file_id: 'f5', fit: 'fill', seam_crossfade_seconds: 0 },
  { kind: 'color', color: '#123456', file_id: null, fit: null },
);
const rotation = fc.record({
  each_seconds: finite,
  crossfade_seconds: finite,
  end_mode: fc.constantFrom('once', 'loop', 'timed'),
  total_seconds: fc.option(finite),
});
/**
 * Keys are slot paths, and a patch may hold a slot together with a path below it, such as
 * 'visual.backdrop' as null beside 'visual.backdrop.fit'. Combinations that leave no valid
 * document are expected; the property that uses the patches skips them.
 */
const slotPatch = fc.record(
  {
    'visual.rotation': rotation,
    'visual.rotation.each_seconds': finite,
    'visual.backdrop': backdrop,
    'visual.backdrop.fit': fc.constantFrom('contain', 'cover', null),
    'audio.background': fc.constantFrom<unknown>(
      null,
      { source: 'file', file_id: 'f6' },
      { source: 'file', file_id: 'f6', volume: 0.5, seam_crossfade_seconds: 2 },
      { source: 'pool', pool: { theme: 'all', piano: false, christmas: false } },
      { source: 'pool', pool: { theme: 'x' }, volume: 1, seam_crossfade_seconds: 0 },
    ),
    'audio.background.volume': finite,
    text: fc.constantFrom<unknown>(null, { text_content: 'Hello', text_font_size: 64 }, { text_content: '' }),
    timing: fc.constantFrom<unknown>(null, { policy: 'rotation' }, { policy: 'hold', seconds: 12 }),
    'timing.rate': finite,
  },
  { requiredKeys: [] },
);

/** Compares as an import does: what comes back from the stored text against the row's own cells. */
function expectRoundTrip(row: Row, doc: unknown): void {
  // The document goes through JSON text first, so anything that lives only in memory, such as an
  // undefined member, cannot help the comparison.
  const back = projectWhole(JSON.stringify(doc));
  const own = canonicalLegacy(row);
  const differing = LEGACY_CONTENT_COLUMNS.filter((column) => {
    const [want, given] = [own[column], back[column]];
    // A text that spells a number may come back as that number; a blank one has to stay a text.
    const isBlank = typeof want === 'string' && want.trim() === '';
    // A wanted '1.50' is left to `sameCell`, but a wanted ' ' must come back as exactly ' '; a 0
    // or null in its place counts as a difference.
    return isBlank ? given !== want : !sameCell(given, want);
  });
  // Comparing triples with an empty list makes a failure print each differing column with its
  // wanted and its given value.
  expect(differing.map((column) => [column, own[column], back[column]])).toEqual([]);
}

/** A slideshow's settings as its slots alone give them. */
function ownSettings(doc: Row): unknown {
  // With `legacy` set to null, nothing carried can shape the projected text. `String` turns a null
  // cell into 'null', which parses back to null.
  return JSON.parse(String(project({ ...doc, legacy: null }).group_config));
}

function tryLift(row: Row, type: unknown): unknown {
  try {
    return lift(row, row.group_config, type);
  } catch (failure) {
    // Only a `LiftResidueError` counts as a row that cannot be lifted. Any other error fails this
    // expectation and with it the property.
    expect(failure).toBeInstanceOf(LiftResidueError);
    return null;
  }
}

const numRuns = 1_000;

describe('lift and project', () => {
  it('give back every row there can be, and set nothing apart of one that lifts', () => {
    let lifted = 0;
    fc.assert(
      fc.property(anyRow, mediaType, (row, type) => {
        // `liftWhole` has to take every row, even one that `lift` refuses. Where `lift` succeeds
        // both must give the same document; where it throws, the difference must show in
        // `set_apart`.
        const whole = liftWhole(row, row.group_config, type);
        expectRoundTrip(row, whole);
        const doc = tryLift(row, type);
        if (doc) lifted += 1;
        if (doc) expect(whole).toEqual(doc);
        else expect(whole).toHaveProperty('set_apart');
      }),
      { numRuns },
    );
    // Guards against a property that passes without testing much: more than 50 of the 1,000 rows
    // must lift, or the branch that compares the two documents has hardly run.
    expect(lifted).toBeGreaterThan(numRuns / 20);
  });

  it('take every row that the previous release wrote, but for the spelling of a slideshow', () => {
    fc.assert(
      fc.property(writtenRow, ({ row, type }) => {
        const doc = liftWhole(row, row.group_config, type);
        expectRoundTrip(row, doc);
        // For a written row only `group_config` may be set apart. The names of other columns found
        // there appear in the failure.
        expect(Object.keys(recordOf(doc.set_apart)).filter((column) => column !== 'group_config')).toEqual([]);
      }),
      { numRuns },
    );
  });

  it('take a slideshow back after any change of its slots', () => {
    fc.assert(
      fc.property(writtenSlideshow, fc.array(slotPatch, { minLength: 1, maxLength: 4 }), (row, patches) => {
        let doc = liftWhole(row, row.group_config, null);
        for (const patch of patches) {
          const changed = applyPatch(doc, patch);
          // A change that leaves no valid document is refused and the slide stays as it was.
          if (!validate(changed).ok) continue;
          doc = changed;
          const cells = project(doc);
          // This calls `lift` and not `liftWhole` on purpose: cells projected from a valid
          // document must lift with nothing set apart, so a `LiftResidueError` thrown here fails
          // the property.
          const again = lift(cells, cells.group_config, null);
          expectRoundTrip(cells, again);
          // What is carried never hides what the slots say.
          expect(ownSettings(again)).toEqual(ownSettings(doc));
        }
      }),
      { numRuns },
    );
  });
});
