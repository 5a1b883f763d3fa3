/*
 * Draws the two ends of the running order: the offer to add a card before or after the service,
 * and the row for what happens when the playlist ends. Each offer is shown only while the store
 * holds no card for that role and the picker isn't open for it. Pressing one opens the picker or
 * pastes with the role as the place, and the store's change then takes the offer away again.
 */
import { BOOKEND_TITLES, FINAL_ACTION_COPY } from '../../../../../../shared/customer-copy/running-order';
import { serviceRoleCard } from '../../../../../../shared/playlists/editor/running-order';
import type { ServiceRole } from '../../../../../../shared/slides/service-role';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../../editor';
import { ConnectorRow } from './connector';
import { InsertButtons } from './insert-buttons';

/**
 * Keyed by every service role, so a new role fails to compile until it has a label. The label is
 * also the picker's title.
 */
const ADD_LABELS: Readonly<Record<ServiceRole, string>> = {
  pre: 'Add pre-service slide',
  post: 'Add post-service slide',
};

/** The place of the card before or after the service, while there is none and nothing is being chosen for it. */
const useBookendOpen = (role: ServiceRole): boolean =>
  usePlaylists(({ slides, picker }) => !serviceRoleCard(slides, role) && picker?.place?.kind !== role);

/**
 * The role doubles as the kind of the insert place, for choosing as well as for pasting. That is
 * what lets useBookendOpen compare the picker's place with the role directly.
 */
function Bookend({ at: role }: { readonly at: ServiceRole }) {
  const spell = useSpell();
  const { openPicker, pasteSlide } = usePlaylistsStore();
  const canPaste = usePlaylists(({ clipboard }) => clipboard !== null);
  const label = spell(ADD_LABELS[role]);
  return (
    <div className="qx-bookend">
      <button
        type="button"
        className="qx-dashed-add"
        aria-label={label}
        onClick={() => openPicker({ place: { kind: role }, title: label })}
      >
        <Icon name="plus" /> <Spell>{BOOKEND_TITLES[role]}</Spell>
      </button>
      {canPaste && (
        <Button variant="text" size="sm" onClick={() => pasteSlide({ kind: role })}>
          <Spell>Paste</Spell>
        </Button>
      )}
    </div>
  );
}

export function StartStep({ hasSlides }: { readonly hasSlides: boolean }) {
  // Without the offer the whole header goes, chain included, so nothing dangles above the first
  // card.
  if (!useBookendOpen('pre')) return null;
  return (
    <header>
      <Bookend at="pre" />
      {hasSlides && <Chain />}
    </header>
  );
}

/** What comes after the last slide, and then. */
export function FinalStep({ hasSlides }: { readonly hasSlides: boolean }) {
  const spell = useSpell();
  const store = usePlaylistsStore();
  // Hides only the offer. The end row below it stays, whether or not there is a card after the
  // service.
  const isOpen = useBookendOpen('post');
  const isSelected = usePlaylists(({ selection }) => selection?.kind === 'final');
  // Without an open playlist, or with no final action set, the row reads as for 'pause'.
  const { label } = FINAL_ACTION_COPY[usePlaylists(({ playlist }) => playlist?.final_action) ?? 'pause'];
  return (
    <footer>
      {hasSlides && (
        <Chain>
          <InsertButtons place={{ kind: 'end' }} label="Song or slide" />
        </Chain>
      )}
      {isOpen && <Bookend at="post" />}
      <div className="qx-gap">
        <ConnectorRow
          className="qx-final-action"
          label={spell('End of playlist')}
          isSelected={isSelected}
          onPress={() => store.select({ kind: 'final' })}
        >
          <Spell>{`End: ${label}`}</Spell>
        </ConnectorRow>
      </div>
    </footer>
  );
}

/**
 * The line that joins neighbours in the order; what is passed in sits on it, such as the insert
 * buttons.
 */
const Chain = ({ children }: { readonly children?: React.ReactNode }) => (
  <div className="qx-gap">
    <span className="qx-chain" />
    {children}
  </div>
);
