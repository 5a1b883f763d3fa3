/*
 * Holds what is typed into a slide's settings and stores it as changed columns. The typed fields
 * keep the text and decide when to write; here the form is compared with its row, and only the
 * columns that differ go to the column writer. Beside it stands a store of trim warnings, set when
 * times are written or settled and cleared when a trim field changes.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import type { BackgroundValue } from '../../../../../shared/slides/look/background-value';
import type { TextOverlay } from '../../../../../shared/slides/look/text-overlay';
import type { PlaylistsStore } from '../../playlists/editor';
import { backdropCells } from '../facts/backdrop';
import { formFromSlide, type SlideForm, type SlideFormField, withFollowing } from '../facts/form/slide-form';
import { changedColumns } from '../facts/form/slide-patch';
import { resolveTrim, settledTrim } from '../facts/form/trim';
import { createTypedFields, type TypedFields } from './typed-fields';
import { columnWriter } from './write-columns';

/** A slide's settings. */
export interface SlideForms extends TypedFields<SlideForm> {
  /** What became of trimmed times that can't be, by slide; it stands until others are typed. */
  readonly trimWarnings: StoreApi<Readonly<Record<string, string | undefined>>>;
  /** A field of the trim was left: it shows what its times come to. */
  settleTrim(slideId: string): void;
  /** What lies behind the slide; a colour may come with words. */
  setBackdrop(row: SlideRow, backdrop: BackgroundValue, words?: TextOverlay | null): void;
}

const TRIM_FIELDS: readonly SlideFormField[] = ['trimEnabled', 'startTime', 'endTime', 'trimEndMode'];

export function createSlideForms(playlists: PlaylistsStore, api: Pick<CorvaneAPI, 'playlists'>): SlideForms {
  const trimWarnings = createStore<Readonly<Record<string, string | undefined>>>(() => ({}));
  const writeColumns = columnWriter(playlists, api);
  const fields = createTypedFields<SlideForm>({
    playlists,
    storedForm: formFromSlide,
    // Warns only if a trim field differs from what was known, so a new volume raises no warning
    // about older times. `warn` is declared below, so nothing may be written while
    // `createTypedFields` runs.
    write(row, shown, known) {
      const { warning } = resolveTrim(shown, row);
      if (warning && TRIM_FIELDS.some((field) => shown[field] !== known[field])) warn(row.id, warning);
      return writeColumns(row, changedColumns(shown, row, playlists.getState().flags));
    },
  });
  // The state is merged, so other slides keep their warnings; without a text the slide's own is
  // cleared.
  const warn = (slideId: string, warning?: string) => trimWarnings.setState({ [slideId]: warning });
  const open = (slideId: string) => {
    const row = runningOrder(playlists.getState().slides).row(slideId);
    return row && { row, form: fields.shown(row, fields.typed.getState()[slideId]) };
  };

  function change(slideId: string, changed: Partial<SlideForm>): void {
    const slide = open(slideId);
    // Fields that follow from the change are added first, so they can clear a warning too. Without
    // a row in the open playlist the change goes on as given.
    const all = slide ? withFollowing(changed, slide.form) : changed;
    if (TRIM_FIELDS.some((field) => field in all)) warn(slideId);
    fields.change(slideId, all);
  }

  return {
    ...fields,
    trimWarnings,
    change,
    setBackdrop: (row, backdrop, words) => change(row.id, { ...backdropCells(backdrop, row), ...words }),
    settleTrim(slideId) {
      const slide = open(slideId);
      if (!slide) return;
      const { warning } = resolveTrim(slide.form, slide.row);
      if (warning) warn(slideId, warning);
      // Goes past `change` above, which would clear the warning just set.
      fields.change(slideId, settledTrim(slide.form, slide.row));
    },
  };
}
