/*
 * Tests the list of a song's arrangements and the poster of its preview, mounted in a browser. The
 * first test follows presses to the callbacks, the second reads the drawn title back as text, and
 * the third measures where the logo ends up.
 */
import { expect, it, vi } from 'vitest';
import { exampleSong } from '../../testing/example-song';
import { mountView } from '../../testing/mount-view';
import { SongInlinePreview } from '../preview/song-inline-preview';
import { SongPosterCaptions } from '../preview/song-poster-captions';
import { SongArrangementChoices } from './song-arrangement-choices';

it('chooses an arrangement, whose own menu chooses nothing', async () => {
  const [choose, menu] = [vi.fn(), vi.fn()];
  // What both rows share. 242 seconds are 4 × 60 + 2, hence "4m 2s" below; the second row sets its
  // length to 0 and so shows none.
  const arrangement = { durationSec: 242, background: null, lastUsedAt: null };
  const view = await mountView(
    <SongArrangementChoices
      chosenId="a"
      now={0}
      onChoose={choose}
      arrangements={[
        { ...arrangement, id: 'a', name: 'Morning' },
        { ...arrangement, id: 'b', name: 'Evening', durationSec: 0 },
      ]}
      rowMenu={(id) => (
        <button type="button" onClick={() => menu(id)}>
          More
        </button>
      )}
    />,
  );
  await expect.element(view.getByRole('radio', { name: 'Morning' })).toBeChecked();
  await expect.element(view.getByText('Never used · 4m 2s')).toBeVisible();
  // Both rows have a "More" button; the last belongs to Evening, which is not the chosen one, so a
  // press that leaked through to the row would call `choose`.
  await view.getByRole('button', { name: 'More' }).last().click();
  expect(choose).not.toHaveBeenCalled();
  await view.getByText('Evening').click();
  // Each list holds one call with one argument: the menu was asked for "b" once, and only the
  // press on the title chose it.
  expect([choose.mock.calls, menu.mock.calls]).toEqual([[['b']], [['b']]]);
});

it('draws a song’s whole title, also one that says a word twice', async () => {
  // With a blank author and no licence number, the title is all the text that the captions may
  // draw.
  const text = { ...exampleSong, title: 'Holy, Holy, Holy (Lord God Almighty)', author: ' ', ccli: null };
  const { container } = await mountView(<SongPosterCaptions text={text} />);
  expect(container.textContent).toBe(text.title);
  expect(container.querySelectorAll('.qx-song-poster-title-run')).toHaveLength(4);
});

it('draws the brand’s logo clear of what is pressed on the poster', async () => {
  const view = await mountView(
    <div style={{ width: 348 }}>
      <SongInlinePreview posterUrl={null} text={exampleSong} prepare={async () => null} />
    </div>,
  );
  const logo = view.container.querySelector('.qx-song-poster-logo');
  await expect.element(logo as HTMLElement).toBeVisible();
  const pressed = view.getByText('Preview').element().getBoundingClientRect();
  // The logo must have a real height first: a box still without one could pass the next check
  // while covering nothing.
  await vi.waitFor(() => expect(logo?.getBoundingClientRect().height).toBeGreaterThan(5));
  expect(logo?.getBoundingClientRect().bottom).toBeLessThan(pressed.top);
});
