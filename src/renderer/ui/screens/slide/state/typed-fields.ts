import { createStore, type StoreApi } from 'zustand/vanilla';
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import { createCoalescingWriter } from '../../../window/tools/coalescing-writer';
import type { PlaylistsStore } from '../../playlists/editor';

/**
 * Settings of slides as they are typed or dragged, each stored once it rests. Three write the same fields: the operator, what
 * is read anew, and the answers of earlier writes. What was typed last wins on its own slide, whichever is on screen by then.
 */
export interface TypedFields<Form extends object> {
  readonly typed: StoreApi<Readonly<Record<string, Typed<Form> | undefined>>>;
  /** What stands in the fields. */
  shown(row: SlideRow, typed?: Typed<Form>): Form;
  change(slideId: string, change: Partial<Form>): void;
}

export interface Typed<Form extends object> {
  readonly unsaved: Partial<Form>;
  /** Stored by now, and shown as it was typed while the slide is open: "7." isn't cut short under the operator's hands. */
  readonly saved: Partial<Form>;
  /** What the slide itself gave for the saved ones. Another value there has come from elsewhere, and counts. */
  readonly gave: Partial<Form>;
}

export interface TypedFieldsPorts<Form extends object> {
  readonly playlists: PlaylistsStore;
  /** Whose panel has the fields: the slide's own, or that of the connector after it. */
  readonly panel?: 'slide' | 'transition';
  readonly storedForm: (row: SlideRow) => Form;
  /**
   * Stores what differs from the known fields; answers the slide then. Null when it is refused: the fields show what is stored.
   * It fails when it can't be stored now: what was typed stays, and goes with the next write. Either way it tells the operator.
   */
  readonly write: (row: SlideRow, shown: Form, known: Form) => Promise<SlideRow | null>;
}

const NOTHING = { unsaved: {}, saved: {}, gave: {} };

export function createTypedFields<Form extends object>({
  playlists,
  panel = 'slide',
  storedForm,
  write,
}: TypedFieldsPorts<Form>): TypedFields<Form> {
  const typed = createStore<Readonly<Record<string, Typed<Form> | undefined>>>(() => ({}));
  const typedOf = (slideId: string): Typed<Form> => typed.getState()[slideId] ?? NOTHING;

  const shown = (row: SlideRow, { saved, unsaved }: Typed<Form> = NOTHING): Form => ({
    ...storedForm(row),
    ...saved,
    ...unsaved,
  });

  /** The slide as it was last seen: it may be stored after its playlist has gone from the screen. */
  const seen = new Map<string, SlideRow>();
  function rowOf(slideId: string): SlideRow | null {
    const row = runningOrder(playlists.getState().slides).row(slideId) ?? seen.get(slideId) ?? null;
    if (row) seen.set(slideId, row);
    return row;
  }

  function forget(slideId: string): void {
    typed.setState({ [slideId]: undefined });
    seen.delete(slideId);
  }

  /** A panel opens on what is stored. */
  function forgetClosed(slideId: string): void {
    const { selection } = playlists.getState();
    const isOpen = selection?.kind === panel && selection.id === slideId;
    if (!isOpen && isEmpty(typedOf(slideId).unsaved)) forget(slideId);
  }

  function dropChangedElsewhere(slideId: string, { saved, gave, unsaved }: Typed<Form>): void {
    const row = rowOf(slideId);
    if (!row || isEmpty(saved)) return;
    const stored = storedForm(row);
    const standing = pick(saved, (field) => gave[field] === stored[field]);
    typed.setState({ [slideId]: { unsaved, gave, saved: standing } });
  }

  async function store(slideId: string): Promise<void> {
    const { unsaved, saved, gave } = typedOf(slideId);
    const row = rowOf(slideId);
    if (!row || isEmpty(unsaved)) return;
    const known = shown(row, { unsaved: {}, saved, gave });
    let after: SlideRow | null;
    try {
      after = await write(row, { ...known, ...unsaved }, known);
    } catch {
      return;
    }

    // The slide is being removed.
    if (!typed.getState()[slideId]) return;
    // Typed anew meanwhile, a field waits for its own write.
    const now = typedOf(slideId);
    const done = pick(unsaved, (field) => now.unsaved[field] === unsaved[field]);
    const rest = pick(now.unsaved, (field) => !(field in done));
    if (after) {
      seen.set(slideId, after);
      const gives = pick(storedForm(rowOf(slideId) ?? after), (field) => field in done);
      typed.setState({
        [slideId]: { unsaved: rest, saved: { ...now.saved, ...done }, gave: { ...now.gave, ...gives } },
      });
    } else typed.setState({ [slideId]: { ...now, unsaved: rest } });
    forgetClosed(slideId);
  }

  // One write at a time, built when its turn comes: a level that was moved back is compared with what is stored by then.
  let turn: Promise<void> = Promise.resolve();
  const writer = createCoalescingWriter(({ id }) => {
    turn = turn.then(() => store(id));
    return turn;
  });

  const unsavedIds = () => Object.keys(typed.getState()).filter((slideId) => !isEmpty(typedOf(slideId).unsaved));

  playlists.holdEdits({
    holds: () => unsavedIds().length > 0,
    async flush() {
      // What couldn't be stored before, too.
      for (const slideId of unsavedIds()) writer.schedule(slideId, {});
      await writer.flush();
      await turn;
    },
    drop(slideId) {
      const edit = writer.take();
      if (edit && edit.id !== slideId) writer.schedule(edit.id, {});
      forget(slideId);
    },
  });
  playlists.subscribe(({ slides, playlist }, before) => {
    if (slides !== before.slides) {
      for (const [slideId, fields] of Object.entries(typed.getState())) {
        const isGone = seen.get(slideId)?.playlist_id === playlist?.id && !runningOrder(slides).row(slideId);
        if (isGone) forget(slideId);
        else if (fields) dropChangedElsewhere(slideId, fields);
      }
    }
    if (before.selection?.kind === panel) forgetClosed(before.selection.id);
  });

  return {
    typed,
    shown,
    change(slideId, change) {
      if (!rowOf(slideId)) return;
      const now = typedOf(slideId);
      typed.setState({ [slideId]: { ...now, unsaved: { ...now.unsaved, ...change } } });
      writer.schedule(slideId, {});
    },
  };
}

function pick<Fields extends object>(fields: Fields, isWanted: (field: keyof Fields) => boolean): Partial<Fields> {
  const picked: Partial<Fields> = {};
  for (const field in fields) if (isWanted(field)) picked[field] = fields[field];
  return picked;
}

const isEmpty = (fields: object): boolean => Object.keys(fields).length === 0;
