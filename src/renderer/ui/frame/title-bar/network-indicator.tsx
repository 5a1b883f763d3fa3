/*
 * Shows whether the window is offline and, while it is online, whether anything is going over the
 * network. The status comes from the port, which also takes in the activity that the shell reports
 * by event, so both sources meet in one store.
 */
import { useEffect, useSyncExternalStore } from 'react';
import { Icon } from '../../kit/controls/icon';
import { networkStatus } from '../../window/network/network-status';
import { useShellApi } from '../../window/shell-api';
import { useSpell } from '../../window/spelling/spelling';

const OFFLINE_LABEL = 'Offline';

/** Both marks stay in their place: a connection lost during a service fades in. */
export function NetworkIndicator({ port = networkStatus }: { readonly port?: typeof networkStatus }) {
  const { isOnline, hasActivity } = useSyncExternalStore(port.subscribe, port.getStatus);
  const { on } = useShellApi();
  const spell = useSpell();
  // What on returns becomes the effect's cleanup, run when the port or the subscription function
  // changes and when the indicator goes.
  useEffect(() => on('network:activity', ({ active }) => port.setRemoteActivity(active)), [on, port]);
  return (
    <div className="title-bar-network-status qx-title-bar-network-status">
      <span
        id="offlineIndicator"
        role="status"
        className={`offline-indicator ${isOnline ? '' : 'visible'}`.trimEnd()}
        title={isOnline ? undefined : spell(OFFLINE_LABEL)}
      >
        {!isOnline && (
          <>
            <span className="qx-struck">
              <Icon name="wifi" />
            </span>{' '}
            {spell(OFFLINE_LABEL)}
          </>
        )}
      </span>
      <span
        id="networkSpinner"
        aria-hidden="true"
        className={`network-spinner qx-spinner ${isOnline && hasActivity ? 'visible' : ''}`.trimEnd()}
      />
    </div>
  );
}
