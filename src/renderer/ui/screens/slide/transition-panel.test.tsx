/*
 * Works the transition and final-step panels in a mounted view and checks what reaches the stored
 * slides. The tests follow a pad from its first choice to a timed link, a pad that has nothing to
 * set, a crossfade whose write fails and is sent again, and the way a playlist ends.
 */
import { expect, it, vi } from 'vitest';
import { connector, songView } from '../../../../shared/testing/slide-rows';
import { toasts } from '../../window/toasts/toasts';
import type { StoredSlide } from '../playlists/test-rig';
import { FinalStepPanel } from './final-step-panel';
import { openPanel } from './testing/open-panel';
import { TransitionPanel } from './transition-panel';

const song = (id: string, key: string): StoredSlide => ({ id, slide_type: 'song', song: songView({ title: id, key }) });
/**
 * The usual answer about a connector, from G to A with the pad for A missing. Tests spread it and
 * replace just the facts they are about.
 */
const facts = {
  outgoingKey: 'G',
  incomingKey: 'A',
  outgoingBinding: 'slide',
  incomingBinding: 'slide',
  thumbnails: { outgoing: null, incoming: null },
  missingPads: ['A'],
  dormantTitle: null,
  unavailableTitle: null,
  holdTitle: null,
} as const;

async function openTransition(slides: readonly StoredSlide[], missingPads: readonly string[] = facts.missingPads) {
  const view = await openPanel(<TransitionPanel slideId="Lanterns" />, slides, {
    'pl:transition-facts': () => ({ ...facts, missingPads }),
  });
  // openPanel has selected the slide itself, so the selection moves on to its connector. Typed
  // fields made for the transition panel count as open only under that kind of selection; under
  // another they are forgotten once stored.
  view.store.select({ kind: 'transition', id: 'Lanterns' });
  return view;
}

it('leads from one song into the next with a pad, once it is chosen', async () => {
  // The answer holds this very array, so taking its one entry out further down changes what the
  // next question about the facts gets.
  const missing = ['A'];
  const view = await openTransition([song('Lanterns', 'G'), song('Harbour', 'A')], missing);
  await view.getByRole('button', { name: /^Pad/ }).click();
  await expect.element(view.getByRole('img', { name: 'Pad audio missing' })).toBeVisible();
  expect(view.stored[0]?.transition).toMatchObject({
    type: 'auto_pad',
    auto_pad_config: '{"mode":"hold","pad1Duration":10}',
  });

  missing.pop();
  // Emptying the array tells the panel nothing by itself. The pushed download is its sign to look
  // again.
  view.bridge.push('download-manager:download-complete', { fileId: 'pad-a' } as never);
  await expect.element(view.getByRole('img', { name: 'Pad audio missing' })).not.toBeInTheDocument();

  await view.getByRole('button', { name: /^Link pad/ }).click();
  // Five is below the minimum of ten: the panel warns while it stands there, and the field reads
  // 10 once the notes have been filled in.
  await view.getByRole('textbox', { name: 'Total time (seconds)' }).fill('5');
  await expect.element(view.getByText(/^Minimum is 10 seconds/)).toBeVisible();
  await view.getByRole('textbox', { name: 'Presenter notes' }).fill('Tom prays');
  await expect.element(view.getByRole('textbox', { name: 'Total time (seconds)' })).toHaveValue('10');

  await view.getByRole('button', { name: 'Add background' }).click();
  // Stands in for a click in the picker by calling the errand's own onSelect. The colour goes in
  // as #fef3e2 and is expected in capitals in the stored settings.
  view.store.getState().picker?.errand?.onSelect({ type: 'color', colour: '#fef3e2', text: null });
  // Choosing a background mustn't lead away from the connector, or its panel would close in the
  // middle of the work.
  expect(view.store.getState().selection).toEqual({ kind: 'transition', id: 'Lanterns' });
  // Writes are gathered and sent later, so the stored slide is asked until it agrees. By then the
  // settings for holding have given way to timed ones, with the corrected 10 and not the typed 5.
  await vi.waitFor(() =>
    expect(view.stored[0]?.transition).toMatchObject({
      auto_pad_config:
        '{"purpose":"link","mode":"timed","totalTime":10,"background":{"type":"color","color":"#FEF3E2"}}',
      presenter_notes: 'Tom prays',
    }),
  );
});

