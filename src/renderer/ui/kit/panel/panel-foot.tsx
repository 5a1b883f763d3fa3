/*
 * Draws the foot of a slide's panel from the handlers it is given: each button appears only if its
 * handler does, so a caller leaves out what can't be done.
 */
import { Spell } from '../../window/spelling/spelling';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';
import { PanelActionButton } from './panel';

/** What can be done with a slide as a whole. */
export function PanelFoot({
  onDuplicate,
  onCopy,
  onRemove,
}: {
  readonly onDuplicate?: () => void;
  readonly onCopy?: () => void;
  readonly onRemove?: () => void;
}) {
  // Without this a panel with no handlers would still get an empty footer element.
  if (!onDuplicate && !onCopy && !onRemove) return null;
  return (
    <footer className="qx-panel-foot">
      {onDuplicate && (
        <Button variant="ghost" onClick={onDuplicate}>
          <Icon name="copy" />
          <Spell>Duplicate</Spell>
        </Button>
      )}
      {onCopy && (
        <Button variant="ghost" onClick={onCopy}>
          <Icon name="clipboard" />
          <Spell>Copy</Spell>
        </Button>
      )}
      {onRemove && (
        <PanelActionButton variant="destructive" onClick={onRemove}>
          <Icon name="trash" />
          <Spell>Remove from playlist</Spell>
        </PanelActionButton>
      )}
    </footer>
  );
}
