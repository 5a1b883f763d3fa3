import { createStore, type StoreApi } from 'zustand/vanilla';
import { NO_ROOM_COPY } from '../../../../shared/customer-copy/files';
import { SONG_FULL_MIX_COPY } from '../../../../shared/customer-copy/songs';
import { isDiskFull } from '../../../../shared/files/disk-full';
import type { FullMixState } from '../../../../shared/ipc/songs';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import type { ShellApi } from '../shell-api';
import { latest } from '../tools/latest';
import { readThenFollow } from '../tools/read-then-follow';

/** Whether a song's Full mix is on this computer, and the way to have it. */
export interface FullMix {
  readonly state: StoreApi<FullMixOnDisk>;
  download(): void;
  /** Reads it, and follows it until what it answers is called. */
  follow(): Unsubscribe;
}

export interface FullMixOnDisk {
  readonly mix: FullMixState;
  /** The main process has said so, and not only whoever opened the song. */
  readonly isKnown: boolean;
  /** Why the last download that was asked for didn't start. */
  readonly refusal: string | null;
}

export function createFullMix(
  { fullMix, on }: Pick<ShellApi, 'fullMix' | 'on'>,
  packageFileId: string,
  isHere: boolean | null = null,
): FullMix {
  const state = createStore<FullMixOnDisk>(() => ({
    mix: { kind: isHere ? 'here' : 'notHere' },
    isKnown: isHere !== null,
    refusal: null,
  }));
  const ask = latest();

  return {
    state,
    download() {
      const isOpen = ask();
      state.setState({ mix: { kind: 'downloading', progress: 0 }, refusal: null });
      fullMix
        .download(packageFileId)
        .then(
          (isQueued) => (isQueued ? null : SONG_FULL_MIX_COPY.notStarted),
          (failure) => (isDiskFull(failure) ? NO_ROOM_COPY.files : SONG_FULL_MIX_COPY.notStarted),
        )
        .then((refusal) => {
          if (refusal !== null && isOpen()) state.setState({ mix: { kind: 'notHere' }, refusal });
        });
    },
    follow: () =>
      readThenFollow<FullMixState>({
        read: () => fullMix.state(packageFileId),
        follow: (listener) =>
          on('full-mix:changed', (changed) => {
            if (changed.packageFileId === packageFileId) listener(changed.state);
          }),
        take(mix) {
          // One that isn't started is told as on its way and as not here before it is refused.
          if (mix.kind === 'here') ask.close();
          state.setState({ mix, isKnown: true, ...(mix.kind !== 'notHere' && { refusal: null }) });
        },
      }),
  };
}

/** Whole per cent, also of a share that is told beyond its ends. */
export const percentOfShare = (share: number): number => Math.round(Math.min(1, Math.max(0, share)) * 100);
