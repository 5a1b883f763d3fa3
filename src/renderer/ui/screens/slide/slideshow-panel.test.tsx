/*
 * Mounts the slideshow panel over a small stored playlist and works it as a user would, by keys,
 * clicks and typing. Each test opens its own panel through `openPanel`, giving it the rows and,
 * where the calls matter, answers that record what was asked. Results are checked on the screen,
 * in the store's selection or in the stored `group_config`. Storing happens behind the user's
 * back, so those checks poll instead of reading once.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { StoredSlide } from '../playlists/test-rig';
import { SlideshowPanel } from './slideshow-panel';
import { openPanel } from './testing/open-panel';

const SHOW: StoredSlide = { id: 'show', slide_type: 'group', custom_title: 'Welcome' };
/**
 * The shared `group_id` makes these the slides of `SHOW`, in this order.
 */
const slides = ['sea', 'fields', 'night'].map((id) => ({
  id,
  media_type: 'image',
  group_id: 'show',
  custom_title: id,
}));

it('moves a slide by the keys, takes one out, and opens one', async () => {
  const asked: unknown[] = [];
  // Both channels write to one list, so the order of the calls can be checked too.
  const note = (what: unknown): true => {
    asked.push(what);
    return true;
  };
  const view = await openPanel(<SlideshowPanel slideId="show" />, [SHOW, ...slides], {
    'pl:move-slide': note,
    'pl:delete-slide': note,
  });
  await expect.element(view.getByText('3 slides · 24s per cycle')).toBeVisible();
  view.getByRole('button', { name: 'Reorder sea', exact: true }).element().focus();
  // Space lifts the slide, the arrow carries it one place down, and the second space lets it go.
  // The pause lets each key take effect before the next one.
  for (const key of [' ', '{ArrowDown}', ' ']) {
    await userEvent.keyboard(key);
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  await vi.waitFor(() => expect(asked).toEqual([{ slideId: 'sea', newPosition: 2 }]));
  await view.getByRole('button', { name: 'Remove night', exact: true }).click();
  await vi.waitFor(() => expect(asked.at(-1)).toBe('night'));
  await view.getByText('fields', { exact: true }).click();
  expect(view.store.getState().selection).toEqual({ kind: 'slide', id: 'fields' });
});

it('runs for as long as is typed, and never for no time', async () => {
  const view = await openPanel(<SlideshowPanel slideId="show" />, [SHOW, ...slides]);
  await view.getByRole('button', { name: /Loop for a set time/ }).click();
  const total = view.getByLabelText('Total time');
  // Parses afresh at each call, so that polling sees a later write; with nothing stored yet it
  // gives an empty object.
  const stored = () => JSON.parse(String(view.stored[0]?.group_config ?? '{}'));
  await expect.element(total).toHaveValue('5:00');
  await total.fill('90');
  await userEvent.tab();
  // A bare number is taken as seconds: 90 becomes 1:30.
  await expect.element(total).toHaveValue('1:30');
  await expect.poll(stored).toMatchObject({ end_mode: 'timed', total_seconds: 90 });
  // Zero is turned down, and the field goes back to the last good value, 1:30, not to the 5:00
  // that it began with.
  await total.fill('0');
  await userEvent.tab();
  await expect.element(total).toHaveValue('1:30');
});

it('shows what counts of a number: half with a comma, and what an empty field leaves', async () => {
  const view = await openPanel(<SlideshowPanel slideId="show" />, [SHOW, ...slides]);
  const each = view.getByLabelText('Each slide shows for (seconds)');
  // The comma counts as a decimal point and the stray letter is dropped, which leaves 7.5.
  await each.fill('7,5x');
  await userEvent.tab();
  await expect.element(each).toHaveValue('7.5');
  await expect
    .poll(() => JSON.parse(String(view.stored[0]?.group_config ?? '{}')))
    .toMatchObject({ each_seconds: 7.5 });
  // Emptying the field doesn't clear the setting: the value still in force is seen as the
  // placeholder.
  await each.fill('');
  await userEvent.tab();
  await expect.element(each).toHaveAttribute('placeholder', '7.5');
});

it('offers music alone no way to lose it, and words to what it shows', async () => {
  const group_config = JSON.stringify({ background: { audio: { source: 'stock_pool', pool: { theme: 'all' } } } });
  const view = await openPanel(<SlideshowPanel slideId="show" />, [{ ...SHOW, custom_title: null, group_config }]);
  await expect.element(view.getByText('Randomised instrumental music')).toBeVisible();
  // There is neither a slide nor a picture here, so the music is all that this slideshow has.
  expect(view.getByRole('button', { name: 'Remove', exact: true }).elements()).toEqual([]);
  await expect.element(view.getByRole('button', { name: 'Add text overlay' })).toBeVisible();
});

it('names music by the picture over it, and by its own name again once there are slides', async () => {
  const audio = { source: 'stock_pool', pool: { theme: 'all' } };
  const group_config = JSON.stringify({ background: { visual: { type: 'color', color: '#1a1a2e' }, audio } });
  const music = { ...SHOW, custom_title: 'Pre-Service Music', group_config };
  // The same stored title is seen in one case only: without slides the heading names the backdrop
  // and the title field is blank.
  for (const [children, heading, title] of [
    [[], 'Background: Midnight', ''],
    [slides, 'Pre-Service Music', 'Pre-Service Music'],
  ] as const) {
    const view = await openPanel(<SlideshowPanel slideId="show" />, [music, ...children]);
    await expect.element(view.getByRole('heading', { name: heading, exact: true })).toBeVisible();
    await expect.element(view.getByLabelText('Title (optional)')).toHaveValue(title);
    // Without this, the second round would find two panels on the page.
    await view.unmount();
  }
});
