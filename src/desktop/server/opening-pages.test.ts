/*
 * Checks that a window's address leads to its own page for as long as the window lasts, and that
 * ending one window leaves the others' destinations alone.
 */
import { expect, test } from 'vitest';
import { createOpeningPages } from './opening-pages';

test('leads each window to its own page, for as long as there is the window', async () => {
  const pages = createOpeningPages('http://app');
  const first = pages.create();
  const second = pages.create();
  const pathOf = ({ address }: typeof first) => address.replace('http://app', '');
  second.leadTo('http://app/output.html');
  first.leadTo('http://app/index.html');
  expect(await pages.destination(pathOf(first))).toBe('http://app/index.html');
  second.end();
  expect(pages.destination(pathOf(second))).toBeNull();
  expect(await pages.destination(pathOf(first))).toBe('http://app/index.html');
  expect(pathOf(pages.create())).not.toBe(pathOf(second));
});

// Both windows have the path `/index.html`, so the second entry replaces the first. Ending the
// first must not remove it: `end` deletes an entry only while it still holds that window's own
// promise.
test('a window that opens with its page waits at its address, until it has it', async () => {
  const pages = createOpeningPages('http://app');
  const before = pages.create('index.html');
  const window = pages.create('index.html');
  expect(window.address).toBe('http://app/index.html');
  before.end();
  window.leadTo('http://app/index.html');
  expect(await pages.destination('/index.html')).toBe('http://app/index.html');
  window.end();
  expect(pages.destination('/index.html')).toBeNull();
});
