/*
 * Drives the song editor in a browser, with the bridge's calls answered by the tests. `open`
 * mounts it and waits for the song; the tests then use the pointer, the keyboard and plain clicks,
 * and look at the dialog or at the calls that were made. Orders are compared as text: `order`
 * reads the rows' names from the page, and the expected text is `WHOLE` with a piece replaced. The
 * pointer helpers build on each other, from a point in a box up to a whole drag.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { SongSaveOutcome } from '../../../../shared/ipc/songs';
import { mountView } from '../../testing/mount-view';
import { silentSound } from '../../testing/silent-sound';
import type { Answers } from '../../testing/test-bridge';
import type { SongEditorProps } from '../../window/ports/song-editor-port';
import { SongEditor } from './song-editor';
import { editorAnswers, exampleContent, exampleOpening, preparedEdit } from './testing/example-opening';

const slide = { kind: 'slide', slideId: 'song-slide' } as const;
const { items } = exampleContent.arrangement;
/** The first two rows have been heard, and the second one sounds. */
const onAir = {
  slideId: 'song-slide',
  inService: true,
  lock: { fixedItemIds: ['item-1', 'item-2'], playingItemId: 'item-2', holdingPad: false, nextFixed: false },
};

/**
 * `answers` replace the defaults by channel, and the other props go straight to the editor. It
 * returns only once the dialog bears the song's title, so a test can begin with the song loaded.
 */
async function open({ answers = {}, ...editing }: Partial<SongEditorProps> & { readonly answers?: Answers } = {}) {
  const onClose = vi.fn();
  const sound = await silentSound();
  const view = await mountView(<SongEditor song={slide} onClose={onClose} {...editing} />, {
    answers: {
      ...editorAnswers(exampleOpening()),
      'playback:song-preview': (_slideId, edit) => preparedEdit(edit, {}, sound),
      ...answers,
    },
  });
  await expect.element(view.getByRole('dialog', { name: 'Lanterns on the Hill' })).toBeVisible();
  return { ...view, onClose };
}

/**
 * Read afresh at each call, since an edit changes the rows; an element kept from before may be
 * gone.
 */
const rows = () => [...document.querySelectorAll<HTMLElement>('dialog[open] [data-row-id]')];
const order = () =>
  rows()
    .map((row) => row.querySelector('.qx-row-words > :first-child')?.textContent)
    .join(', ');
/**
 * A missing row gives the body instead of null, so the test fails at its expectation and not
 * inside a helper.
 */
const rowOf = (id: string) => rows().find((row) => row.dataset.rowId === id) ?? document.body;
const sectionOf = (label: string) =>
  document.querySelector(`dialog[open] [aria-label="Drag ${label}"]`)?.parentElement ?? document.body;

/**
 * Eleven rows from ten items: the Talk pad has a row of its own but belongs to the Chorus before
 * it. That Chorus is therefore item-8, and End is item-10.
 */
const WHOLE = 'Intro, Verse 1, Chorus, Verse 2, Chorus, Link, Verse 3, Chorus, Talk pad, Tag, End';

type Point = readonly [x: number, y: number];
/** Long enough for what is under the pointer to be seen, also where the computer draws late. */
async function rest() {
  await new Promise((resolve) => setTimeout(resolve, 60));
  // The frames are awaited one after the other; asked for together, they would all come with the
  // same one.
  for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
}

/** A point of an element, as shares of its box. */
function within(element: Element, x: number, y: number): Point {
  // Measured against the viewport, as `clientX` and `clientY` are. In a row 40 high that starts at
  // 100, a share of 0.8 gives 132.
  const box = element.getBoundingClientRect();
  return [box.left + box.width * x, box.top + box.height * y];
}

