/*
 * Checks how the steps of an expansion are chosen, ordered and run over a list of slides, with
 * made-up steps in place of real ones. It also covers the filter that drops unplayable slides, and
 * the helpers that find the bridge-building step and write its request.
 */
import { expect, it } from 'vitest';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { connector, songSlide } from '../testing/slides';
import { createAvailabilityFilter, isSlidePlayable } from './availability';
import { buildExpansionChain, type ExpansionPlugin, expandPlaylist } from './chain';
import { asRuntimeBridge, connectorRequest, type RuntimeBridge, withoutSlideshowStep } from './runtime-bridge';

const step = (name: string, expand: ExpansionPlugin['expand'] = (slides) => slides): ExpansionPlugin => ({
  name,
  expand,
});
const registry = { first: () => step('first'), second: () => step('second'), third: () => step('third') };

// Each row holds the steps wanted, the defaults and the names that run. In the second, 'first' is
// asked for twice but made once, the name that the registry lacks is passed over, and the
// registry's order beats the order asked for.
it.each([
  [[], ['first', 'second'], ['first', 'second']],
  [['second', 'first', 'key-tempo-control'], ['first'], ['first', 'second']],
  [['third'], ['second', 'unknown'], ['second', 'third']],
  [[], [], []],
])('asked for %j over %j, runs %j', (wanted, defaults, names) => {
  expect(buildExpansionChain(wanted, registry, defaults).map(({ name }) => name)).toEqual(names);
});

it('leaves out a step that fails', () => {
  const log = createRecordingLog();
  const broken = step('broken', () => {
    throw new Error('no pads');
  });
  const drop = step('drop', (slides) => slides.slice(1));
  const slides = [preparedSlide({ id: 'a' }), preparedSlide({ id: 'b' })];
  // The broken step hands on the list it was given, so drop still gets both slides and leaves b.
  expect(expandPlaylist(slides, [broken, drop], log)).toEqual([slides[1]]);
  expect(log.lines).toMatchObject([
    { name: 'playback.expansion.plugin-failed', payload: { plugin: 'broken', reason: 'no pads' } },
  ]);
});

const media = preparedSlide({ slideType: 'media', mediaUrl: 'file:///a.mp4', availabilityStatus: 'available' });

// The order of the checks decides: slides made by a step and colours pass before status or address
// is read. A song is judged by its download alone, so the last row fails although its address and
// status are good.
it.each([
  ['media that is here', media, true],
  ['media whose file is not', { ...media, mediaUrl: null }, false],
  ['media that was marked missing', { ...media, availabilityStatus: 'missing' }, false],
  ['a colour', preparedSlide({ availabilityStatus: 'missing' }), true],
  ['a slide that a step made', { ...media, mediaUrl: null, isPseudo: true }, true],
  ['a song that is here, whatever was marked', songSlide({ availabilityStatus: 'missing' }), true],
  ['a song that is not', { ...media, slideType: 'song' as const }, false],
])('tells whether %s can play', (_slide, slide, playable) => expect(isSlidePlayable(slide)).toBe(playable));

it('drops what cannot play, and says how much', () => {
  const log = createRecordingLog();
  const filter = createAvailabilityFilter(log);
  const playable = [media, media];
  // With nothing to drop, the very same array comes back and nothing is logged, hence toBe and not
  // toEqual.
  expect(filter.expand(playable)).toBe(playable);
  expect(log.lines).toEqual([]);
  expect(filter.expand([media, { ...media, mediaUrl: null }, media])).toEqual(playable);
  expect(log.lines).toMatchObject([{ name: 'playback.expansion.unplayable-dropped', payload: { dropped: 1, of: 3 } }]);
});

it('finds the step that builds bridges, and leaves out the slideshows', () => {
  // What sets a bridge apart here is its two runtimeBridge functions; the plain step before it
  // gives null.
  const bridge: RuntimeBridge = { ...step('pads'), runtimeBridgeConfig: () => '{}', runtimeBridgeEntry: () => null };
  const chain = [step('core-slideshow'), bridge];
  expect(chain.map(asRuntimeBridge)).toEqual([null, bridge]);
  expect(withoutSlideshowStep(chain)).toEqual([bridge]);
});

it('asks for a bridge with what stood in its place', () => {
  // Every field is present and null when no connector stood there. With one, its own values fill
  // in, such as the overlap of 2, and the type stays auto_pad.
  const nothing = { overlapDuration: null, fadeOutDuration: null, fadeInDuration: null, fadeOutDelaySec: null };
  const request = { type: 'auto_pad', ...nothing, autoPadConfig: null, presenterNotes: null };
  expect(connectorRequest(null)).toEqual(request);
  expect(connectorRequest(connector({ presenterNotes: 'Wait' }))).toEqual({
    ...request,
    overlapDuration: 2,
    presenterNotes: 'Wait',
  });
});
