/*
 * Checks that a late binding warns and falls back until it is bound, and that a bound null counts
 * as a value.
 */
import { expect, test } from 'vitest';
import { createLateBinding } from './late-binding';

test('warns at each use until bound, then answers what was bound last, even nothing', () => {
  let warnings = 0;
  const port = createLateBinding<string | null>({
    warnUnbound: () => {
      warnings += 1;
    },
    unbound: () => 'fallback',
  });
  expect([port.current(), port.current()]).toEqual(['fallback', 'fallback']);
  port.bind('value');
  expect(port.current()).toBe('value');
  port.bind(null);
  expect(port.current()).toBeNull();
  // Both came before the first bind.
  expect(warnings).toBe(2);
});