/** Takes an element as a hand does, and lets it go there; `under` looks at the page before that. */
async function drag(element: Element, [x, y]: Point, under: () => void = () => undefined) {
  const [fromX, fromY] = within(element, 0.5, 0.5);
  // The events go to the dragged element even when the pointer is elsewhere, so they have to
  // bubble for listeners further up, and the position is told by the coordinates alone.
  const at = (type: string, clientX: number, clientY: number) =>
    element.dispatchEvent(
      new PointerEvent(type, { bubbles: true, isPrimary: true, button: 0, clientX, clientY, cancelable: true }),
    );
  at('pointerdown', fromX, fromY);
  // A short move first, then half the way, then the end, with a rest after each, so that the drag
  // is seen as a movement and not as one leap.
  at('pointermove', fromX, fromY + 6);
  await rest();
  at('pointermove', (fromX + x) / 2, (fromY + y) / 2);
  await rest();
  at('pointermove', x, y);
  await rest();
  // Tried again until it stops throwing, and before the pointer goes up, as the marks it looks for
  // belong to a drag under way.
  await vi.waitFor(under);
  at('pointerup', x, y);
  await rest();
}

it('builds an order by hand, and takes rows back out of it', async () => {
  const view = await open();
  // The height within the row decides the side: 0.8 puts Tag after the Chorus, and 0.2 further
  // down puts it before.
  await drag(sectionOf('Tag'), within(rowOf('item-3'), 0.3, 0.8), () =>
    expect(rowOf('item-3').classList).toContain('drop-after'),
  );
  expect(order()).toBe(WHOLE.replace('Chorus, Verse 2', 'Chorus, Tag, Verse 2'));
  // Undo leads back to the order as it was opened, so the next drag can be compared with `WHOLE`
  // again.
  await view.getByRole('button', { name: 'Undo' }).click();
  await drag(sectionOf('Tag'), within(rowOf('item-3'), 0.3, 0.2));
  expect(order()).toBe(WHOLE.replace('Verse 1, Chorus', 'Verse 1, Tag, Chorus'));
  await view.getByRole('button', { name: 'Undo' }).click();

  const palette = view.getByRole('region', { name: 'Sections' }).element();
  // Dropped on the list of sections, a row leaves the order, and the Talk pad under item-8 goes
  // with it.
  await drag(rowOf('item-8'), within(palette, 0.5, 0.8), () => expect(palette.classList).toContain('removes'));
  expect(order()).toBe(WHOLE.replace('Chorus, Talk pad, ', ''));
  await drag(rowOf('item-1'), within(rowOf('item-3'), 0.5, 0.5));
  expect(order()).toMatch(/^Verse 1, Chorus, Intro, Verse 2/);
  // Let go over nothing: the options take no rows.
  const before = order();
  await drag(rowOf('item-1'), within(view.getByRole('complementary', { name: 'Options' }).element(), 0.5, 0.5));
  expect(order()).toBe(before);
});

it('leaves the rows that the room has heard where they are', async () => {
  const view = await open({ onAir });
  await expect.element(view.getByRole('img', { name: 'Playing now' })).toBeVisible();
  expect(view.getByRole('button', { name: 'Move Verse 1' }).element()).toHaveProperty('disabled', true);
  // Kept as a point, so both later drops aim at the same spot whatever the order is by then.
  const top = within(rowOf('item-1'), 0.5, 0.2);
  await drag(rowOf('item-1'), within(rowOf('item-5'), 0.5, 0.5));
  // Neither moving a heard row nor putting a pad between heard rows may change anything.
  await drag(sectionOf('Talk pad'), within(rowOf('item-1'), 0.5, 0.9));
  expect(order()).toBe(WHOLE);
  // A drop above the heard rows lands right below them, in third place. End is dropped there after
  // Tag and so comes to stand before it.
  await drag(sectionOf('Tag'), top);
  await drag(rowOf('item-10'), top);
  expect(order()).toMatch(/^Intro, Verse 1, End, Tag, Chorus, Verse 2/);
});

const press = async (keys: string) => {
  await userEvent.keyboard(keys);
  await new Promise((resolve) => setTimeout(resolve, 100));
};

