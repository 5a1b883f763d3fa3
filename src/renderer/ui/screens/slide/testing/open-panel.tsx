/*
 * Mounts a panel over a playlist store whose bridge answers from slides held in memory, so a test
 * can work the fields and then read what was stored. The update and transition answers alter those
 * slides in place, and the returned view gives out the same array as stored.
 */
import type { ReactNode } from 'react';
import { connector, wireSlide } from '../../../../../shared/testing/slide-rows';
import { mountView } from '../../../testing/mount-view';
import type { Answers } from '../../../testing/test-bridge';
import { PlaylistsContext } from '../../playlists/editor';
import { createRig, playlistAnswers, type StoredSlide } from '../../playlists/test-rig';

/** A panel beside a playlist of these slides, the first of them selected: what is written is stored. */
export async function openPanel(panel: ReactNode, slides: readonly StoredSlide[], more: Answers = {}) {
  // Each slide is copied because the answers below assign into it; otherwise one test's writes
  // would stay in a constant that the next test uses.
  const stored = { sunday: slides.map((slide) => ({ ...slide })) };
  const answers: Answers = {
    ...playlistAnswers(stored),
    'pl:update-slide': ({ slideId, data }) => {
      const slide = stored.sunday.find(({ id }) => id === slideId);
      return slide ? wireSlide(Object.assign(slide, data)) : null;
    },
    'pl:set-transition': ({ slideId, data }) => {
      const slide = stored.sunday.find(({ id }) => id === slideId);
      // Later spreads win: a slide without a transition starts from a cut, and the sent columns go
      // over what it had.
      const transition = { ...connector('cut'), ...slide?.transition, ...data };
      Object.assign(slide ?? {}, { transition });
      return transition;
    },
    ...more,
  };
  const rig = createRig(stored, answers);
  await rig.store.openEditor('sunday');
  const [first] = slides;
  if (first) rig.store.select({ kind: 'slide', id: first.id });
  const view = await mountView(<PlaylistsContext value={rig.store}>{panel}</PlaylistsContext>, { answers });
  return Object.assign(view, {
    store: rig.store,
    stored: stored.sunday,
    // The store's bridge and the view's are both told, so neither goes on with the old answer.
    answer(changed: Answers) {
      rig.bridge.answer(changed);
      view.bridge.answer(changed);
    },
    /** What the panel itself has asked for. */
    writes: () => view.bridge.calls('pl:update-slide').map(([{ data }]) => data),
  });
}
