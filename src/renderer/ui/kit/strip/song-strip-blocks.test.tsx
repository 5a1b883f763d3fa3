/*
 * Mounts the strip in a real browser and checks it by measured places, since blocks, bar and pads
 * have to line up on the screen. One strip is built from the example song; each test picks a
 * moment of it, and `move` puts another moment into the store without mounting anew. That matters
 * for pads that leave, which are known only by comparing a view with the one before it.
 */
import { expect, it, vi } from 'vitest';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { SongPadState } from '../../../../shared/playback/song-on-air';
import { type StripMoment, songStripOf } from '../../../../shared/songs/strip/drawn/song-strip';
import { noPad } from '../../../../shared/testing/song-pad';
import { EXAMPLE_END_SEC, exampleItems, exampleSong } from '../../testing/example-song';
import { mountView } from '../../testing/mount-view';
import { toasts } from '../../window/toasts/toasts';
import { SongStripBlocks, type SongStripBlocksProps } from './song-strip-blocks';

/**
 * Drawn with the state `waiting`, which the test of the leaving pads looks for.
 */
const askedAfter = (afterItemId: string): SongPadState => ({ ...noPad, afterItemId, asked: true, next: true });

/** Sung early, and without its ending: the strip has every part that it can have. */
const song = {
  ...exampleSong,
  sections: exampleSong.sections.map((section) => ({ ...section, vocalOffsetBeats: -2 })),
};
/**
 * Built once for all tests: what comes back is a function from a moment to a view, or nothing,
 * which viewAt turns into an error.
 */
const strip = songStripOf(
  { song, recordingEndSec: EXAMPLE_END_SEC, items: exampleItems.slice(1, 9), padAvailable: true },
  null,
);
/**
 * What a test leaves out falls back to second 50, no pad and a next section that is still open.
 */
function viewAt(moment: Partial<StripMoment>) {
  const view = strip?.({ planSec: 50, pad: null, nextFixed: false, ...moment });
  if (!view) throw new Error('The song has no strip.');
  return view;
}

type Moments = StoreApi<Partial<StripMoment>>;

const Strip = ({ moments, ...props }: { readonly moments: Moments } & Omit<SongStripBlocksProps, 'view'>) => (
  <div className="qx-song-strip">
    <SongStripBlocks view={viewAt(useStore(moments))} {...props} />
  </div>
);

async function show(moment: Partial<StripMoment> = {}, props: Partial<SongStripBlocksProps> = {}) {
  const onTapItem = vi.fn();
  const moments: Moments = createStore(() => moment);
  const screen = await mountView(
    <Strip moments={moments} onTapItem={onTapItem} onTapPad={() => undefined} {...props} />,
  );
  // The `true` replaces the whole moment instead of merging: a pad set by an earlier move is gone
  // unless it is given again.
  return { ...screen, onTapItem, move: (next: Partial<StripMoment>) => moments.setState(next, true) };
}

it.each([
  ['as the slide has it', null],
  ['with a pad asked for', askedAfter('item-3')],
])('a press on the bar goes to what is drawn above it: %s', async (_what, pad) => {
  const onSeek = vi.fn<(planSec: number) => void>();
  const { container, getByRole } = await show({ pad }, { onSeek });
  const bar = getByRole('progressbar').element();
  // Pads are left out because a view has no blocks of their own for them: each hangs on the
  // section before it. Only so do the two lists match by index.
  const blocks = [...container.querySelectorAll('.qx-strip-block:not(.qx-strip-pad)')];
  const view = viewAt({ pad });
  expect(blocks).toHaveLength(view.blocks.length);
  for (const [index, block] of blocks.entries()) {
    const { left, width } = block.getBoundingClientRect();
    const { startSec = 0, durationSec = 0 } = view.blocks[index] ?? {};
    // Close to both edges as well as in the middle, so that a shift by a lead-in or a pad shows,
    // but clear of the gaps between blocks.
    for (const share of [0.02, 0.5, 0.98]) {
      // Sent by hand to hit an exact x. It has to bubble for React to hear it, and its button is 0
      // by default, the only one that the bar takes.
      bar.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientX: left + share * width }));
      // Zero digits allow a difference of less than half a second.
      expect(onSeek.mock.lastCall?.[0]).toBeCloseTo(startSec + share * durationSec, 0);
    }
  }
});