it('moves a row by keyboard, never out of the order, and gives a drag up without closing', async () => {
  const view = await open();
  view.getByRole('button', { name: 'Move Intro' }).element().focus();
  await press(' ');
  await press('{ArrowDown}');
  // The left arrow would lead out of the order; the row must stay in it, one place down.
  await press('{ArrowLeft}');
  await press(' ');
  await expect.poll(order).toBe(WHOLE.replace('Intro, Verse 1', 'Verse 1, Intro'));
  view.getByRole('button', { name: 'Move Intro' }).element().focus();
  // Escape gives up the lifted row alone: the order from the first move stays, and the editor
  // neither closes nor asks about changes.
  for (const key of [' ', '{ArrowDown}', '{Escape}']) await press(key);
  expect(order()).toMatch(/^Verse 1, Intro/);
  expect(view.onClose).not.toHaveBeenCalled();
  await expect.element(view.getByText('Save your changes?')).not.toBeInTheDocument();
});

it('leads a section and the Talk pad by keyboard into an order that scrolls', async () => {
  // Low enough for the order to scroll. The size is put back when the test finishes, also when it
  // fails, so that later tests don't inherit it.
  await page.viewport(1000, 480);
  onTestFinished(() => page.viewport(1280, 800));
  const view = await open();
  const marked = () => rows().findIndex((row) => row.matches('.drop-before'));
  view.getByRole('button', { name: 'Drag Tag' }).element().focus();
  await press(' ');
  // Where the mark begins depends on the layout, so the steps are counted from there: each number
  // is the distance from this start, not from the step before.
  const beside = marked();
  for (const [key, rowsDown] of [
    ['{ArrowDown}', 1],
    ['{ArrowDown}', 2],
    ['{ArrowUp}', 1],
  ] as const) {
    await press(key);
    await expect.poll(marked).toBe(beside + rowsDown);
  }
  await press(' ');
  // One row down from the start in all, which puts Tag before the second Chorus.
  await expect.poll(order).toBe(WHOLE.replace('Chorus, Link', 'Tag, Chorus, Link'));
  view.getByRole('button', { name: 'Drag Talk pad' }).element().focus();
  for (const key of [' ', '{ArrowUp}', ' ']) await press(key);
  await expect.poll(order).toBe(WHOLE.replace('Chorus, Link', 'Tag, Talk pad, Chorus, Link'));
});

it('saves where the operator says, and stays open when nothing was stored', async () => {
  // Taken from the front, one per call: the first save is refused, and the second one goes
  // through.
  const answers: SongSaveOutcome[] = [{ kind: 'refused', reason: 'notStored' }, { kind: 'saved' }];
  const view = await open({ answers: { 'pl:song-save-edit': () => answers.shift() ?? { kind: 'saved' } } });
  await view.getByRole('button', { name: 'Intro options' }).click();
  await view.getByRole('menuitem', { name: 'Remove' }).click();
  await view.getByRole('button', { name: 'Cancel' }).click();
  const question = view.getByRole('dialog', { name: 'Save your changes?' });
  // The focus starts on the answer that loses nothing.
  await expect.element(question.getByRole('button', { name: 'Keep editing' })).toHaveFocus();
  await question.getByRole('button', { name: 'Save' }).click();
  const save = view.getByRole('dialog', { name: 'Save arrangement' });
  await save.getByText('Save as a new arrangement').click();
  // A new arrangement needs a name, so saving waits for one. The typing that follows clicks no
  // field, and thus also shows that the name field has the focus.
  await expect.element(save.getByRole('button', { name: 'Save' })).toBeDisabled();
  await userEvent.keyboard('Quiet{Enter}');
  await expect.element(view.getByText(/^Not saved/)).toBeVisible();
  await view.getByRole('button', { name: 'Save' }).click();
  // Nothing is chosen this time, so the first option for a slide applies, which is `thisPlaylist`.
  await save.getByRole('button', { name: 'Save' }).click();
  await vi.waitFor(() => expect(view.onClose).toHaveBeenCalledOnce());
  const saved = view.bridge.calls('pl:song-save-edit').map(([edit]) => [edit.choice, edit.content.arrangement.items]);
  const choices = [{ kind: 'saveAsNew', name: 'Quiet' }, { kind: 'thisPlaylist' }];
  // Both attempts carry the order without the Intro: the refusal has not cost the edit.
  expect(saved).toEqual(choices.map((choice) => [choice, items.slice(1)]));
});

