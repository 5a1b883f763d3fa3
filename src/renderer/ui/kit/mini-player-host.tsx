import { useEffect, useRef } from 'react';
import { useOptionalShellStoreApi } from '../window/shell-store';
import { useLatest } from '../window/tools/use-latest';

/** Where a surface over the whole window has the mini player drawn. */
export function MiniPlayerHost({
  songOnAir,
  leave,
}: {
  /** The surface shows the song that is on air: its bar comes too. */
  readonly songOnAir: boolean;
  readonly leave: (then: () => void) => void;
}) {
  const element = useRef<HTMLDivElement>(null);
  const shell = useOptionalShellStoreApi();
  const latestLeave = useLatest(leave);
  useEffect(() => {
    if (!element.current || !shell) return;
    const host = {
      element: element.current,
      songOnAir,
      leave: (then: () => void) => latestLeave.current(then),
    };
    shell.getState().setMiniPlayerHost(host);
    return () => {
      if (shell.getState().miniPlayerHost === host) shell.getState().setMiniPlayerHost(null);
    };
  }, [shell, songOnAir, latestLeave]);
  return <div ref={element} className="qx-mini-player-host" data-part="mini-player" />;
}
