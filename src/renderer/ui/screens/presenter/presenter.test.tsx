/*
 * Checks the presenter in a real browser, by what it draws and by the calls it sends over the
 * bridge. The helper present mounts it, pushes a state and a playlist of three slides and waits
 * for the controls; a test then pushes further messages, presses keys or buttons and counts the
 * calls on a channel. Counts run on within a test, so a later expectation includes the earlier
 * presses. The session state outlives a mounted view and is therefore cleared after each test,
 * together with the window size.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { PlaybackPublicState } from '../../../../shared/playback/session-records';
import type { SongPadState } from '../../../../shared/playback/song-on-air';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import { noPad } from '../../../../shared/testing/song-pad';
import { exampleSongSlide } from '../../testing/example-song';
import { mountView } from '../../testing/mount-view';
import type { Answers } from '../../testing/test-bridge';
import { sessionState } from '../../window/playback/session-state';
import { Presenter } from './presenter';
import { playlistOf, pushedState, SERVICE_ANSWERS } from './testing/example-service';

/**
 * The title serves as the id too, so the titles have to differ.
 */
const slides = ['Welcome', 'Notices', 'Prayer'].map((title) =>
  preparedSlide({ id: title, title, slideType: 'media', mediaType: 'video' }),
);

// Without this, the next test would start from the last pushed session, or in the small window
// that one of them sets.
afterEach(async () => {
  sessionState.setState({ last: null });
  await page.viewport(1280, 800);
});

/**
 * The checkbox stands beside the presenter as a control of some other screen, for the test of who
 * gets the keys. Answers given by a test replace those of the example service.
 */
async function present(state: Partial<PlaybackPublicState> = {}, answers: Answers = {}) {
  const view = (
    <>
      <Presenter />
      <label>
        <input type="checkbox" />
        Another screen’s
      </label>
    </>
  );
  const screen = await mountView(view, {
    shell: { view: 'playback' },
    answers: { ...SERVICE_ANSWERS, ...answers },
  });
  screen.bridge.push('playback:state-update', pushedState(slides, state));
  screen.bridge.push('playback:playlist-info', playlistOf(slides));
  // The bridge's messages are drawn some time after they are pushed, so a test gets the screen
  // only once the controls can be seen.
  await expect.element(screen.getByRole('button', { name: 'More controls' })).toBeVisible();
  return screen;
}

it('shows in Up Next the picture and the words as the room gets them', async () => {
  const { bridge } = await present();
  // A drawn picture of 90 by 160, so its shape is known exactly and nothing has to be fetched.
  const mediaUrl = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="90" height="160"/>')}`;
  const photo = { slideType: 'media', mediaType: 'image', mediaUrl, imageFit: 'contain', textContent: 'Amen' } as const;
  const next = preparedSlide({ id: 'photo', title: 'Photo', ...photo });
  bridge.push('playback:playlist-info', playlistOf([preparedSlide(), next]));
  await vi.waitFor(() => {
    const place = document.querySelector('.next-slide-thumbnail');
    const [image, words] = [place?.querySelector('img'), place?.querySelector<HTMLElement>('img + div > div > div')];
    expect([image?.style.objectFit, words?.textContent]).toEqual(['contain', 'Amen']);
    // The words must be as wide as the upright picture, not as the whole thumbnail: 90 / 160 is
    // 0.5625 of the height, and one digit of precision lets it be off by less than 0.05. A missing
    // element gives 0, which fails and is tried again.
    const share = (words?.offsetWidth ?? 0) / (image?.offsetHeight ?? 1);
    expect(share).toBeCloseTo(90 / 160, 1);
  });
});

it('gives a long name two lines in Up Next, large and small, also one without spaces', async () => {
  const { getByRole, bridge } = await present();
  const place = () => document.querySelector('.qx-up-next')?.getBoundingClientRect();
  // Shows a title as the next slide and measures its height. It waits for the new words first, or
  // it would measure the title before, and also checks that the name doesn't stick out on the
  // right.
  const heightOf = async (title: string) => {
    bridge.push('playback:playlist-info', playlistOf([preparedSlide(), preparedSlide({ id: title, title })]));
    const name = document.querySelector('.qx-up-next-title');
    await vi.waitFor(() => expect(name?.textContent).toBe(title));
    expect(name?.getBoundingClientRect().right).toBeLessThanOrEqual(place()?.right ?? 0);
    return name?.clientHeight ?? 0;
  };
  // The large form comes first because the button leads from it to the small one. The height of
  // one line is measured anew for each, as the two may use different type.
  for (const size of ['large', 'small']) {
    if (size === 'small') await getByRole('button', { name: 'Show smaller Up Next' }).click();
    const line = await heightOf('Notices');
    // Both names run to about 240 characters, far more than two lines hold, so exactly twice the
    // line means they are cut there. Joined by underscores, the second has no space to break at.
    expect([await heightOf('Notices '.repeat(30).trim()), await heightOf('Notices_'.repeat(30))]).toEqual([
      2 * line,
      2 * line,
    ]);
  }
});

