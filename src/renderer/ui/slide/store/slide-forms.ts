import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../preload/corvane-api';
import { runningOrder } from '../../../../shared/playlists/editor/running-order';
import { type SlideRow, withColumns } from '../../../../shared/playlists/editor/slide-row';
import { type PlaylistsStore, tellNotSaved } from '../../playlists/editor';
import { createCoalescingWriter } from '../../shell/tools/coalescing-writer';
import { formFromSlide, type SlideForm, type SlideFormField, withFollowing } from '../facts/form/slide-form';
import { changedColumns } from '../facts/form/slide-patch';
import { resolveTrim, settledTrim } from '../facts/form/trim';

/**
 * The settings of slides as they are typed, each stored once it rests. Three write the same fields: the operator, what is read
 * anew, and the answers of earlier writes. What was typed last wins on its own slide, whichever is on screen by then.
 */
export interface SlideForms {
  readonly typed: StoreApi<Readonly<Record<string, TypedFields | undefined>>>;
  change(slideId: string, change: Partial<SlideForm>): void;
  /** A field of the trim was left: it shows what its times come to. */
  settleTrim(slideId: string): void;
}

export interface TypedFields {
  readonly unsaved: Partial<SlideForm>;
  /** Stored by now, and shown as it was typed while the slide is open: "7." isn't cut short under the operator's hands. */
  readonly saved: Partial<SlideForm>;
  /** What the slide itself gave for the saved ones. Another value there has come from elsewhere, and counts. */
  readonly gave: Partial<SlideForm>;
  readonly trimWarning: string | null;
}

const NOTHING: TypedFields = { unsaved: {}, saved: {}, gave: {}, trimWarning: null };

export function formOf(row: SlideRow, { unsaved, saved, gave }: TypedFields = NOTHING): SlideForm {
  const stored = formFromSlide(row);
  return { ...stored, ...pick(saved, (field) => gave[field] === stored[field]), ...unsaved };
}

export function createSlideForms(playlists: PlaylistsStore, api: Pick<CorvaneAPI, 'playlists'>): SlideForms {
  const typed = createStore<Readonly<Record<string, TypedFields | undefined>>>(() => ({}));
  const typedOf = (slideId: string) => typed.getState()[slideId] ?? NOTHING;
  const write = (slideId: string, fields: Partial<TypedFields>) =>
    typed.setState({ [slideId]: { ...typedOf(slideId), ...fields } });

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
    const isOpen = playlists.getState().selection?.id === slideId;
    if (!isOpen && isEmpty(typedOf(slideId).unsaved)) forget(slideId);
  }

  async function store(slideId: string): Promise<void> {
    const { unsaved } = typedOf(slideId);
    const row = rowOf(slideId);
    if (!row || isEmpty(unsaved)) return;
    const form = formOf(row, typedOf(slideId));
    const { warning } = resolveTrim(form, row);
    if (warning && TRIM_FIELDS.some((field) => field in unsaved)) write(slideId, { trimWarning: warning });
    const columns = changedColumns(form, row, playlists.getState().flags);
    const isStored =
      isEmpty(columns) ||
      (await api.playlists.updateSlide({ slideId, data: columns }).then(
        (answer) => answer !== null,
        () => false,
      ));

    // The slide is being removed.
    if (!typed.getState()[slideId]) return;
    // Typed anew meanwhile, a field waits for its own write.
    const now = typedOf(slideId);
    const done = pick(unsaved, (field) => now.unsaved[field] === unsaved[field]);
    const rest = pick(now.unsaved, (field) => !(field in done));
    if (isStored) {
      const after = withColumns(row, columns);
      seen.set(slideId, after);
      playlists.slideColumnsWritten(slideId, columns);
      const gave = pick(formFromSlide(rowOf(slideId) ?? after), (field) => field in done);
      write(slideId, { unsaved: rest, saved: { ...now.saved, ...done }, gave: { ...now.gave, ...gave } });
    } else {
      write(slideId, { unsaved: rest });
      tellNotSaved();
    }
    forgetClosed(slideId);
  }

  // One write at a time, built when its turn comes: a level that was moved back is compared with what is stored by then.
  let turn: Promise<void> = Promise.resolve();
  const writer = createCoalescingWriter(({ id }) => {
    turn = turn.then(() => store(id));
    return turn;
  });

  playlists.holdEdits({
    async flush() {
      await writer.flush();
      await turn;
    },
    drop(slideId) {
      const edit = writer.take();
      if (edit && edit.id !== slideId) writer.schedule(edit.id, {});
      forget(slideId);
    },
  });
  playlists.subscribe(({ selection }, { selection: before }) => {
    if (before?.kind === 'slide' && before.id !== selection?.id) forgetClosed(before.id);
  });

  return {
    typed,
    change(slideId, change) {
      const row = rowOf(slideId);
      if (!row) return;
      const all = withFollowing(change, formOf(row, typedOf(slideId)));
      const isTrim = TRIM_FIELDS.some((field) => field in all);
      write(slideId, {
        unsaved: { ...typedOf(slideId).unsaved, ...all },
        ...(isTrim && { trimWarning: null }),
      });
      writer.schedule(slideId, {});
    },
    settleTrim(slideId) {
      const row = rowOf(slideId);
      if (!row) return;
      const form = formOf(row, typedOf(slideId));
      const settled = settledTrim(form, row);
      const { warning } = resolveTrim(form, row);
      write(slideId, {
        unsaved: { ...typedOf(slideId).unsaved, ...settled },
        ...(warning && { trimWarning: warning }),
      });
      writer.schedule(slideId, {});
    },
  };
}

const TRIM_FIELDS: readonly SlideFormField[] = ['trimEnabled', 'startTime', 'endTime', 'trimEndMode'];

const pick = (fields: Partial<SlideForm>, isWanted: (field: SlideFormField) => boolean): Partial<SlideForm> =>
  Object.fromEntries(Object.entries(fields).filter(([field]) => isWanted(field as SlideFormField)));

const isEmpty = (fields: object): boolean => Object.keys(fields).length === 0;
