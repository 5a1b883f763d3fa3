/*
 * Checks how outputs get their label, from the monitor's EDID or the connector, and which
 * connectors count as the computer's own panel.
 */
import { expect, test } from 'vitest';
import { isInternal, labelOf } from './outputs';

test('calls a monitor by its own name, or by its socket, and else by none', () => {
  const edid = Buffer.alloc(128);
  expect(labelOf(edid, 'HDMI-1')).toBe('HDMI-1');
  expect(labelOf(Buffer.alloc(0), 'XWAYLAND1')).toBe('');

  // A serial number's block looks alike and comes first.
  edid.set([0, 0, 0, 0xff, 0, ...Buffer.from('H4ZN500123\n  ')], 72);
  // Byte 90 starts the third of the four blocks; its name follows five leading bytes and ends at
  // the line feed.
  edid.set([0, 0, 0, 0xfc, 0, ...Buffer.from('EPSON PJ\n    ')], 90);
  expect(labelOf(edid, 'XWAYLAND1')).toBe('EPSON PJ');
});

test.each([
  ['eDP-1', true],
  ['LVDS1', true],
  ['HDMI-1', false],
  ['DP-2', false],
])('%s is internal: %s', (connector, internal) => {
  expect(isInternal(connector)).toBe(internal);
});
