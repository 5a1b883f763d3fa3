import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import type { BackgroundValue } from '../../../../../shared/slides/look/background-value';
import { type PlaylistsStore, padBackdropWaits } from '../../playlists/editor';
import {
  type ConnectorForm,
  changedConnectorColumns,
  connectorFormOf,
  withConnectorFollowing,
} from '../facts/connector/connector-form';
import { type BackdropPicks, createBackdropPicks } from './backdrop-picks';
import { sendToPicker } from './errand';
import { createTypedFields, type TypedFields } from './typed-fields';

/** How slides are left, each by the slide that it leaves. */
export interface ConnectorForms extends TypedFields<ConnectorForm> {
  /** What is seen while the pad plays. */
  readonly backdrops: BackdropPicks<{ readonly id: string }>;
  pickBackdrop(slideId: string, before: BackgroundValue): void;
  /** Stores a pad that has no settings yet as it is shown; once, also when that is refused. */
  settlePad(slideId: string): void;
}

export function createConnectorForms(playlists: PlaylistsStore, api: CorvaneAPI): ConnectorForms {
  const fields = createTypedFields<ConnectorForm>({
    playlists,
    panel: 'transition',
    storedForm: connectorFormOf,
    async write(row, shown, known) {
      const columns = changedConnectorColumns(shown, known, row);
      if (Object.keys(columns).length === 0) return row;
      const transition = await playlists.saveTransition(row.id, columns);
      return transition && { ...row, transition };
    },
  });
  const settled = new Set<string>();

  function change(slideId: string, changed: Partial<ConnectorForm>): void {
    const row = runningOrder(playlists.getState().slides).row(slideId);
    const form = row && fields.shown(row, fields.typed.getState()[slideId]);
    fields.change(slideId, form ? withConnectorFollowing(changed, form) : changed);
  }
  const backdrops = createBackdropPicks<{ readonly id: string }>({
    api,
    waits: padBackdropWaits,
    put: ({ id }, padBackground, words) => change(id, { padBackground, ...words }),
  });

  return {
    ...fields,
    change,
    backdrops,
    pickBackdrop(id, before) {
      sendToPicker(playlists, { kind: 'transition', id }, 'Change background', {
        types: ['image', 'video', 'color'],
        allowText: true,
        onSelect: (item) => void backdrops.take({ id }, item, before),
      });
    },
    settlePad(slideId) {
      if (settled.has(slideId)) return;
      settled.add(slideId);
      change(slideId, { padMode: 'hold' });
    },
  };
}
