import type { UpdateState } from '../../shared/ipc/update';
import { attempt } from '../../shared/values/attempt';
import { nonEmptyString } from '../../shared/values/json';

/** The release notes that are shown once after an update. */
export interface WhatsNew {
  /** Settles once a run whether there is something to tell; without notes it stays open. */
  settle(releaseNotes: string | null): void;
  /** What a window hasn't had yet. */
  untold(): UpdateState['whatsNew'];
  /** A window has it now. */
  told(): void;
}

export interface WhatsNewPorts {
  readonly currentVersion: string;
  readonly settings: {
    get(key: 'update.lastSeenVersion'): unknown;
    set(key: 'update.lastSeenVersion', version: string): void;
  };
}

export function createWhatsNew({ currentVersion, settings }: WhatsNewPorts): WhatsNew {
  let isSettled = false;
  let untold: UpdateState['whatsNew'] = null;
  const remember = () => attempt(() => settings.set('update.lastSeenVersion', currentVersion), undefined);

  return {
    settle(releaseNotes) {
      if (isSettled) return;
      const seen = settings.get('update.lastSeenVersion');
      if (seen === currentVersion) isSettled = true;
      // To a new customer all is new.
      else if (!nonEmptyString(seen)) {
        isSettled = true;
        remember();
      } else if (releaseNotes !== null) {
        isSettled = true;
        untold = { version: currentVersion, releaseNotes };
      }
    },
    untold: () => untold,
    told() {
      if (untold) remember();
      untold = null;
    },
  };
}