it('fills the bar as far as its playhead, and waits in front of a pad that holds', async () => {
  const { container, move } = await show();
  const right = (selector: string) => container.querySelector(selector)?.getBoundingClientRect().right ?? Number.NaN;
  const playhead = () => {
    const { left = 0, width = 0 } = container.querySelector('[aria-current]')?.getBoundingClientRect() ?? {};
    // The sounding block's left edge plus the played share of its width: a block 200 pixels wide
    // and a quarter played has its playhead 50 pixels in.
    return left + width * (viewAt({}).blocks.find(({ sounding }) => sounding)?.played ?? 0);
  };
  expect(right('.playback-progress-filled')).toBeCloseTo(playhead(), 0);
  move({ planSec: 65.999, pad: { ...noPad, afterItemId: 'item-3', holding: true } });
  // The store's change is drawn a little later, so the pad has to be there before anything is
  // measured.
  await vi.waitFor(() => expect(container.querySelector('[data-pad="holding"]')).not.toBeNull());
  // A pad that holds adds nothing to the fill, which ends with the chorus and not up to 41 pixels
  // further on, past the gap and the pad.
  expect(right('.playback-progress-filled')).toBeCloseTo(right('[aria-label="Chorus"]'), 0);
});

it('flashes a section that was pressed too late, and takes no press', async () => {
  const { getByRole, onTapItem, move } = await show({ nextFixed: true });
  const verse = getByRole('button', { name: 'Verse 3' });
  // `aria-disabled` alone doesn't keep a click from the handler, which is what makes the flash
  // possible.
  verse.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(onTapItem).not.toHaveBeenCalled();
  // The flash is listed only while it runs, for 500 ms, so it is counted right after the press.
  expect(verse.element().getAnimations()).toHaveLength(1);
  move({ nextFixed: false });
  await expect.element(verse).not.toHaveAttribute('aria-disabled');
  await verse.click();
  expect(onTapItem).toHaveBeenCalledExactlyOnceWith('item-7');
});

it('lets a pad that has gone shrink away, and starts anew for the next one', async () => {
  const { container, move } = await show({ pad: askedAfter('item-3') });
  const gone = () => container.querySelectorAll('.qx-strip-leaving').length;
  move({ pad: askedAfter('item-5') });
  await vi.waitFor(() => expect(gone()).toBe(1));
  move({ pad: null });
  // A leaving pad keeps its `data-pad="waiting"`, so it has to be excluded to see that the real
  // one has gone.
  await vi.waitFor(() =>
    expect(container.querySelectorAll('[data-pad="waiting"]:not(.qx-strip-leaving)')).toHaveLength(0),
  );
  // Still one, not two: the pad after item-5 starts a new round, which replaces the one after
  // item-3 even if that was still shrinking.
  expect(gone()).toBe(1);
  await vi.waitFor(() => expect(gone()).toBe(0));
});

it('says which pad is missing from this computer', async () => {
  const { getByRole } = await show({}, { onTapPad: undefined, missingPadKey: 'D' });
  // The chip is marked as disabled for assistive technology but still answers a press; `force`
  // clicks without waiting for it to be enabled.
  await getByRole('button', { name: 'Talk pad after this section' }).click({ force: true });
  expect(toasts.getState().at(-1)?.message).toContain('Warm Pad D');
});

it('draws a label whole or not at all', async () => {
  const { container } = await show();
  const labels = () =>
    [...container.querySelectorAll('.qx-strip-block > span')].map((label) => {
      // A range measures the words themselves, however narrow the box around them is.
      const words = document.createRange();
      words.selectNodeContents(label);
      const room = label.parentElement?.clientWidth ?? 0;
      return {
        isDrawn: label.getBoundingClientRect().width > 0,
        isWhole: words.getBoundingClientRect().width <= room + 1,
      };
    });
  for (const width of [900, 300, 120]) {
    container.style.width = `${width}px`;
    const drawn = labels().filter(({ isDrawn }) => isDrawn);
    expect(drawn.every(({ isWhole }) => isWhole)).toBe(true);
    // At 120 pixels no label is left, and the check above would pass on an empty list; this one
    // makes sure that 900 and 300 do draw some.
    expect(drawn.length > 0).toBe(width > 200);
  }
});
