/*
 * Keeps what is typed about the connector that leaves each slide, and stores it through the
 * playlists store. The general typed fields do the holding and saving; this adds which columns to
 * write and which other fields follow a change. Picking a backdrop and settling a pad both go
 * through the local `change`, so they follow the same path as typing.
 */
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import type { BackgroundValue } from '../../../../../shared/slides/look/background-value';
import type { PlaylistsStore } from '../../playlists/editor';
import {
  type ConnectorForm,
  changedConnectorColumns,
  connectorFormOf,
  withConnectorFollowing,
} from '../facts/connector/connector-form';
import { pickBackdrop } from './errand';
import { createTypedFields, type TypedFields } from './typed-fields';

/** How slides are left, each by the slide that it leaves. */
export interface ConnectorForms extends TypedFields<ConnectorForm> {
  /** What is seen while the pad plays. */
  pickBackdrop(slideId: string, before: BackgroundValue): void;
  /** Stores a pad that has no settings yet as it is shown; once, also when that is refused. */
  settlePad(slideId: string): void;
}

export function createConnectorForms(playlists: PlaylistsStore): ConnectorForms {
  const fields = createTypedFields<ConnectorForm>({
    playlists,
    panel: 'transition',
    storedForm: connectorFormOf,
    // Without a changed column nothing is sent and the row is returned as it was. An empty answer
    // is thrown, so that a refusal can't pass for a stored connector.
    async write(row, shown, known) {
      const columns = changedConnectorColumns(shown, known, row);
      if (Object.keys(columns).length === 0) return row;
      const transition = await playlists.saveTransition(row.id, columns);
      if (!transition) throw new Error('The connector could not be stored');
      return { ...row, transition };
    },
  });
  // Lives as long as these forms, not as long as a panel, so reopening a panel doesn't settle its
  // pad again.
  const settled = new Set<string>();

  // What follows from a change is worked out from the form as shown, stored and typed together.
  // Without a row there is nothing to work from, and the change is passed on as it is.
  function change(slideId: string, changed: Partial<ConnectorForm>): void {
    const row = runningOrder(playlists.getState().slides).row(slideId);
    const form = row && fields.shown(row, fields.typed.getState()[slideId]);
    fields.change(slideId, form ? withConnectorFollowing(changed, form) : changed);
  }

  return {
    ...fields,
    change,
    // A chosen file comes with null for words; spreading null adds nothing, so the words already
    // there stay.
    pickBackdrop(id, before) {
      pickBackdrop(playlists, { kind: 'transition', id }, before, (padBackground, words) =>
        change(id, { padBackground, ...words }),
      );
    },
    // The id is noted before the change is made, so a refused write isn't tried again.
    settlePad(slideId) {
      if (settled.has(slideId)) return;
      settled.add(slideId);
      change(slideId, { padMode: 'hold' });
    },
  };
}