it('leaves the keys to a clicker, whatever the mouse was last on', async () => {
  const { getByRole, getByText, bridge } = await present({ currentSlide: exampleSongSlide() });
  await getByRole('button', { name: 'Show song controls' }).click();
  const display = getByRole('combobox', { name: 'Output display' });
  const pressed = [
    getByRole('button', { name: 'Mute', exact: true }).first(),
    getByRole('slider', { name: 'Volume' }),
    getByText('Off', { exact: true }),
    display,
  ];
  // After each control the focus must be back on the page's body and the right arrow must send one
  // more next: 1 after the first control, 4 after the last.
  for (const [before, control] of pressed.entries()) {
    await control.click();
    // An open list is the exception: it keeps the arrows while it is open. Down and up again end
    // on the same choice, and Escape closes the list without choosing, which is why no lyrics call
    // is expected below.
    if (control === display) {
      await new Promise((resolve) => setTimeout(resolve, 100));
      await userEvent.keyboard('{ArrowDown}{ArrowUp}');
      expect(display.element().matches(':open')).toBe(true);
      await userEvent.keyboard('{Escape}');
    }
    await vi.waitFor(() => expect(document.activeElement).toBe(document.body));
    await userEvent.keyboard('{ArrowRight}');
    expect(bridge.calls('playback:next')).toHaveLength(before + 1);
  }
  expect(bridge.calls('playback:set-song-lyrics')).toEqual([]);
  expect(bridge.calls('playback:stop')).toEqual([]);
});