it('shows and plays the song as it is edited', async () => {
  const view = await open({ opensAt: 'display' });
  // `nth` counts from 0, so this is the second place where the title stands.
  await expect.element(view.getByText('Lanterns on the Hill').nth(1)).toBeVisible();
  await expect.element(view.getByRole('button', { name: 'Next page' })).toBeDisabled();
  await view.getByRole('button', { name: 'Preview' }).click();
  await expect.element(view.getByText('Intro')).toBeVisible();
  await view.getByRole('button', { name: 'Pause' }).click();
  await view.getByRole('button', { name: 'Lyrics' }).click();
  await view.getByText('2', { exact: true }).click();
  await expect.element(view.getByText('This arrangement only.')).toBeVisible();
  // The last preview call is the one that counts, and its second argument is the edit. It may come
  // a little after the click, hence the wait.
  await vi.waitFor(() => expect(view.bridge.calls('playback:song-preview').at(-1)?.[1].lyrics.linesPerPage).toBe(2));
  await view.getByText('4', { exact: true }).click();
  await expect.element(view.getByText('Settings default · 4 lines')).toBeVisible();
});

it('plays the edit in the presenter, and is there again afterwards', async () => {
  const view = await open({ answers: { 'playback:start-song-edit': () => ({ success: true }) } });
  await view.getByRole('button', { name: 'Preview' }).click();
  await vi.waitFor(() => expect(view.shell.getState().view).toBe('playback'));
  await expect.element(view.getByRole('dialog')).not.toBeInTheDocument();
  view.shell.getState().navigateTo('playlists');
  await expect.element(view.getByRole('dialog', { name: 'Lanterns on the Hill' })).toBeVisible();
  // An answer without `success` counts as a refusal, and the editor stays with a message.
  view.bridge.answer({ 'playback:start-song-edit': () => ({}) });
  await view.getByRole('button', { name: 'Preview' }).click();
  await expect.element(view.getByText('That item cannot be played right now.')).toBeVisible();
});

it('is silent while a service plays, and holds the key that the song plays in', async () => {
  const view = await open({ onAir });
  await expect.element(view.getByRole('status').getByText(/^Playing now/)).toBeVisible();
  await view.getByRole('button', { name: /^Key & Tempo/ }).click();
  await expect.element(view.getByRole('slider', { name: 'Tempo' })).toBeDisabled();
  // Read at once, without waiting, which is sound only because the slider above has already been
  // found.
  expect(view.getByRole('button', { name: /^(Play|Preview|Revert.*|Clicks.*)$/ }).elements()).toEqual([]);
});

it('chooses a background, and the song’s own again', async () => {
  const view = await open();
  // A locator searches anew at each use, so it still finds the card after its text has changed.
  const card = view.getByRole('button', { name: /^Background/ });
  await card.click();
  await view.getByRole('button', { name: 'Change' }).click();
  await view.getByRole('radio', { name: 'Standard background' }).click();
  await expect.element(card).toHaveTextContent('Standard background');
  await view.getByRole('button', { name: 'Undo' }).click();
  await expect.element(card).toHaveTextContent('Motion background');
});

it('says that a song can’t be edited', async () => {
  const onClose = vi.fn();
  // Mounted directly, because `open` would wait for a dialog with the song's title, which never
  // comes when opening fails.
  const view = await mountView(<SongEditor song={slide} onClose={onClose} />, {
    answers: { 'pl:song-editor-open': () => Promise.reject(new Error('gone')) },
  });
  await view.getByRole('dialog', { name: 'This song could not be opened for editing' }).getByText('OK').click();
  expect(onClose).toHaveBeenCalledOnce();
});
