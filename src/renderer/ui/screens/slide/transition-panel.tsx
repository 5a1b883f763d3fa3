/*
 * Shows the settings of the connector after a slide: its type, and below that whatever a crossfade
 * or a pad has to be told. Values come from the connectors' typed fields laid over the stored row.
 * The views below hand back partial forms through one shared change, so a new setting needs no
 * path of its own to the store.
 */
import { useStore } from 'zustand';
import { transitionOptionsFor } from '../../../../shared/playlists/editor/connectors/transition-options';
import { adjacentCard, runningOrder } from '../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../shared/playlists/editor/slide-row';
import { RadioCard, RadioCardList } from '../../kit/controls/choices/radio-cards';
import { Icon } from '../../kit/controls/icon';
import { NotesSection } from '../../kit/panel/notes-section';
import { PanelHead, PanelSection } from '../../kit/panel/panel';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../playlists/editor';
import type { ConnectorForm } from './facts/connector/connector-form';
import { fromSlideIcon, fromSlideTitle } from './facts/connector/from-slide';
import { useSlideStore } from './state/slide-store';
import { Crossfade } from './views/transition/crossfade';
import { Pad } from './views/transition/pad';
import './views/transition/transition.css';
import { SidePanel } from '../../kit/panel/side-panel';

/** The panel beside the running order: how a slide gives way to the next. */
export function TransitionPanel({ slideId }: { readonly slideId: string }) {
  // Looked up by id at each change of the slides, so the panel follows the row as it is stored
  // anew and shows nothing once the lookup finds none.
  const row = usePlaylists(({ slides }) => runningOrder(slides).row(slideId));
  return row && <TransitionSettings row={row} />;
}

/**
 * Split from TransitionPanel so that its hooks can count on a row: they may not be called behind
 * the check for a missing one.
 */
function TransitionSettings({ row }: { readonly row: SlideRow }) {
  const spell = useSpell();
  const { closePanel, flushSlideEdits } = usePlaylistsStore();
  // The types on offer are worked out from both sides of the connector, so a change of the
  // following slide has to render this anew.
  const next = usePlaylists(({ slides }) => adjacentCard(slides, row.id, 1));
  const { connectors } = useSlideStore();
  // Only this slide's entry is listened to, so typing on another slide doesn't render the panel.
  // The entry is undefined until something is typed, and shown then gives the stored form.
  const form = connectors.shown(
    row,
    useStore(connectors.typed, (typed) => typed[row.id]),
  );
  // A partial form is enough: it is laid over what is still unsaved, so new notes don't undo a
  // type that is waiting to be stored.
  const change = (changed: Partial<ConnectorForm>) => connectors.change(row.id, changed);

  function pickType(type: ConnectorForm['type']) {
    // A click on the type that is already active would otherwise count as an edit and set off a
    // flush.
    if (type === form.type) return;
    change({ type });
    // A picked type is final at once, unlike text being typed, so it doesn't wait to rest. The
    // change has to come first, as a flush takes up what is unsaved at that moment.
    void flushSlideEdits();
  }

  return (
    <SidePanel label="Transition settings">
      <PanelHead title={<Spell>Transition</Spell>} onClose={closePanel} />
      <div className="qx-panel-body qx-scroll">
        <div className="qx-from">
          <div>
            <Icon name={fromSlideIcon(row)} />
            <span className="qx-line">{fromSlideTitle(row)}</span>
          </div>
          <div>
            <Icon name="arrow-down" />
            <Spell>to next slide</Spell>
          </div>
        </div>
        <PanelSection title="Type">
          <RadioCardList ariaLabel={spell('Transition type')}>
            {transitionOptionsFor(row, next).map(({ value, ...words }) => (
              <RadioCard key={value} {...words} active={value === form.type} onClick={() => pickType(value)} />
            ))}
          </RadioCardList>
        </PanelSection>
        {form.type === 'crossfade' && <Crossfade form={form} change={change} />}
        {form.type === 'auto_pad' && (
          <>
            <Pad row={row} next={next} form={form} change={change} />
            <NotesSection value={form.presenterNotes} onChange={(presenterNotes) => change({ presenterNotes })} />
          </>
        )}
      </div>
    </SidePanel>
  );
}
