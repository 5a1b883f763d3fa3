/*
 * Joins the console mirror to a real renderer log, with a fake console, a bare EventTarget for the
 * window and an array for what the bridge receives.
 */
import { expect, it } from 'vitest';
import { installRendererConsoleMirror } from './console-mirror';
import { createRendererLog } from './renderer-log';

it('prints as before, and tells the field log of warnings, errors and whatever nobody handled', () => {
  const printed: unknown[][] = [];
  const sent: unknown[] = [];
  const console = { warn: (...args: unknown[]) => void printed.push(args), error: () => console.warn('again') };
  const target = new EventTarget();
  const log = createRendererLog({
    diagnostics: {
      log({ level, tag, msg = '' }) {
        sent.push([level, tag, JSON.parse(msg)]);
        // The log answers on the very console that is mirrored; without the mirror's guard this
        // would call itself without end.
        console.warn('from the log');
      },
    },
  });
  installRendererConsoleMirror({ console, log, target });

  const circle: Record<string, unknown> = {};
  // JSON.stringify throws on a circle, which gives the `[unserialisable]` below.
  circle.self = circle;
  console.warn('slow', 3, { a: 1 }, circle);
  target.dispatchEvent(Object.assign(new Event('error'), { message: 'Gone.', error: { stack: 'at line 1' } }));
  const place = { filename: 'page.js', lineno: 7, colno: 3 };
  target.dispatchEvent(Object.assign(new Event('error'), { message: 'Lost.', error: null, ...place }));
  target.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: 'No.' }));
  expect(printed[0]).toEqual(['slow', 3, { a: 1 }, circle]);
  // The log's own warning is mirrored too when a window event set it off, so those lines are left
  // out here.
  expect(sent.filter((line) => !JSON.stringify(line).includes('from the log'))).toEqual([
    ['warn', 'console.warn', { msg: 'slow 3 {"a":1} [unserialisable]' }],
    ['error', 'uncaught', { msg: 'Gone.', stack: 'at line 1' }],
    ['error', 'uncaught', { msg: 'Lost.', stack: 'Lost.\n    at page.js:7:3' }],
    ['error', 'unhandled-rejection', { msg: 'No.' }],
  ]);
});