const UNSET = [{ ...song('Lanterns', 'G'), transition: connector('auto_pad') }, song('Harbour', 'A')];

it('gives a pad without settings its first ones', async () => {
  const view = await openTransition(UNSET);
  await vi.waitFor(() => expect(view.stored[0]?.transition?.auto_pad_config).toBe('{"mode":"hold","pad1Duration":10}'));
});

it('says why a pad has nothing to be told, and leaves its settings alone', async () => {
  // Goes to openPanel directly, since openTransition can vary the missing pads alone and this case
  // needs an incoming song without a key.
  const view = await openPanel(<TransitionPanel slideId="Lanterns" />, UNSET, {
    'pl:transition-facts': () => ({ ...facts, incomingKey: null, holdTitle: 'Harbour' }),
  });
  await expect.element(view.getByRole('status')).toHaveTextContent('waits for you to advance');
  expect(view.getByRole('heading', { name: 'Mode' }).elements()).toEqual([]);
  // Flushing sends out whatever is still waiting. Without it, a null below could just mean that a
  // write hadn't come yet.
  await view.store.flushSlideEdits();
  expect(view.stored[0]?.transition?.auto_pad_config).toBeNull();
});

it('keeps a crossfade that can’t be stored now, and stores it with the next change', async () => {
  const fade = connector('crossfade', { overlap_duration_seconds: 3 });
  const view = await openTransition([{ ...song('Lanterns', 'G'), transition: fade }]);
  const length = view.getByRole('textbox', { name: 'Crossfade duration (seconds)' });
  await length.fill('12');
  // Once 12 is stored, the failing answer set next can meet only the write of 7.
  await vi.waitFor(() => expect(view.stored[0]?.transition?.overlap_duration_seconds).toBe(12));
  // It rejects instead of answering null, because typed fields treat the two differently: after a
  // failed write the 7 stays in the field, while a refused one would bring back the stored 12.
  view.answer({
    'pl:set-transition': () => Promise.reject(Object.assign(new Error('no room'), { code: 'SQLITE_FULL' })),
  });
  await length.fill('7');
  await vi.waitFor(() =>
    expect(toasts.getState().map(({ message }) => message)).toEqual([expect.stringContaining('the disk is full')]),
  );
  await expect.element(length).toHaveValue('7');
  // Answers as a store would but leaves view.stored alone, so the test looks at the calls.
  const stores = vi.fn(({ data }) => ({ ...fade, ...data }));
  view.answer({ 'pl:set-transition': stores });
  // Nothing is typed again: leaving the connector is enough to send the waiting 7. Exactly one
  // call is expected, with the one column that differs from what is stored.
  view.store.select(null);
  await vi.waitFor(() =>
    expect(stores).toHaveBeenCalledExactlyOnceWith({ slideId: 'Lanterns', data: { overlap_duration_seconds: 7 } }),
  );
});

it('ends the playlist as is chosen', async () => {
  // No ending has been chosen for this playlist, so the first check is of the one that holds by
  // default.
  const view = await openPanel(<FinalStepPanel />, [{ id: 'film' }]);
  await expect
    .element(view.getByRole('button', { name: /Pause until exited/ }))
    .toHaveAttribute('aria-pressed', 'true');
  await view.getByRole('button', { name: /Loop playlist/ }).click();
  await expect.element(view.getByRole('button', { name: /Loop playlist/ })).toHaveAttribute('aria-pressed', 'true');
});
