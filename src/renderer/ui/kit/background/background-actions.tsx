/*
 * Offers the buttons for a background: change and remove where there is one, add where there is
 * none. Nothing is changed here; a press only calls back to the owner.
 */
import { Spell } from '../../window/spelling/spelling';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';
import { SettingsActionButton } from '../panel/panel';

/** What can be done with what lies behind, or sounds under, a slide. */
export function BackgroundActions({
  onChange,
  onRemove,
}: {
  /**
   * Each of the two buttons is drawn only if its callback is given.
   */
  readonly onChange?: () => void;
  readonly onRemove?: () => void;
}) {
  // With neither, an empty row of actions would still take its place in the card.
  if (!onChange && !onRemove) return null;
  return (
    <div className="qx-actions">
      {onChange && (
        <Button variant="tinted" size="sm" onClick={onChange}>
          <Icon name="rotate" />
          <Spell>Change</Spell>
        </Button>
      )}
      {onRemove && (
        <Button variant="destructive" size="sm" onClick={onRemove}>
          <Icon name="trash" />
          <Spell>Remove</Spell>
        </Button>
      )}
    </div>
  );
}

/** An empty place behind a slide. */
export const AddBackgroundButton = ({ onClick }: { readonly onClick: () => void }) => (
  <SettingsActionButton icon="image" onClick={onClick}>
    <Spell>Add background</Spell>
  </SettingsActionButton>
);
