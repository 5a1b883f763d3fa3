import { expect, test } from 'vitest';
import { isInternal, monitorNameOf } from './outputs';

test("reads the monitor's name out of its description", () => {
  const edid = Buffer.alloc(128);
  expect(monitorNameOf(edid)).toBeNull();
  expect(monitorNameOf(Buffer.alloc(0))).toBeNull();

  // A serial number's block looks alike and comes first.
  edid.set([0, 0, 0, 0xff, 0, ...Buffer.from('H4ZN500123\n  ')], 72);
  edid.set([0, 0, 0, 0xfc, 0, ...Buffer.from('EPSON PJ\n    ')], 90);
  expect(monitorNameOf(edid)).toBe('EPSON PJ');
});

test.each([
  ['eDP-1', true],
  ['LVDS1', true],
  ['HDMI-1', false],
  ['DP-2', false],
])('%s is internal: %s', (connector, internal) => {
  expect(isInternal(connector)).toBe(internal);
});