// The last column holds the counts of calls that pass. Seeks are paced by the clock, so their
// number may vary a little; leaving the pad must happen exactly once.
it.each([
  ['seeks on in what plays on its own, slowly enough to stop at a place', false, 'playback:seek', [2, 3, 4]],
  ['leads out of a pad, and no further', true, 'playback:next', [1]],
] as const)('an arrow that is held down %s', async (_what, holding, channel, presses) => {
  const { bridge } = await present();
  const push = (songPad: SongPadState) =>
    bridge.push('playback:state-update', pushedState(slides, { playlistId: '', slideDuration: 600, songPad }));
  // Sent as a plain event so that the repeat flag can be set, which is how a browser marks the
  // further keydowns of a held key.
  const press = (repeat: boolean) =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', repeat, bubbles: true }));
  push({ ...noPad, holding });
  press(false);
  // The pad ends while the key is still down. The repeats that follow then meet a song that could
  // be sought in, and must neither seek nor go on.
  push(noPad);
  const began = performance.now();
  // Some 45 repeats at most in 900 ms, of which only a few may become seeks. The length of 600
  // seconds leaves room for them.
  while (performance.now() - began < 900) {
    press(true);
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  expect(presses).toContain(bridge.calls(channel).length);
  expect(bridge.calls('playback:seek').length > 0).toBe(!holding);
});

it('keeps the slide on air in view, also in a small window with the song’s controls open', async () => {
  await page.viewport(1000, 640);
  const many = Array.from({ length: 20 }, (_, index) => preparedSlide({ id: `${index}`, title: `Slide ${index}` }));
  const { getByRole, bridge } = await present({ currentSlide: exampleSongSlide() });
  bridge.push('playback:playlist-info', playlistOf(many));
  await getByRole('button', { name: 'Show song controls' }).click();
  // Far down the list first and then back up, so the list has to scroll both ways.
  for (const currentIndex of [15, 4]) {
    // The song stays the current slide while the index moves, because the song's controls would
    // have nothing to show for the plain slides of this list.
    bridge.push('playback:state-update', pushedState(many, { currentIndex, currentSlide: exampleSongSlide() }));
    const row = getByRole('button', { name: `Slide ${currentIndex}` });
    await expect.element(row).toHaveAttribute('aria-current', 'true');
    await vi.waitFor(() => {
      const { top, bottom } = row.element().getBoundingClientRect();
      // The row must end within the window's 640 pixels and start below the top 100.
      expect([top > 100, bottom <= 640]).toEqual([true, true]);
    });
  }
});

it('goes on under More controls, and under no other dialog', async () => {
  const { getByRole, bridge } = await present();
  await getByRole('button', { name: 'More controls' }).click();
  const more = getByRole('dialog', { name: 'More controls' });
  await expect.element(more).toBeVisible();
  await userEvent.keyboard('{ArrowRight}');
  expect(bridge.calls('playback:next')).toHaveLength(1);
  await userEvent.keyboard('{Escape}');
  // The dialog has to be gone before the next Escape, which is meant for the presenter and not for
  // it.
  await expect.element(more).not.toBeInTheDocument();

  await userEvent.keyboard('{Escape}');
  const end = getByRole('dialog', { name: 'End playlist?' });
  await expect.element(end).toBeVisible();
  await userEvent.keyboard('{ArrowRight}');
  // Still the one call from before: the arrow pressed over this dialog went nowhere.
  expect(bridge.calls('playback:next')).toHaveLength(1);
  await userEvent.keyboard('{Escape}');
  await expect.element(end).not.toBeInTheDocument();
  expect(bridge.calls('playback:stop')).toEqual([]);
});

it('keeps its stage while another screen is on show, and leaves that screen the keys', async () => {
  const { getByRole, getByText, getByTitle, bridge, shell, container } = await present();
  const stage = container.querySelector('.qx-stage-engine');
  expect(stage).not.toBeNull();
  await getByRole('button', { name: 'Collapse to mini player' }).click();
  expect(shell.getState().view).toBe('playlists');
  await userEvent.keyboard('{ArrowRight}');
  expect(bridge.calls('playback:next')).toEqual([]);
  // Pressed by its words, a switch has the focus once the mouse has let go.
  const other = getByRole('checkbox', { name: 'Another screen’s' });
  await getByText('Another screen’s').click();
  // The click has ticked the box and left the focus on it. Had the space bar reached it, it would
  // be unticked again; it must work the playback instead, as the single call below shows. Either
  // pause or play will do, so both are counted.
  await userEvent.keyboard(' ');
  await expect.element(other).toBeChecked();
  expect(bridge.calls('playback:pause').length + bridge.calls('playback:play').length).toBe(1);
  const fade = { duration: 5, fadeInDuration: 5, fadeOutDuration: 5, fadeOutDelay: 0 };
  bridge.push('playback:transition-start', { type: 'crossfade', ...fade, nextSlide: null });
  const countdown = () => {
    const { opacity, visibility } = getComputedStyle(container.querySelector('.qx-countdown') ?? container);
    return [opacity, visibility];
  };
  // Opacity 1 means the countdown is running, and hidden means that it isn't seen while the
  // presenter is collapsed. Without the element the container is read in its place, and polling
  // goes on until both values fit.
  await expect.poll(countdown).toEqual(['1', 'hidden']);
  await getByTitle('Return to full view').click();
  expect(shell.getState().view).toBe('playback');
  // The very same element, not an equal one: a stage built anew would fail here.
  expect(container.querySelector('.qx-stage-engine')).toBe(stage);
});

it('says so while the room doesn’t see the service on its projector', async () => {
  const { getByText, bridge } = await present();
  bridge.push('playback:output-window', { open: true, state: 'held' });
  await expect.element(getByText('Projector disconnected, waiting for it to return')).toBeVisible();
  bridge.push('playback:output-window', { open: false, state: 'lost' });
  await expect.element(getByText('Projector stopped: choose it again')).toBeVisible();
  // Once the window is open again the message has to go by itself, with no press.
  bridge.push('playback:output-window', { open: true, state: 'open' });
  await expect.element(getByText('Projector stopped')).not.toBeInTheDocument();
});

it('shows the room nothing of its controls that the mouse hasn’t asked for, then or later', async () => {
  const { getByRole, bridge, container } = await present({ currentSlide: exampleSongSlide() });
  bridge.push('playback:output-window', { open: false, state: null });
  await getByRole('button', { name: 'Present' }).click();
  const bar = container.querySelector('.qx-presentation-foot');
  const edges = [...(bar?.querySelectorAll('input, span') ?? [])].map((part) => part.getBoundingClientRect().right);
  // Guards the next line: the largest of no edges is minus infinity, which would pass without
  // anything having been measured.
  expect(edges.length).toBeGreaterThan(4);
  expect(Math.max(...edges)).toBeLessThan(bar?.getBoundingClientRect().right ?? 0);

  const level = getByRole('status').filter({ hasText: '%' });
  await userEvent.keyboard('{ArrowUp}');
  expect(level.query()).toBeNull();
  // A level that was only put off would turn up by now or on leaving the presentation, so its
  // absence is checked again after both.
  await new Promise((resolve) => setTimeout(resolve, 1200));
  await userEvent.keyboard('{Escape}');
  await expect.element(getByRole('button', { name: 'More controls' })).toBeVisible();
  expect(level.query()).toBeNull();
  // The same key does show the level in the normal view, which proves that the two checks above
  // looked for the right thing.
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(level).toBeVisible();
});

it('still ends the service where it can’t be drawn', async () => {
  // React logs an error that a boundary catches; this one is expected and is kept out of the
  // output.
  vi.spyOn(console, 'error').mockReturnValue();
  const { getByRole, getByText, bridge, shell } = await present();
  // A title that is an object can't be drawn as text, so React throws while rendering. The cast
  // gets it past the type check.
  const unreadable = { ...slides[0], title: { en: 'Welcome' } } as never;
  bridge.push('playback:state-update', pushedState([unreadable], { occupancyId: 2 }));
  await expect.element(getByText('Playback controls hit a problem')).toBeVisible();
  // The Stop button shown with the message must work without the controls that failed: it sends
  // one stop and leads back to the playlists.
  await getByRole('button', { name: 'Stop' }).click();
  expect(bridge.calls('playback:stop')).toHaveLength(1);
  expect(shell.getState().view).toBe('playlists');
});
