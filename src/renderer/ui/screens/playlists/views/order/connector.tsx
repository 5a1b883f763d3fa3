/*
 * Draws the rows between cards that tell how one slide gives way to the next, and the pressable
 * line they are built on. Connector works out its words and warning from the row, the card after
 * it and the store's list of transition issues, and a press selects the transition. ConnectorRow
 * knows nothing of playlists, so other rows of the order can use it by passing a label, a selected
 * state and a handler. PadPicture adds a small picture when the transition has a pad preview.
 */
import type { KeyboardEvent, ReactNode } from 'react';
import { TRANSITION_CONNECTOR_COPY } from '../../../../../../shared/customer-copy/running-order';
import { audioBackgroundDisplay } from '../../../../../../shared/playlists/editor/backdrop-display';
import { autoPadConnectorEnds } from '../../../../../../shared/playlists/editor/connectors/connector-keys';
import { transitionLabel } from '../../../../../../shared/playlists/editor/connectors/connector-label';
import { autoPadPreview, type PadPreview } from '../../../../../../shared/playlists/editor/connectors/pad-preview';
import { adjacentCard } from '../../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { cardTitle } from '../../../../../../shared/playlists/editor/slide-title';
import { editorColourName } from '../../../../../../shared/slides/look/colour-presets';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../../editor';
import { usePlacedFile } from '../../placed-files';

/** How a card gives way to the next; pressed to change it. */
export function Connector({ row }: { readonly row: SlideRow }) {
  const spell = useSpell();
  const store = usePlaylistsStore();
  // The neighbour one step down the running order. Both the label and the dormant check depend on
  // it, so moving cards can change this row although its own slide stays the same.
  const next = usePlaylists(({ slides }) => adjacentCard(slides, row.id, 1));
  const isSelected = usePlaylists(({ selection }) => selection?.kind === 'transition' && selection.id === row.id);
  const isPadMissing = usePlaylists(({ transitionIssueIds }) => transitionIssueIds.includes(row.id));
  // Asked only of automatic pads; for other transitions the ends aren't worked out at all.
  const isPadDormant = row.transition?.type === 'auto_pad' && autoPadConnectorEnds(row, next).plays === 'paused';
  // One warning at most: a missing pad goes before a dormant one. With neither, this is false and
  // no icon is drawn.
  const warning =
    (isPadMissing && TRANSITION_CONNECTOR_COPY.padMissing) || (isPadDormant && TRANSITION_CONNECTOR_COPY.padDormant);
  const preview = autoPadPreview(row.transition);
  return (
    <ConnectorRow
      label={`${spell('Transition after')} ${cardTitle(row)}`}
      isSelected={isSelected}
      onPress={() => store.select({ kind: 'transition', id: row.id })}
    >
      {warning && (
        <i className="fa-solid fa-triangle-exclamation" role="img" title={spell(warning)} aria-label={spell(warning)} />
      )}
      <span>
        <Spell>{transitionLabel(row, next)}</Spell>
      </span>
      {preview && <PadPicture preview={preview} />}
    </ConnectorRow>
  );
}

/** A line of the running order that is pressed as a whole. */
export function ConnectorRow({
  label,
  isSelected,
  onPress,
  className = '',
  children,
}: {
  readonly label: string;
  readonly isSelected: boolean;
  readonly onPress: () => void;
  readonly className?: string;
  readonly children: ReactNode;
}) {
  // The row is a div, so the browser doesn't turn Enter and the space bar into clicks as it would
  // for a real button.
  function press(event: KeyboardEvent): void {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Keeps the space bar from scrolling the list as well.
    event.preventDefault();
    onPress();
  }
  return (
    <div
      className={['qx-connector', className, isSelected && 'selected'].filter(Boolean).join(' ')}
      role="button"
      tabIndex={0}
      aria-label={label}
      aria-pressed={isSelected}
      onClick={onPress}
      onKeyDown={press}
    >
      <span className="qx-connector-pill">{children}</span>
    </div>
  );
}

/** What the room sees while a pad plays: it stands in the column of pictures, as the slides do. */
function PadPicture({ preview: { fill, file, text } }: { readonly preview: PadPreview }) {
  const spell = useSpell();
  // Called with null when the preview has no file, since a hook must run on every render.
  const read = usePlacedFile(file?.id ?? null);
  // Gives the file the column names that audioBackgroundDisplay reads, so a pad's background goes
  // through the same reckoning as a stored one.
  const columns = file && {
    audio_background_type: file.kind,
    audio_background_id: file.id,
    audio_background_image_fit: file.fit,
  };
  // Null without a file, and also as long as the file hasn't been read.
  const backdrop = columns && read ? audioBackgroundDisplay(columns, read, editorColourName) : null;
  // Only a background that was worked out can be reported missing. One that is still unread shows
  // the fill colour without a warning.
  const missing = backdrop?.missing ?? false;
  return (
    <span
      className={`qx-poster ${missing ? 'qx-poster-missing' : ''}`.trimEnd()}
      style={{ backgroundColor: fill ?? 'var(--surface-stage)' }}
    >
      <ReadablePicture sources={[backdrop?.thumbnailUrl ?? null]} fit={backdrop?.objectFit} words={text} />
      {missing && (
        <i
          className="fa-solid fa-triangle-exclamation"
          role="img"
          title={spell(TRANSITION_CONNECTOR_COPY.backgroundMissing)}
          aria-label={spell(TRANSITION_CONNECTOR_COPY.backgroundMissing)}
        />
      )}
    </span>
  );
}
