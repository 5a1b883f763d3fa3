/*
 * Checks how key presses and accelerators meet: which press matches, how a keyboard event becomes
 * a press, which keys stay with the page and how an accelerator is shown. The helper `press`
 * builds the input from a few words, so that a case is one line of text. Matching is tried with
 * and without the macOS flag, as `Mod` means another key there.
 */
import { expect, test } from 'vitest';
import type { KeyInput } from '../types';
import { acceleratorLabel, isPageKey, keyInputOf, matchesAccelerator } from './accelerator';

/** "control shift n" as a key press. */
function press(text: string): KeyInput {
  // The last word is the key and the words before it are modifiers, so 'control shift +' gives the
  // key '+'.
  const parts = text.split(' ');
  const has = (name: string) => parts.slice(0, -1).includes(name);
  return {
    type: 'keyDown',
    key: parts.at(-1) ?? '',
    control: has('control'),
    shift: has('shift'),
    alt: has('alt'),
    meta: has('meta'),
  };
}

// The letter's case doesn't count but the shift does: 'control N' matches `Mod+N`, 'control shift
// N' doesn't. `Plus` is the exception and takes '+' or '=' with or without the shift.
test.each([
  ['Mod+N', 'control n', true],
  ['Mod+N', 'control N', true],
  ['Mod+N', 'control shift N', false],
  ['Mod+N', 'control alt n', false],
  ['Mod+N', 'n', false],
  ['Mod+N', 'meta n', false],
  ['Mod+Shift+R', 'control shift R', true],
  ['Mod+1', 'control 1', true],
  ['F11', 'F11', true],
  ['F11', 'shift F11', false],
  ['Mod+Plus', 'control shift +', true],
  ['Mod+Plus', 'control =', true],
  ['Mod+-', 'control -', true],
  ['Delete', 'Delete', true],
])('%s on %s: %s', (accelerator, keys, matches) => {
  expect(matchesAccelerator(accelerator, press(keys), false)).toBe(matches);
});

test('Mod is Command on macOS, and a released key is no press', () => {
  expect(matchesAccelerator('Mod+N', press('meta n'), true)).toBe(true);
  expect(matchesAccelerator('Mod+N', press('control n'), true)).toBe(false);
  expect(matchesAccelerator('Mod+N', { ...press('control n'), type: 'keyUp' }, false)).toBe(false);
});

// A single sign other than a Latin letter, a digit, `_`, `+`, `-` or `=` gives way to the key's
// place: '&' on `Digit1` becomes '1', while 'a' on `KeyQ` stays.
test.each([
  ['a Cyrillic layout', { key: 'т', code: 'KeyN' }, 'n'],
  ['a French top row', { key: '&', code: 'Digit1' }, '1'],
  ['a Latin layout with other places', { key: 'a', code: 'KeyQ' }, 'a'],
  ['an accent', { key: 'Dead', code: 'KeyI' }, 'i'],
  ['a named key', { key: 'Enter', code: 'Enter' }, 'Enter'],
])('%s keeps the shortcuts', (_layout, { key, code }, expected) => {
  const event = { type: 'keydown', key, code, ctrlKey: true, shiftKey: false, altKey: false, metaKey: false };
  expect(keyInputOf(event)).toEqual(press(`control ${expected}`));
});

test('keeps the keys that write, edit and move, and no other from the browser', () => {
  const page = ['n', 'Escape', 'Tab', 'shift Tab', 'shift N', 'shift ArrowLeft', 'control c', 'control Backspace'];
  const words = ['control ArrowLeft', 'control shift ArrowLeft', 'control shift Z', 'control shift v', 'shift F10'];
  const browser = [
    'F5',
    'F10',
    'control shift F10',
    'BrowserRefresh',
    'BrowserBack',
    'control n',
    'control 3',
    'control +',
    'control Tab',
  ];
  const tools = [
    'shift Escape',
    'control shift C',
    'control shift I',
    'control shift Delete',
    'alt ArrowLeft',
    'alt f',
  ];
  const isKept = (keys: string) => isPageKey(press(keys));
  // The filter keeps the order, so one comparison shows both that the page's keys are all kept and
  // that none of the others is.
  expect([...page, ...words, ...browser, ...tools].filter(isKept)).toEqual([...page, ...words]);
});

test('shows the keys as the platform writes them', () => {
  expect(acceleratorLabel('Mod+Shift+N', false)).toBe('Ctrl+Shift+N');
  // The second plus is the key itself, after the one that joins the parts.
  expect(acceleratorLabel('Mod+Plus', false)).toBe('Ctrl++');
  expect(acceleratorLabel('Mod+Shift+N', true)).toBe('⌘⇧N');
});
