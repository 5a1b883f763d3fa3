import type { ReactNode } from 'react';
import type { SongArrangementChoice, SongArrangements } from '../../../../shared/ipc/songs';
import { useShellApi } from '../../window/shell-api';
import { ArrangementPoster } from './arrangement-poster';
import { SongArrangementCard } from './song-arrangement-card';

/** One of a song's saved arrangements, with half a minute of it. Each needs a key of its own: a preview belongs to one. */
export function SavedArrangementCard({
  song,
  arrangement: { id, name, keyOffset, durationSec, background },
  ...card
}: {
  /** The song package's. */
  readonly fileId: string;
  readonly song: SongArrangements;
  readonly arrangement: SongArrangementChoice;
  readonly actions?: ReactNode;
  readonly onPlay?: () => void;
}) {
  const { playback } = useShellApi();
  return (
    <SongArrangementCard
      {...card}
      title={name}
      songKey={song.key}
      keyOffset={keyOffset}
      durationSec={durationSec}
      poster={
        <ArrangementPoster
          background={background}
          text={song}
          prepare={() => playback.getArrangementPreview(id, null)}
        />
      }
    />
  );
}
