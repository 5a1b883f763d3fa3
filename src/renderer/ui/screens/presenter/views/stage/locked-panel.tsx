import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell } from '../../../../window/spelling/spelling';
import { usePlayback } from '../../state/playback-context';

/** In the place of the whole presenter: an item that can't be played, in the main process's own words. */
export function LockedPanel({ message }: { readonly message: string }) {
  const { exitPlayback } = usePlayback();
  return (
    <div role="alert" className="qx-locked-panel qx-locked-window">
      <Icon name="triangle-exclamation" />
      <p>{message}</p>
      <Button variant="ghost" size="sm" onClick={() => void exitPlayback()}>
        <Icon name="xmark" />
        <span>
          <Spell>Close</Spell>
        </span>
      </Button>
    </div>
  );
}
